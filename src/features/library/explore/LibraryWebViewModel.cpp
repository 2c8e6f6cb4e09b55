/*
 * Fetches the page's address, publishes it with the colour mode added, and sorts links by where
 * they may lead. load() sets Loading, and a missing address ends in Failed or Offline; with a
 * valid one the state stays Loading until the view reports how the page itself loaded.
 */
#include "features/library/explore/LibraryWebViewModel.h"

#include "clients/LocationsClient.h"
#include "clients/NetworkMonitorClient.h"
#include "platform/Addresses.h"
#include "platform/Appearance.h"

#include <QUrlQuery>

namespace {

QUrl originOf(const QUrl& url)
{
    // Scheme, host and port remain, so another path on the same host counts as the same origin,
    // but a change from https to http does not.
    return url.adjusted(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment | QUrl::RemoveUserInfo);
}

} // namespace

LibraryWebViewModel::LibraryWebViewModel(QString urlScheme) : m_urlScheme(std::move(urlScheme))
{
    const Stream<bool> network = dependency<NetworkMonitorClient>().statusPublisher();
    network.queued().subscribe(this, [this](bool isOnline) {
        // A page that is shown or still loading is left alone when the network returns.
        if (isOnline && (state.value() == State::Offline || state.value() == State::Failed))
            load();
    });
}

void LibraryWebViewModel::load()
{
    m_fetch = fetchAddress();
}

Job<> LibraryWebViewModel::fetchAddress()
{
    state.set(State::Loading);
    QUrl url((co_await dependency<LocationsClient>().getExploreUrl()).value_or(QString()));
    if (!url.isValid()) {
        state.set(dependency<NetworkMonitorClient>().isOnline() ? State::Failed : State::Offline);
        co_return;
    }
    QUrlQuery query(url);
    query.addQueryItem("mode", Appearance::shared().dark.value() ? "dark" : "light");
    url.setQuery(query);
    urls.set(url);
}

LibraryWebViewModel::Destination LibraryWebViewModel::destinationOf(const QUrl& url) const
{
    if (url.scheme().compare(m_urlScheme, Qt::CaseInsensitive) == 0)
        return Destination::Program;
    // Before the first address has arrived, no link counts as part of the page.
    if (urls.value() && originOf(url) == originOf(*urls.value()))
        return Destination::Page;
    return isForBrowserOrMail(url) ? Destination::Browser : Destination::Nowhere;
}
