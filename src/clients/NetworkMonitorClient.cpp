/*
 * Passes each question on to the shared network monitor at the time of the call.
 */
#include "clients/NetworkMonitorClient.h"

#include "praxion/NetworkMonitor.h"

NetworkMonitorClient NetworkMonitorClient::liveValue()
{
    NetworkMonitorClient client;
    client.isExpensive = [] { return NetworkMonitor::shared().isExpensive(); };
    client.isOnline = [] { return NetworkMonitor::shared().isOnline(); };
    client.statusPublisher = [] { return NetworkMonitor::shared().onlineStatus(); };
    return client;
}

// Previews see a connection that is online but expensive.
NetworkMonitorClient NetworkMonitorClient::previewValue()
{
    NetworkMonitorClient client;
    client.isExpensive.answer(true);
    client.isOnline.answer(true);
    client.statusPublisher.answer(Stream<bool>::just(true));
    return client;
}

// `isOnline` answers true after a report; the other two report and give false and an empty stream.
NetworkMonitorClient NetworkMonitorClient::testValue()
{
    NetworkMonitorClient client;
    client.isOnline.reportAndAnswer(true);
    return client;
}
