#include "platform/SharedHome.h"

#include "platform/AppFolders.h"

#include <QDeadlineTimer>
#include <QSysInfo>
#include <QUuid>

#include <condition_variable>
#include <csignal>
#include <mutex>
#include <sys/file.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto watchInterval = 2s;
constexpr auto longestEnding = 10s;
constexpr auto retryInterval = 100ms;

/// A run that has just ended here may still be in the way.
constexpr auto shortestWait = 1s;

} // namespace

// Computers that were set up from one image may have the same name.
SharedHome::SharedHome()
    : m_user(QSysInfo::machineHostName() + ' ' + QUuid::createUuid().toString(QUuid::WithoutBraces)),
      m_usersPath(AppFolders::data() + "/in-use"), m_lock(m_usersPath + ".lock")
{}

bool SharedHome::claim()
{
    const QDeadlineTimer deadline(shortestWait);
    while (!lock()) {
        if (deadline.hasExpired())
            return false;
        std::this_thread::sleep_for(retryInterval);
    }
    hold();
    return true;
}

QString SharedHome::holder() const
{
    return readUsers().first().section(' ', 0, 0);
}

void SharedHome::takeOver()
{
    const QDeadlineTimer deadline(longestEnding);
    do {
        if (!readUsers().contains(m_user)) // a third computer may have been quicker, and is asked in its turn
            noteUser(QFile::Append);
        if (claim())
            return;
    } while (!deadline.hasExpired());
    hold();
}

/// The file server frees the lock of a computer that has gone. The names are in a file of their own, as some
/// servers let nobody read one that is locked.
bool SharedHome::lock()
{
    if (!m_lock.isOpen())
        m_lock.open(QFile::ReadWrite);
    if (flock(m_lock.handle(), LOCK_EX | LOCK_NB) == 0)
        return true;
    const bool isTaken = errno == EWOULDBLOCK || errno == EACCES; // as the file server has it
    return !isTaken;
}

void SharedHome::hold()
{
    if (noteUser(QFile::WriteOnly))
        m_watch = std::jthread([this](const std::stop_token& ending) { heedOthers(ending); });
}

/// In a thread of its own, as a file server may be slow to answer, or away.
void SharedHome::heedOthers(const std::stop_token& ending)
{
    std::mutex mutex;
    std::unique_lock guard(mutex);
    std::condition_variable_any pause;
    bool isAsked = false;
    while (!pause.wait_for(guard, ending, watchInterval, [&] { return ending.stop_requested(); })) {
        const QStringList users = readUsers();
        if (users.first().isEmpty()) // it is just being written
            continue;
        if (users.first() != m_user)
            std::_Exit(EXIT_SUCCESS); // the databases are no longer ours to write to
        if (users.size() > 1 && !std::exchange(isAsked, true))
            kill(getpid(), SIGTERM); // as when the desktop session ends
        // A computer that didn't answer may still have had it, and would find the home free afterwards.
        lock();
    }
}

QStringList SharedHome::readUsers() const
{
    QFile file(m_usersPath);
    file.open(QFile::ReadOnly);
    return QString::fromUtf8(file.readAll()).trimmed().split('\n');
}

bool SharedHome::noteUser(QFile::OpenMode mode) const
{
    QFile file(m_usersPath);
    return file.open(mode) && file.write(m_user.toUtf8() + '\n') > 0 && file.flush();
}
