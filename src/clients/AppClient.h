#pragma once

#include "clients/Operation.h"
#include "platform/NotificationCenter.h"

#include <QUrl>

/// Hands an address to the user's browser or mail program.
struct AppClient
{
    static constexpr auto clientName = "AppClient";

    /// Posted when the desktop has no program for an address.
    static constexpr NotificationName<QUrl> addressWasRefused{QLatin1String("AddressWasRefusedNotification")};

    CLIENT_OPERATION(openExternalBrowser, void(const QUrl& url));

    static AppClient liveValue();
    static AppClient previewValue() { return liveValue(); }
    static AppClient testValue() { return liveValue(); }
};
