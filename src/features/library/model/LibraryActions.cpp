/*
 * Holds the part of the library's actions that needs no window: it mirrors the view model's two
 * lists, looks up titles, words menu entries and passes on requests about favourites. Such a
 * request changes nothing here. It is posted as a notification with the book's id, which the view
 * model picks up, and the result returns through the lists and the book's own flag.
 */
#include "features/library/model/LibraryActions.h"

#include "clients/NotificationCenterClient.h"
#include "core/AnalyticsLogger.h"
#include "core/AppConfiguration.h"
#include "state/BookNotifications.h"

LibraryActions::Switches LibraryActions::Switches::of(const AppConfiguration& configuration)
{
    return {
        .showExpirationBadging = configuration.showExpirationBadging,
        .shopNowEnabled = configuration.shopNowEnabled,
        .redeemEnabled = configuration.redeemEnabled,
        .showAccountEnabled = configuration.showAccountEnabled,
        .expirationBookStoreEnabled = configuration.expirationBookStoreEnabled,
        .brand = configuration.brand,
        .exploreName = configuration.exploreName,
    };
}

LibraryActions::LibraryActions(LibraryViewModel_V2* model, Switches brandSwitches, QObject* parent)
    : QObject(parent), switches(std::move(brandSwitches)), m_model(model)
{
    // Without a model nothing feeds the lists, so they stay absent and each lookup gives null.
    if (!model)
        return;
    model->booksInLicenseSubject.subscribe(
        this, [this](const std::optional<BookList>& books) { unfilteredBooklist.set(books); });
    model->favoriteBooks.subscribe(
        this, [this](const std::optional<BookList>& books) { favoritesBooklist.set(books); });
}

BookViewModelPtr LibraryActions::findBookViewModel(const QString& bookId) const
{
    // A list that has not loaded yet is searched as an empty one.
    const BookList books = unfilteredBooklist.value().value_or(BookList());
    const auto found = std::ranges::find(books, bookId, &BookViewModel::bookid);
    return found == books.end() ? nullptr : *found;
}

void LibraryActions::toggleFavorite(const BookViewModelPtr& book)
{
    // A null book takes the other branch, where `addToFavorites` ignores it.
    if (book && book->isFavorite.value())
        removeFromFavorites(book);
    else
        addToFavorites(book);
}

void LibraryActions::addToFavorites(const BookViewModelPtr& book)
{
    if (book)
        dependency<NotificationCenterClient>().post(AddBookToFavoritesNotification, book->bookid);
}

void LibraryActions::removeFromFavorites(const BookViewModelPtr& book)
{
    if (book)
        dependency<NotificationCenterClient>().post(RemoveBookFromFavoritesNotification, book->bookid);
}

std::optional<QString> LibraryActions::favoritesMenuTitle(const BookViewModelPtr& book)
{
    if (!book)
        return std::nullopt;
    return book->isFavorite.value() ? tr("Remove from Favorites") : tr("Add to Favorites");
}

std::optional<QString> LibraryActions::downloadMenuItemTitle(const BookViewModelPtr& book)
{
    if (!book || !book->isEBook())
        return std::nullopt;
    // A title that has reported no state yet is treated as not downloaded.
    const DownloadState state = book->downloadState.value().value_or(DownloadState::bookInCloud);
    if (state == DownloadState::bookInCloud)
        return tr("Download Book");
    // What is neither in the cloud nor open to cancelling counts as ready to read.
    return state.canBeCancelled() ? tr("Cancel Download") : tr("Open book");
}

void LibraryActions::showBookInfo(const BookViewModelPtr& book, QWidget* opener)
{
    // The book must not be null, since its id is read before the panel is asked for.
    logEvent(AnalyticsEvent::book_info, {{"lxbid", book->bookid}});
    presentBookInfoPanel(book, opener, false);
}
