#pragma once

#include <QHash>
#include <QString>

namespace publisher {

class Store;

/// Keeps the last catalogue of each folder that had no mistake, for the time when the folder's own has one,
/// or a disk is away. Owned by the Catalog, which uses it from one thread at a time.
class SoundCatalogues
{
public:
    explicit SoundCatalogues(Store& store);

    /// As CatalogFile::resolved made it; null when there is none.
    QByteArray of(const QString& folder) const { return m_catalogues.value(folder); }
    void keep(const QString& folder, const QByteArray& contents);

private:
    Store& m_store;
    QHash<QString, QByteArray> m_catalogues;
};

} // namespace publisher
