/*
 * Assigns a function to each analytics operation, so none reports itself as unimplemented.
 */
#include "clients/AnalyticsClient.h"

AnalyticsClient AnalyticsClient::liveValue()
{
    AnalyticsClient client;
    client.log = logEvent;
    client.logNonFatalException = AnalyticsLoggable::logNonFatalException;
    client.setUser = setUserID;
    return client;
}
