/*
 * Turns three streams into something that the user sees: errors from the model and failures of the
 * store are presented as errors, changes to favourites as notifications. The constructor makes the
 * subscriptions, with this object as their context. Store failures are held back by code, so that
 * a run of the same failure does not bring up an error each time.
 */
#include "features/library/LibraryReporter.h"

#include "features/common/Notifications.h"
#include "praxion/PraxionError.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"
#include "ui/dialogs/Question.h"

namespace {

/// On a full disk every page turn fails to be stored.
constexpr auto storeFailureSilence = 5min;

} // namespace

LibraryReporter::LibraryReporter(const LibraryViewModel_V2& model)
{
    model.errors.subscribe(
        this, [](const ErrorMessage& error) { presentError(nullptr, error.title, error.description); });
    model.favoriteChanges.subscribe(this, &LibraryReporter::reportFavorite);
    PraxionSession::shared().storeFailures().queued().subscribe(
        this, [this](const PraxionError& error) { reportStoreFailure(error); });
}

void LibraryReporter::reportFavorite(const LibraryViewModel_V2::FavoriteChange& change)
{
    using enum MyNotificationCategories;
    const QString text =
        change.isFavorite ? tr("“%1” was added to Favorites") : tr("“%1” was removed from Favorites");
    showNotification(change.isFavorite ? favoriteAdded : bookTextMsg, text.arg(change.book->book->title()),
                     {}, change.book);
}

// The silence is kept for each code: after one is shown, the same code is dropped for five
// minutes, while a different one still appears. A dropped failure does not lengthen the silence,
// as the timer starts only with one that is shown.
void LibraryReporter::reportStoreFailure(const PraxionError& error)
{
    const qint32 code = error.code();
    if (m_recentStoreFailures.contains(code))
        return;
    // Recorded before anything is presented, so a repeat that arrives meanwhile is dropped
    // already.
    m_recentStoreFailures.insert(code);
    callAfter(storeFailureSilence, this, [this, code] { m_recentStoreFailures.remove(code); });
    presentError(nullptr,
                 code == PraxionError::StoreDamaged ? tr("Your saved data could not be read")
                                                    : tr("Your changes could not be saved"),
                 error.message());
}
