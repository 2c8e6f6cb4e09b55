/*
 * Answers catalogue questions through the explore service of whoever is the user at the time of
 * the call, so a change of user needs no new client. Without a service the answers are false and
 * an empty optional.
 */
#include "clients/ExploreServiceClient.h"

#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

Task<bool> hasExploreAssets()
{
    const auto service = PraxionSession::shared().user().exploreService();
    co_return service&& co_await service->hasAssets();
}

Task<std::optional<LXExploreAssets>> searchExplore(QString text, std::stop_token stop)
{
    const auto service = PraxionSession::shared().user().exploreService();
    if (!service)
        co_return std::nullopt;
    co_return co_await service->search(text, stop);
}

} // namespace

ExploreServiceClient ExploreServiceClient::liveValue()
{
    ExploreServiceClient client;
    client.hasAssets = hasExploreAssets;
    client.search = searchExplore;
    return client;
}

ExploreServiceClient ExploreServiceClient::testValue()
{
    ExploreServiceClient client;
    client.hasAssets.answer(true);
    // An ignored search completes with an empty optional, the same answer as without a service.
    client.search.ignore();
    return client;
}
