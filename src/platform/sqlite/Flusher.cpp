#include "platform/sqlite/Flusher.h"

#include "platform/sqlite/Database.h"

#include <QFile>

#include <unistd.h>

namespace sqlite {

namespace {

/// Takes in the commits that follow the first.
constexpr std::chrono::seconds longestWait{1};

/// A longer log slows down reading.
constexpr int longestLog = 1000;

} // namespace

Flusher::Flusher(QString path)
    : m_path(std::move(path)), m_thread([this](const std::stop_token& closing) { run(closing); })
{}

void Flusher::noteCommit(int logPages)
{
    const std::scoped_lock lock(m_mutex);
    m_logPages = logPages;
    m_change.notify_one();
}

void Flusher::hurry()
{
    const std::scoped_lock lock(m_mutex);
    m_isUrgent = m_logPages > 0;
    m_change.notify_one();
}

void Flusher::run(const std::stop_token& closing)
{
    std::unique_lock lock(m_mutex);
    while (m_change.wait(lock, closing, [this] { return m_logPages > 0; })) {
        m_change.wait_for(lock, closing, longestWait, [this] { return m_isUrgent; });
        m_isUrgent = false;
        const int logPages = std::exchange(m_logPages, 0);
        lock.unlock();
        flush(logPages);
        lock.lock();
    }
}

void Flusher::flush(int logPages) const
{
    if (QFile log(m_path + "-wal"); log.open(QIODevice::ReadOnly))
        fdatasync(log.handle());
    if (logPages < longestLog)
        return;
    try {
        Database database(m_path);
        database.execute("PRAGMA wal_checkpoint(PASSIVE)");
        // The next commit begins the log anew, and waits until that is on the disk. So it is made here.
        database.execute("PRAGMA application_id = 0");
    } catch (const Error&) { // all is in the log, and a later commit tries again
    }
}

} // namespace sqlite
