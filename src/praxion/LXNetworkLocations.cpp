/*
 * Fills in the sign-in address, encoding the callback's own ":", "/" and "&".
 */
#include "praxion/LXNetworkLocations.h"

#include <QUrl>

QString LXNetworkLocations::getPortvaneUrl(const QString& callback) const
{
    return at("portvane").replace("{callback}", QString::fromLatin1(QUrl::toPercentEncoding(callback)));
}
