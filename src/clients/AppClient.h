#pragma once

#include "clients/Operation.h"

#include <QUrl>

/// Hands an address to the user's browser or mail program.
struct AppClient
{
    static constexpr auto clientName = "AppClient";

    CLIENT_OPERATION(openExternalBrowser, void(const QUrl& url));

    static AppClient liveValue();
    static AppClient previewValue() { return liveValue(); }
    static AppClient testValue() { return liveValue(); }
};
