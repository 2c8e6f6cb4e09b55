#include "publisher/catalog/SoundCatalogues.h"

#include "publisher/Store.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

#include <sys/stat.h>

namespace publisher {
namespace {

/// 0 when the folder is missing.
qint64 inodeOf(const QString& folder)
{
    struct stat status;
    return ::stat(QFile::encodeName(folder).constData(), &status) == 0 ? qint64(status.st_ino) : 0;
}

} // namespace

SoundCatalogues::SoundCatalogues(Store& store) : m_store(store)
{
    m_store.transaction([this](sqlite::Database& database) {
        for (const auto& row : database.query("SELECT folder, inode, contents FROM sound_catalogues"))
            m_catalogues.insert(m_store.located(row.text(0)), {row.integer(1), row.blob(2)});
    });
}

void SoundCatalogues::keep(const QString& folder, const QByteArray& contents)
{
    const Catalogue catalogue{inodeOf(folder), contents};
    if (m_catalogues.value(folder) == catalogue)
        return;
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("INSERT OR REPLACE INTO sound_catalogues VALUES (?, ?, ?)", m_store.portable(folder),
                         catalogue.inode, contents);
    });
    m_catalogues.insert(folder, catalogue);
}

bool SoundCatalogues::isAway(const QString& folder) const
{
    const qint64 inode = inodeOf(folder);
    const Catalogue last = m_catalogues.value(folder);
    return inode == 0
           || (inode != last.inode
               && QDir(folder).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)
               && !QJsonDocument::fromJson(last.contents)["titles"].toArray().isEmpty());
}

} // namespace publisher
