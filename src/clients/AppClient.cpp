#include "clients/AppClient.h"

#include "platform/Addresses.h"

#include <QDesktopServices>

AppClient AppClient::liveValue()
{
    AppClient client;
    client.openExternalBrowser = [](const QUrl& url) {
        return QDesktopServices::openUrl(withPlainMailFields(url));
    };
    return client;
}
