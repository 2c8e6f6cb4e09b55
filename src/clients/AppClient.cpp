#include "clients/AppClient.h"

#include <QDesktopServices>

AppClient AppClient::liveValue()
{
    AppClient client;
    client.openExternalBrowser = QDesktopServices::openUrl;
    return client;
}
