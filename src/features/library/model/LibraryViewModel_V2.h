#pragma once

#include "state/BookViewModel.h"
#include "state/ErrorMessage.h"
#include "state/LibraryObservers.h"
#include "state/UserViewModel.h"

using BookList = QList<BookViewModelPtr>;

/// The signed-in student's titles and favourites, kept in step with the engine. The user view model makes
/// one for each sign-in. It loads the lists at once, and leaves the service and links alone until it is
/// first active.
class LibraryViewModel_V2 : public RxViewModel
{
    Q_OBJECT

public:
    enum class Tab { explore, home, search, myLibrary, favorites };

    struct LinkedTitle
    {
        BookViewModelPtr book;
        LXLink link;
    };

    struct DownloadFailure
    {
        BookViewModelPtr book;
        ErrorMessage error;
    };

    struct FavoriteChange
    {
        BookViewModelPtr book;
        bool isFavorite = false;
    };

    struct MeteredDownloadQuestion
    {
        BookViewModelPtr book;
        std::function<void(bool)> answer;
    };

    explicit LibraryViewModel_V2(AccountChannels account = {});

    /// Every title, the one last opened first. Both lists are absent until they have been loaded.
    Published<std::optional<BookList>> booksInLicenseSubject;
    Published<std::optional<BookList>> favoriteBooks;

    Published<Tab> selectedTab{Tab::home};
    Published<bool> hasExplore;

    /// True while licences are fetched.
    Published<bool> isUpdating;

    /// Send a link here to have it followed.
    EventStream<LXLink> links;

    /// Send here to have the favourites read again. A change to them needs no such help.
    EventStream<> refreshFavorites;

    EventStream<ErrorMessage> errors;
    EventStream<BookViewModelPtr> openRequests;
    EventStream<LinkedTitle> linkedTitles;
    EventStream<FavoriteChange> favoriteChanges;
    EventStream<BookViewModelPtr> finishedDownloads;
    EventStream<DownloadFailure> downloadFailures;
    EventStream<MeteredDownloadQuestion> meteredDownloadQuestions;

    /// Sent by each expiry pass, which follows every load of the list and every title's last day or end.
    EventStream<BookViewModelPtr> bookHasExpired;
    EventStream<BookViewModelPtr> bookExpiresInOneDay;

    /// Turning this off skips the next expiry pass.
    bool shouldShowExpirationToasts = true;

    void setSelectedTab(Tab tab) { selectedTab.set(tab); }

    /// Null for a title that the list does not hold.
    BookViewModelPtr findBookViewModel(const QString& bookId) const { return m_books.value(bookId); }

    /// Fetches the licences, or joins the fetch that runs, and ends once the list shows them. Gives what
    /// went wrong, if anything did.
    Job<std::optional<ErrorMessage>> updateLibrary();

    /// Ends once the list shows what the engine holds.
    Job<> reloadBooks();

    void runExpiryPass();

private:
    void followEngine();
    void followFavoriteRequests();
    void activate();

    Job<std::optional<ErrorMessage>> fetchLicences();
    Job<> loadBooks();
    Job<> loadFavorites();
    Job<> setFavorite(QString bookId, bool isFavorite);
    Job<> followLink(LXLink link);

    BookViewModelPtr viewModelFor(const BookPtr& book);
    void adopt(BookViewModel& book);
    void awaitNextLastDay();

    AccountChannels m_account;
    BookActivityObserver m_activity;
    FavoriteBooksObserver m_favorites;
    QHash<QString, BookViewModelPtr> m_books;

    LatestJob<std::optional<ErrorMessage>> m_update;
    LatestJob<> m_booksLoad;
    LatestJob<> m_favoritesLoad;
    bool m_booksAreStale = false;
    Timer m_lastDayTimer;
};
