/*
 * Listens to the library model's errors and favourite changes with itself as the receiver, and
 * turns the first into error messages and the second into notifications that carry the book.
 */
#include "features/library/window/LibraryReporter.h"

#include "features/common/Notifications.h"
#include "ui/sheets/Question.h"

LibraryReporter::LibraryReporter(const LibraryViewModel_V2& model)
{
    model.errors.subscribe(
        this, [](const ErrorMessage& error) { presentError(nullptr, error.title, error.description); });
    model.favoriteChanges.subscribe(this, &LibraryReporter::reportFavorite);
}

void LibraryReporter::reportFavorite(const LibraryViewModel_V2::FavoriteChange& change)
{
    using enum MyNotificationCategories;
    // Each case has a whole sentence of its own to translate; the title goes in afterwards.
    const QString text =
        change.isFavorite ? tr("“%1” was added to Favorites") : tr("“%1” was removed from Favorites");
    showNotification(change.isFavorite ? favoriteAdded : bookTextMsg, text.arg(change.book->book->title()),
                     {}, change.book);
}
