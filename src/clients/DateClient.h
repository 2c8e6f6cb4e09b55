#pragma once

#include "clients/Operation.h"

#include <QDateTime>

/// The time of day, for what depends on the calendar. Waits go through `Scheduler`.
struct DateClient
{
    static constexpr auto clientName = "DateClient";

    CLIENT_OPERATION(now, QDateTime());

    static DateClient liveValue();
    static DateClient previewValue() { return liveValue(); }
    static DateClient testValue() { return liveValue(); }
};
