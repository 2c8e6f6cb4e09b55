#pragma once

#include <QHash>
#include <QStringList>

namespace formats {
class Publication;
}

/// Where the pictures at these paths are in another edition of their title, for those that have moved. Reads
/// the titles, so it is for a worker thread.
QHash<QString, QString> findMovedPictures(const QStringList& paths, const formats::Publication& former,
                                          const formats::Publication& updated);
