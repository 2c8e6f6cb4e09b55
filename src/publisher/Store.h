#pragma once

#include "platform/sqlite/Database.h"

#include <QDateTime>
#include <QDir>

#include <mutex>

namespace publisher {

struct ServerOptions;

/// In place of the hash in an account that was restored without it. Whoever creates it again sets a new one.
inline const QByteArray lostPassword("lost");

/// The service's database and its clock, shared by all request threads. Owned by the Service.
class Store
{
public:
    explicit Store(const ServerOptions& options);

    static QString pathIn(const QString& dataFolder) { return QDir(dataFolder).filePath("publisher.sqlite"); }

    /// Runs `work(database)` all or nothing, while no other thread uses the database.
    template <class F>
    auto transaction(F work)
    {
        const std::scoped_lock lock(m_mutex);
        return m_database->transaction([&] { return work(*m_database); });
    }

    /// In seconds since the epoch, as every time in the database is.
    qint64 now() const { return m_clock().toSecsSinceEpoch(); }

    /// Paths are stored as seen from the database's own folder, so that a copied home is the same home.
    QString portable(const QString& path) const { return m_folder.relativeFilePath(path); }
    QString located(const QString& portablePath) const
    {
        return QDir::cleanPath(m_folder.absoluteFilePath(portablePath));
    }

private:
    std::function<QDateTime()> m_clock;
    QDir m_folder;
    std::recursive_mutex m_mutex;
    std::unique_ptr<sqlite::Database> m_database;
};

QString isoTime(qint64 secondsSinceEpoch);

} // namespace publisher
