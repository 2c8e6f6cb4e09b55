/*
 * Turns the library service's reports into bare signals that something has changed.
 */
#include "state/LibraryObservers.h"

#include "clients/LibraryServiceClient.h"
#include "core/Log.h"

namespace {

constexpr auto unnamedActivityInterval = 3s;

} // namespace

BookActivityObserver::BookActivityObserver()
    : m_reports(dependency<LibraryServiceClient>().observeBookActivity())
{}

Stream<> BookActivityObserver::bookActivity() const
{
    // A named report passes unless it repeats; names need no throttling, as unnamed ones do below.
    const auto named = m_reports.removeDuplicates().filter(std::not_fn(&QString::isEmpty));
    const auto unnamed = m_reports.filter(&QString::isEmpty).throttle(unnamedActivityInterval);
    return merge(named, unnamed).map([](const QString&) { return Nothing(); });
}

FavoriteBooksObserver::FavoriteBooksObserver(QObject* parent) : QObject(parent)
{
    // Queued, so subscribers to m_favoritesChanged run after the service's own notification has
    // returned.
    const auto changes = dependency<LibraryServiceClient>().observeBookListCategoryChanged();
    changes.queued().subscribe(this, [this](const CategoryPtr& category) {
        // Favourites are the one category expected here; another name is logged and triggers no
        // reload.
        if (category->getName() == LXCategory::favoritesName)
            m_favoritesChanged.set({});
        else
            qCInfo(Log::general).noquote()
                << "Notification for unexpected category name:" << category->getName();
    });
}
