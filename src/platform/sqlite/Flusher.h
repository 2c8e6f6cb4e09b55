#pragma once

#include <QString>

#include <condition_variable>
#include <mutex>
#include <thread>

namespace sqlite {

/// Brings what has been committed to a database onto the disk itself, where it also survives a power cut.
/// That happens soon, and on a thread of its own, so that nobody who commits waits for the disk. Owned by the
/// connection.
class Flusher
{
public:
    explicit Flusher(QString path);

    /// From now on, the log has `logPages` pages.
    void noteCommit(int logPages);

    /// Does at once what is due. Doesn't wait for it either.
    void hurry();

private:
    void run(const std::stop_token& closing);
    void flush(int logPages) const;

    const QString m_path;
    std::mutex m_mutex;
    std::condition_variable_any m_change;
    int m_logPages = 0; ///< 0 while all is on the disk.
    bool m_isUrgent = false;
    std::jthread m_thread;
};

} // namespace sqlite
