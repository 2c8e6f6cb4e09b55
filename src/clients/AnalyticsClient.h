#pragma once

#include "clients/Operation.h"
#include "core/AnalyticsLogger.h"

/// Usage events for whichever back end is active at the time of the call.
struct AnalyticsClient
{
    static constexpr auto clientName = "AnalyticsClient";

    CLIENT_OPERATION(log, void(AnalyticsEvent event, const QVariantMap& parameters));
    CLIENT_OPERATION(logNonFatalException, void(const NonFatalError& error));
    CLIENT_OPERATION(setUser, void(const QString& identifier));

    static AnalyticsClient liveValue();
    static AnalyticsClient previewValue() { return liveValue(); }
    static AnalyticsClient testValue() { return liveValue(); }
};
