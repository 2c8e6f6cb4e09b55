#pragma once

#include "publisher/catalog/Title.h"

#include <QHash>
#include <QMap>
#include <QThreadPool>

#include <memory>
#include <stop_token>

namespace publisher {

class Store;

/// Knows every EPUB and PDF in the catalogue's folders, and reads one again only when it has changed,
/// even one that could not be read. Owned by the Catalog, which uses it from one thread at a time.
class FileIndex
{
public:
    FileIndex(Store& store, std::stop_token stop);

    /// Every file that was ever readable, as it last was, by canonical path. `folders` are canonical too, and
    /// nothing in an absent one counts as deleted.
    /// A file that is slow to read holds up no other: a later scan has it.
    QMap<QString, Title> scan(const QStringList& folders, const QStringList& absentFolders);

    /// Whether the last scan had a verdict on every file. If not, another is worth its while soon.
    bool isComplete() const { return m_isComplete; }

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
        std::optional<Title> title = {}; ///< as it last could be read, if ever
        bool isReadable = true;
    };

    class Reading;

    static QHash<QString, Stamp> findFiles(const QStringList& folders);
    void load();
    void read(const QStringList& paths, const QHash<QString, Stamp>& present);
    void store(const QString& path, Entry& entry, const QHash<QString, Stamp>& present);
    QString chooseId(const Title& title, const QHash<QString, Stamp>& present);
    void replaceEditions(const QString& folder, const QHash<QString, Stamp>& present);
    void replaceEdition(const QString& oldPath, const QString& newPath);
    bool isGone(const QString& path, const QHash<QString, Stamp>& present) const;

    Store& m_store;
    std::stop_token m_stop;
    QStringList m_absentFolders;
    std::optional<QHash<QString, Entry>> m_entries;
    QHash<QString, std::shared_ptr<Reading>> m_readings;
    QHash<QString, int> m_hindrances; ///< of files without a verdict
    bool m_isComplete = true;
    QThreadPool m_readers; ///< the global pool belongs to the program that we may be running in
};

/// The canonical form of `path` when it is a file inside the canonical `folder`, and empty otherwise.
QString confinedPath(const QString& path, const QString& folder);

/// In hexadecimal. Throws std::runtime_error when the file can't be read, or on `stop`.
QString sha256OfFile(const QString& path, std::stop_token stop = {});

} // namespace publisher
