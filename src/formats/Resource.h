#pragma once

#include <QByteArray>
#include <QString>

namespace formats {

/// A file of a title, ready to hand to a browser.
struct Resource
{
    QByteArray data;
    QString mediaType;
};

} // namespace formats
