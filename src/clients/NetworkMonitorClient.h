#pragma once

#include "clients/Operation.h"
#include "platform/Stream.h"

/// Whether the publisher's service can be reached, and at what cost.
struct NetworkMonitorClient
{
    static constexpr auto clientName = "NetworkMonitorClient";

    CLIENT_OPERATION(isExpensive, bool());
    CLIENT_OPERATION(isOnline, bool());
    CLIENT_OPERATION(statusPublisher, Stream<bool>());

    static NetworkMonitorClient liveValue();
    static NetworkMonitorClient previewValue();
    static NetworkMonitorClient testValue();
};
