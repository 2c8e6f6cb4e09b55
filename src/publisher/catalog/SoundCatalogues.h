#pragma once

#include <QHash>
#include <QString>

namespace publisher {

class Store;

/// Keeps the last catalogue of each folder that had no mistake, for the time when the folder's own has one,
/// or its disk is away. Owned by the Catalog, which uses it from one thread at a time.
class SoundCatalogues
{
public:
    explicit SoundCatalogues(Store& store);

    /// As CatalogFile::resolved made it; null when there is none.
    QByteArray of(const QString& folder) const { return m_catalogues.value(folder).contents; }
    void keep(const QString& folder, const QByteArray& contents);

    /// Whether the folder is missing, or an empty one is in the place of one that had titles, as when a disk
    /// is not mounted.
    bool isAway(const QString& folder) const;

private:
    struct Catalogue
    {
        qint64 inode = 0;
        QByteArray contents;

        bool operator==(const Catalogue&) const = default;
    };

    Store& m_store;
    QHash<QString, Catalogue> m_catalogues;
};

} // namespace publisher
