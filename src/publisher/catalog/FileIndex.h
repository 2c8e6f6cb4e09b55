#pragma once

#include "publisher/catalog/Title.h"

#include <QHash>
#include <QMap>

#include <stop_token>

namespace publisher {

class Store;

/// Knows every EPUB and PDF in the catalogue's folders, and reads one again only when it has changed.
/// Owned by the Catalog, which uses it from one thread at a time.
class FileIndex
{
public:
    FileIndex(Store& store, std::stop_token stop);

    /// The readable files as they are now, by canonical path. `folders` are canonical too.
    QMap<QString, Title> scan(const QStringList& folders);

private:
    struct Stamp
    {
        qint64 size = 0;
        qint64 modified = 0;

        bool operator==(const Stamp&) const = default;
    };

    struct Entry
    {
        Stamp stamp;
        std::optional<Title> title; ///< none for a file that can't be read
    };

    static QHash<QString, Stamp> findFiles(const QStringList& folders);
    void load();
    void read(const QStringList& paths, const QHash<QString, Stamp>& present);
    QString chooseId(const Title& title, const QHash<QString, Stamp>& present);

    Store& m_store;
    std::stop_token m_stop;
    std::optional<QHash<QString, Entry>> m_entries;
};

/// The canonical form of `path` when it is a file inside the canonical `folder`, and empty otherwise.
QString confinedPath(const QString& path, const QString& folder);

/// In hexadecimal. Throws std::runtime_error when the file can't be read, or on `stop`.
QString sha256OfFile(const QString& path, std::stop_token stop = {});

} // namespace publisher
