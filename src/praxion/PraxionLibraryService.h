#pragma once

#include "platform/Stream.h"
#include "platform/Task.h"
#include "praxion/Book.h"
#include "praxion/LXCategory.h"
#include "praxion/ProgressEvent.h"

/// A title that an access code added.
struct LXAssetRedemptionRecord
{
    QString lxbid;
    QString title;
    QString author;
};

/// The library of whoever is signed in. It holds nothing: make one for each call. While nobody is,
/// the synchronous calls answer nothing and the tasks throw. Only `refresh` and `redeemCode` need
/// the service. A title is the same `Book` object in every answer.
class PraxionLibraryService
{
public:
    /// False until the list has been fetched in this run, and again when it is an hour old.
    bool isValid() const;
    int bookCount() const;

    /// Null if the library has no such title.
    BookPtr getBook(const QString& lxbid) const;

    /// The side-loaded title of that file name; any folders in `path` are ignored.
    BookPtr getBookForPath(const QString& path) const;

    /// Brings the side-loaded titles in line with their folder. Never fails.
    Task<> scanForSideLoadedBooks() const;

    /// The streams follow every account, across sign-ins.
    Stream<> observeBookListChanged() const;

    /// The id of each title that is opened.
    Stream<QString> observeBookActivity() const;
    Stream<CategoryPtr> observeBookListCategoryChanged() const;

    /// What each refresh could not take from the student's own catalogue folder: the reasons, by file.
    Stream<QMap<QString, QString>> observeRefusedFiles() const;

    Task<QList<BookPtr>> getBooks(CategoryPtr category = {},
                                  LXLibraryFilterEnum filter = LXLibraryFilterEnum::All,
                                  LXLibrarySortOrderEnum order = LXLibrarySortOrderEnum::Title) const;

    Task<QList<CategoryPtr>> getCollections(LXCategoryKindEnum kind) const;
    Task<> addBook(QString lxbid, CategoryPtr category) const;
    Task<> removeBook(QString lxbid, CategoryPtr category) const;

    /// Without a category, whether the title is in the library at all.
    Task<bool> isBookInCategory(QString lxbid, CategoryPtr category) const;

    /// Scans the side-loaded folder and fetches the licences, which change in one step or not at all.
    Task<> refresh(ProgressHandler progress = {}) const;
    Task<QList<LXAssetRedemptionRecord>> redeemCode(QString code) const;

    /// One result for each title with a hit, in the order of `books`. A search of content skips the
    /// titles that are not on the device.
    Task<QList<LXBookSearchResults>> search(QString query, QList<BookPtr> books, LXSearchOptionEnum option,
                                            std::stop_token stop = {}) const;
};
