#pragma once

// The engine's enumerations. Their values are stored and logged, so they never change.

enum class LXServiceTargetEnum { Development = 0, Production = 1 };

enum class LXNotesTargetEnum { Default = 0, Alternate = 1 };

enum class LXPortvaneMethodEnum { Disabled = 0, Enabled = 1, Default = 2 };

/// Lexora is the platform itself; the others are readers published on it.
enum class LXBrandKeyEnum { Lexora = 0, Pellora = 8, Partner = 9 };

/// The values are stored, so a new colour goes last, before `Count`, which is none. Whatever lists them all
/// is checked against that, so the compiler tells who lacks one.
enum class LXHighlighterColorEnum {
    Pink,
    Yellow,
    Green,
    Blue,
    Purple,
    Red,
    Orange,
    Teal,
    DarkBlue,
    Brown,
    Count
};

enum class LXContentKindEnum { Pdf, Epub, Other, Deprecated, Undetermined };

enum class LXCategoryKindEnum { AllTitles = 0, SideLoaded = 1, Favorites = 2 };

enum class LXLibraryFilterEnum { All = 0, Downloaded = 1, Expired = 2 };

/// Titles that tie are ordered by title; under `RecentActivity`, those never opened come last.
enum class LXLibrarySortOrderEnum { Title = 0, Author = 1, RecentActivity = 2, RecentlyAdded = 3 };

enum class LXSearchOptionEnum {
    Titles = 0,     ///< title, author, publisher and ISBN
    Content = 1,    ///< the text
    Everything = 6, ///< text, figures, highlights, notes and bookmarks
};

enum class LXExploreAssetBorrowStatusEnum {
    AlreadyOwned,
    Borrowable,
    LimitExceeded,
    NoCopies,
    LimitExceededAndNoCopies,
    Activatable,
    NotDistributable,
    Unknown,
};

/// Codes are `PraxionError::Code`s, except that the service's are HTTP statuses.
enum class LXTaskErrorDomainEnum { Storage = 0, Network, Service, Account, Content };
