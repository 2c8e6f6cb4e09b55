/*
 * Mirrors the sound_catalogues table in memory, so that lookups need no query. Folders pass
 * through portable on their way into the table and through located on their way out.
 */
#include "publisher/catalog/SoundCatalogues.h"

#include "publisher/Store.h"

namespace publisher {

SoundCatalogues::SoundCatalogues(Store& store) : m_store(store)
{
    m_store.transaction([this](sqlite::Database& database) {
        for (const auto& row : database.query("SELECT folder, contents FROM sound_catalogues"))
            m_catalogues.insert(m_store.located(row.text(0)), row.blob(1));
    });
}

void SoundCatalogues::keep(const QString& folder, const QByteArray& contents)
{
    if (of(folder) == contents)
        return;
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("INSERT OR REPLACE INTO sound_catalogues VALUES (?, ?)", m_store.portable(folder),
                         contents);
    });
    // Comes after the transaction, so that a write that throws leaves the former contents here.
    m_catalogues.insert(folder, contents);
}

} // namespace publisher
