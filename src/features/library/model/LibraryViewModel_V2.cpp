/*
 * Keeps the student's titles and favourites in step with the engine and reports what happens to
 * them as events. Reports of change lead to `reloadBooks`, whose load replaces the id map,
 * publishes the list, asks for the favourites and then runs an expiry pass. Licence fetches and
 * links go through the same reload, so they end with a current list. Calls that arrive while a
 * fetch or a book load is running join it instead of starting a second one.
 */
#include "features/library/model/LibraryViewModel_V2.h"

#include "clients/DateClient.h"
#include "clients/LibraryServiceClient.h"
#include "clients/NetworkMonitorClient.h"
#include "clients/NotificationCenterClient.h"
#include "core/Log.h"
#include "praxion/LXAssetEventsMonitor.h"
#include "state/BookNotifications.h"

namespace {

/// Keeps a far-off date within what a timer can count.
constexpr std::chrono::milliseconds longestExpiryWait = 24h;

const LibraryServiceClient& libraryService()
{
    return dependency<LibraryServiceClient>();
}

// A title without metadata shows no expiry, so it causes neither an expiry event nor a timer.
bool showsExpiry(const BookViewModel& book)
{
    const MetadataPtr metadata = book.book->metadata();
    return metadata && metadata->shouldShowExpirationBadging();
}

/// Not positive once the licence's last day has begun.
double secondsUntilLastDay(const BookViewModel& book)
{
    const QDateTime now = dependency<DateClient>().now().toLocalTime();
    // The day is measured on the local calendar, so it may last 23 or 25 hours when the clocks
    // change. With 90000 seconds left and an ordinary day of 86400, the last day begins in 3600
    // seconds.
    return book.secondsUntilExpiration() - double(now.secsTo(now.addDays(1)));
}

Task<CategoryPtr> favoritesCategory()
{
    const auto collections = co_await libraryService().getCollections(LXCategoryKindEnum::Favorites);
    co_return collections.value(0);
}

} // namespace

LibraryViewModel_V2::LibraryViewModel_V2(AccountChannels account) : m_account(std::move(account))
{
    m_account.hasExplore.removeDuplicates().subscribe(this,
                                                      [this](bool offered) { hasExplore.set(offered); });
    // The subscriptions come before the first reload, because a finished load asks for the
    // favourites through `refreshFavorites`, and that needs its listener.
    links.subscribe(this, [this](const LXLink& link) { followLink(link); });
    followEngine();
    followFavoriteRequests();
    reloadBooks();
    // Only the first activation counts, so the subscriptions in `activate` are made once.
    didBecomeActive().first().subscribe(this, [this] { activate(); });
}

void LibraryViewModel_V2::followEngine()
{
    const auto& notifications = dependency<NotificationCenterClient>();
    const auto reload = [this] { reloadBooks(); };
    libraryService().observeBookListChanged().subscribe(this, reload);
    m_activity.bookActivity().subscribe(this, reload);
    notifications.publisher(BookRemovedFromDeviceNotification).subscribe(this, reload);
    // This goes to the account's callback and, unlike the reports above, does not itself reload
    // the list.
    notifications.publisher(LXAssetEventsMonitor::LicensesDidUpdateNotification)
        .subscribe(this, m_account.onLicenseUpdated);

    merge<Nothing>(m_favorites.favoritesChanged(), refreshFavorites).subscribe(this, [this] {
        m_favoritesLoad = loadFavorites();
    });
}

void LibraryViewModel_V2::followFavoriteRequests()
{
    const auto& notifications = dependency<NotificationCenterClient>();
    notifications.publisher(AddBookToFavoritesNotification).subscribe(this, [this](const QString& id) {
        setFavorite(id, true);
    });
    notifications.publisher(RemoveBookFromFavoritesNotification).subscribe(this, [this](const QString& id) {
        setFavorite(id, false);
    });
}

void LibraryViewModel_V2::activate()
{
    libraryService().scanForSideLoadedBooks();

    // Nobody asked for this fetch, so its failure only reaches the log: the stored list still serves.
    dependency<NetworkMonitorClient>().statusPublisher().subscribe(this, [this](bool isOnline) {
        if (isOnline && !libraryService().isValid())
            updateLibrary();
    });

    m_account.links.queued().subscribe(this, [this](const LXLink& link) {
        // The link is reported as handled before it is followed, so one that leads nowhere is not
        // kept for later either.
        m_account.onDidHandleLink();
        links.send(link);
    });
}

Job<std::optional<ErrorMessage>> LibraryViewModel_V2::updateLibrary()
{
    // Callers that join a running fetch all receive its result, including its error.
    if (!m_update.isRunning())
        m_update = fetchLicences();
    co_return co_await m_update;
}

Job<std::optional<ErrorMessage>> LibraryViewModel_V2::fetchLicences()
{
    std::optional<ErrorMessage> failure;
    isUpdating.set(true);
    try {
        co_await libraryService().refresh({});
        m_account.onLicenseUpdated(); // what may be borrowed can change while the licences stay
    } catch (const std::exception& error) {
        logMessage(QString("Library update failed: %1").arg(error.what()));
        // The failure is kept for later because `co_await` is not allowed inside a handler, and
        // the reload below is due in either case.
        failure = errorMessage(tr("Your library could not be updated"), error);
    }
    co_await reloadBooks();
    // Cleared only after the reload, so the update does not appear finished while the list is
    // still old.
    isUpdating.set(false);
    co_return failure;
}

Job<> LibraryViewModel_V2::reloadBooks()
{
    // Set even while a load is running: its loop then reads once more, so the caller that waits on
    // it still gets a list read after this call.
    m_booksAreStale = true;
    if (!m_booksLoad.isRunning())
        m_booksLoad = loadBooks();
    co_await m_booksLoad;
}

Job<> LibraryViewModel_V2::loadBooks()
{
    co_await nextTurn(); // one change is often reported several ways
    try {
        // The flag is cleared before the read, not after it, so a change reported during
        // `getBooks` causes another round.
        while (std::exchange(m_booksAreStale, false)) {
            const QList<BookPtr> titles = co_await libraryService().getBooks(
                {}, LXLibraryFilterEnum::All, LXLibrarySortOrderEnum::RecentActivity);
            BookList books;
            QHash<QString, BookViewModelPtr> byId;
            for (const BookPtr& title : titles) {
                books.append(viewModelFor(title));
                byId.insert(title->id(), books.last());
            }
            // The new map is built apart because `viewModelFor` still looks in the old one for
            // models to reuse. The swap then drops titles that the engine no longer lists.
            m_books = std::move(byId);
            booksInLicenseSubject.set(books);
        }
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "Can't load the library:" << error.what();
        // After a failed read the published list stays as it was, and no expiry pass follows.
        co_return;
    }
    // Comes after the swap, since `loadFavorites` marks the books that it finds in `m_books`.
    refreshFavorites.send();
    runExpiryPass();
}

Job<> LibraryViewModel_V2::loadFavorites()
{
    QList<BookPtr> titles;
    try {
        // Without a favourites category the result is an empty list, which is published as loaded.
        if (const CategoryPtr category = co_await favoritesCategory()) {
            titles = co_await libraryService().getBooks(category, LXLibraryFilterEnum::All,
                                                        LXLibrarySortOrderEnum::Title);
        }
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "Can't load the favorites:" << error.what();
        co_return;
    }

    BookList favorites;
    QSet<QString> favoriteIds;
    for (const BookPtr& title : titles) {
        favorites.append(viewModelFor(title));
        favoriteIds.insert(title->id());
    }
    // `values()` returns a copy, so the loop stays valid even if a listener to `isFavorite` causes
    // `m_books` to change.
    for (const BookViewModelPtr& book : m_books.values()) {
        if (const bool isFavorite = favoriteIds.contains(book->bookid);
            isFavorite != book->isFavorite.value())
            book->isFavorite.set(isFavorite);
    }
    // An absent list differs from an empty one, so the first load is published even when there are
    // no favourites.
    if (favoriteBooks.value() != favorites)
        favoriteBooks.set(favorites);
}

// The id is taken by value because the coroutine goes on after the caller's argument may be gone.
Job<> LibraryViewModel_V2::setFavorite(QString bookId, bool isFavorite)
{
    try {
        const CategoryPtr category = co_await favoritesCategory();
        if (isFavorite)
            co_await libraryService().addBook(bookId, category);
        else
            co_await libraryService().removeBook(bookId, category);
        // The change is announced only once the service has carried it out, and only for a title
        // in the list.
        if (const BookViewModelPtr book = findBookViewModel(bookId))
            favoriteChanges.send({book, isFavorite});
    } catch (const std::exception& error) {
        errors.send(errorMessage(tr("Your favorites could not be changed"), error));
    }
}

Job<> LibraryViewModel_V2::followLink(LXLink link)
{
    const QString name = link.getBookIdentifier();
    if (name.isEmpty())
        co_return;
    const auto findLinkedBook = [this, name] {
        const BookPtr book = libraryService().getBook(name); // its id may be another
        return findBookViewModel(book ? book->id() : name);
    };

    // The list may not have loaded yet when a link arrives, so it is brought up to date before the
    // first lookup.
    co_await reloadBooks();
    std::optional<ErrorMessage> failure;
    if (!findLinkedBook())
        failure = co_await updateLibrary(); // it may have been borrowed or bought a moment ago

    // A title found now wins even if the fetch failed; the failure only serves to explain a
    // missing title.
    if (const BookViewModelPtr book = findLinkedBook())
        linkedTitles.send({book, link});
    else
        errors.send({tr("This link could not be opened"),
                     failure ? failure->description : tr("The book it leads to is not in your library.")});
}

BookViewModelPtr LibraryViewModel_V2::viewModelFor(const BookPtr& book)
{
    // This reference points into `m_books`, so nothing may be inserted there until the function
    // returns.
    BookViewModelPtr& model = m_books[book->id()];
    // A model is reused while the engine hands out the same book, so both lists share one object
    // per title. Another book under the same id gets a new model.
    if (!model || model->book != book) {
        model = std::make_shared<BookViewModel>(book);
        adopt(*model);
    }
    model->refreshCover();
    return model;
}

void LibraryViewModel_V2::adopt(BookViewModel& book)
{
    // A title is shared, and may outlive the library.
    const QPointer self(this);
    book.onOpenBookRequest = [self](BookViewModelPtr title) {
        if (self)
            self->openRequests.send(title);
    };
    book.onSuccessfulDownload = [self](BookViewModelPtr title) {
        if (self)
            self->finishedDownloads.send(title);
    };
    // The book is captured by reference because it stores this callback itself; a shared pointer
    // here would keep it alive for good.
    book.onError = [self, &book](const QString& title, const QString& message) {
        if (self)
            self->downloadFailures.send({book.shared_from_this(), {title, message}});
    };
    book.onAskUserToDownloadWithCellularData = [self](BookViewModelPtr title,
                                                      std::function<void(bool)> answer) {
        if (self)
            self->meteredDownloadQuestions.send({title, std::move(answer)});
    };
}

void LibraryViewModel_V2::runExpiryPass()
{
    // The timer is set before the check below, so a skipped pass does not lose the next last day.
    awaitNextLastDay();
    // Skips a single pass, as the exchange turns the switch on again. No record is kept of what
    // was sent, so later passes repeat their events for the same titles.
    if (!std::exchange(shouldShowExpirationToasts, true))
        return;
    for (const BookViewModelPtr& book : booksInLicenseSubject.value().value_or(BookList())) {
        if (!showsExpiry(*book))
            continue;
        if (book->hasExpired())
            bookHasExpired.send(book);
        else if (secondsUntilLastDay(*book) <= 0)
            bookExpiresInOneDay.send(book);
    }
}

/// The engine reports the end of a licence, but not the start of its last day.
void LibraryViewModel_V2::awaitNextLastDay()
{
    std::optional<double> soonest;
    for (const BookViewModelPtr& book : std::as_const(m_books)) {
        // Zero leaves a title out, just as for one whose last day has already begun.
        const double seconds = showsExpiry(*book) ? secondsUntilLastDay(*book) : 0;
        if (seconds > 0)
            soonest = std::min(seconds, soonest.value_or(seconds));
    }
    if (!soonest)
        return m_lastDayTimer.stop();
    // Rounded up, as a timer that fired early would find the last day not yet begun and send
    // nothing: 2.0004 seconds become 2001 milliseconds.
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>(std::chrono::duration<double>(*soonest));
    // A longer wait is taken in stages and measured anew: for 30 hours the timer runs 24, and then
    // about 6 more before the pass.
    if (wait > longestExpiryWait)
        m_lastDayTimer.start(longestExpiryWait, [this] { awaitNextLastDay(); });
    else
        m_lastDayTimer.start(wait, [this] { runExpiryPass(); });
}
