/*
 * Asks the current user's service about a brand. Without a service, `&&` stops before the request
 * and the answer is false.
 */
#include "clients/MentivaServiceClient.h"

#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

Task<bool> askMentiva(LXBrandKeyEnum brand)
{
    const auto service = PraxionSession::shared().user().mentivaService();
    co_return service&& co_await service->isMentivaEnabled(brand);
}

} // namespace

MentivaServiceClient MentivaServiceClient::liveValue()
{
    MentivaServiceClient client;
    client.isMentivaEnabled = askMentiva;
    return client;
}
