#pragma once

#include "platform/sqlite/Database.h"

#include <QDateTime>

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

    /// Runs `work(database)` all or nothing, while no other thread uses the database.
    template <class F>
    auto transaction(F work)
    {
        const std::scoped_lock lock(m_mutex);
        return m_database->transaction([&] { return work(*m_database); });
    }

    /// In seconds since the epoch, as every time in the database is.
    qint64 now() const { return m_clock().toSecsSinceEpoch(); }

private:
    std::function<QDateTime()> m_clock;
    std::recursive_mutex m_mutex;
    std::unique_ptr<sqlite::Database> m_database;
};

QString isoTime(qint64 secondsSinceEpoch);

} // namespace publisher
