/*
 * Sorts addresses by scheme and host, and rebuilds mail links from a short list of fields. The
 * checks build on one another, so a change to the web test also reaches the browser and the secure
 * one.
 */
#include "platform/Addresses.h"

#include <QHostAddress>
#include <QUrlQuery>

bool isWebAddress(const QUrl& url)
{
    return (url.scheme() == "https" || url.scheme() == "http") && !url.host().isEmpty();
}

bool isForBrowserOrMail(const QUrl& url)
{
    return isWebAddress(url) || url.scheme() == "mailto";
}

QUrl withPlainMailFields(const QUrl& url)
{
    if (url.scheme() != "mailto")
        return url;
    // All is encoded anew, so that no mail program finds a field within a value.
    static const QStringList plainFields{"to", "cc", "bcc", "subject", "body"};
    QByteArrayList fields;
    for (const auto& [name, value] : QUrlQuery(url).queryItems(QUrl::FullyDecoded)) {
        // The value in `subject=Hi%26attach=x` is decoded to `Hi&attach=x` and written as
        // `Hi%26attach%3Dx`, so it stays one field.
        if (plainFields.contains(name, Qt::CaseInsensitive))
            fields << name.toLatin1() + '=' + QUrl::toPercentEncoding(value, "@");
    }
    const QByteArray recipients = QUrl::toPercentEncoding(url.path(), "@,+");
    return QUrl::fromEncoded("mailto:" + recipients + (fields.isEmpty() ? "" : "?") + fields.join('&'));
}

bool isOnThisMachine(const QUrl& url)
{
    return url.host() == "localhost" || QHostAddress(url.host()).isLoopback();
}

bool isSecureAddress(const QUrl& url)
{
    return isWebAddress(url) && (url.scheme() == "https" || isOnThisMachine(url));
}
