#include "platform/Addresses.h"

#include <QHostAddress>
#include <QUrl>

bool isWebAddress(const QUrl& url)
{
    return (url.scheme() == "https" || url.scheme() == "http") && !url.host().isEmpty();
}

bool isForBrowserOrMail(const QUrl& url)
{
    return isWebAddress(url) || url.scheme() == "mailto";
}

bool isOnThisMachine(const QUrl& url)
{
    return url.host() == "localhost" || QHostAddress(url.host()).isLoopback();
}

bool isSecureAddress(const QUrl& url)
{
    return isWebAddress(url) && (url.scheme() == "https" || isOnThisMachine(url));
}
