#pragma once

#include <QKeySequence>
#include <QList>

/// Everything that the main menu can ask for. Who answers is decided by `CommandTable`.
enum class Command {
    // The application.
    Open,
    OpenRecent,   ///< a submenu
    OpenFavorite, ///< a submenu
    UpdateLibrary,
    CloseAll,
    Quit,
    ShowPreferences,
    ToggleConfirmOnQuit,
    ToggleOpenBooksInNewWindow,
    ToggleOpenFigureViewersInNewWindow,
    AppearanceMenu, ///< holds the three choices below
    SelectLightAppearance,
    SelectDarkAppearance,
    SelectAutoAppearance,
    MyAccount,
    Shop,
    ShowRedeem,
    SignOut,
    SupportArticles,
    EmailSupport,
    AccessibilityCommitment,
    SendFeedback,
    CheckForSoftwareUpdate,
    ToggleCheckForUpdates,
    ToggleAutomaticallyDownloadUpdates,
    MainVersion,    ///< only a label
    PraxionVersion, ///< only a label
    ShowAbout,

    // The window, its tabs and the control that has the focus.
    Close,
    Minimize,
    ToggleFullScreen,
    ShowLibrary,
    NextTab,
    PreviousTab,
    MoveTabToNewWindow,
    MergeAllWindows,
    Undo,
    Redo,
    Cut,
    Copy,
    Paste,
    SelectAll,

    // The current title, in the library and in a reader.
    Find,
    DownloadOrOpenBook,
    AccessCodeInstructions,
    BookDetails,
    BookAccessibilityClaims,
    ToggleFavorites,
    CheckForBookUpdate,
    RemoveDownload,

    // A reader.
    PrintBook,
    PreviousPage,
    NextPage,
    BackToPreviousPage,
    GoToPage,
    BookHome,
    TableOfContents, ///< a submenu
    ShowTOC,
    ShowSearchPanel,
    ShowWorkbookPanel,
    ShowMentivaPanel,
    ShowMarginNotes,
    ClosePanels,
    IncreaseTextSizeOrZoom,
    DecreaseTextSizeOrZoom,
    ToggleFitWidth,
    ToggleFitHeight,
    ToggleDoublePage,
    ToggleContinuousScrolling,
    ToggleFastHighlights,
    ShowCitations,
    ShowCopyURL,
    CreateBookmark,
    ShowReaderPreferences,
    OpenReadAloud,
    PlayOrPauseReadAloud,
    CloseReadAloud,
    SkipReadAloudForward,
    SkipReadAloudBack,
    RecenterReadAloud,
    ReadAloudFaster,
    ReadAloudSlower,
    ShowReadAloudSettings,
    ShowHelp,

    // A figure viewer, which also answers the reader's zoom and help.
    PreviousFigure,
    NextFigure,
    ViewInBook,
};

/// How a command looks in the menu unless its `CommandState` says otherwise.
struct CommandInfo
{
    enum class Kind { Plain, Switch, Submenu };

    QString title;
    QList<QKeySequence> shortcuts = {}; ///< The first is the one on show.
    Kind kind = Kind::Plain;
    bool hiddenUnlessOffered = false;

    /// The letter that chooses the command in its open menu, under any title that has that letter.
    QChar mnemonic = {};
};

CommandInfo describe(Command command);
