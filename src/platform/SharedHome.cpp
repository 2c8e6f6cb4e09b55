#include "platform/SharedHome.h"

#include "platform/AppFolders.h"

#include <QDeadlineTimer>
#include <QSysInfo>
#include <QUuid>

#include <condition_variable>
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
    return userAt(Holder).section(' ', 0, 0);
}

bool SharedHome::takeOver()
{
    const QDeadlineTimer deadline(longestEnding);
    QString asked;
    do {
        if (userAt(Asker).isEmpty()) {
            const QString holder = userAt(Holder); // a third computer may have been quicker
            if (holder == asked || !note(Asker, m_user))
                return false;
            asked = holder;
        }
        if (claim())
            return true;
    } while (!deadline.hasExpired());
    hold();
    return true;
}

void SharedHome::keep()
{
    note(Asker, {});
    m_isAsked = false;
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
    m_isNoted = note(Holder, m_user);
    m_watch = std::jthread([this](const std::stop_token& ending) { heedOthers(ending); });
}

/// In a thread of its own, as a file server may be slow to answer, or away.
void SharedHome::heedOthers(const std::stop_token& ending)
{
    std::mutex mutex;
    std::unique_lock guard(mutex);
    std::condition_variable_any pause;
    while (!pause.wait_for(guard, ending, watchInterval, [&] { return ending.stop_requested(); })) {
        // A computer that didn't answer may still have had it, and would find the home free afterwards.
        const bool isLocked = lock();
        if (!m_isNoted) {
            m_isNoted = isLocked && note(Holder, m_user);
            continue;
        }
        endIfTaken();
        if (!userAt(Asker).isEmpty() && !m_isAsked.exchange(true))
            QMetaObject::invokeMethod(this, [this] { wanted.send(); });
    }
}

void SharedHome::endIfTaken() const
{
    const QString holder = m_isNoted ? userAt(Holder) : QString();
    if (!holder.isEmpty() && holder != m_user) // it is empty while it is written, or the file server away
        std::_Exit(EXIT_SUCCESS);
}

QString SharedHome::userAt(Place place) const
{
    QFile file(m_usersPath);
    if (!file.open(QFile::ReadOnly) || !file.seek(place))
        return {};
    // An earlier version asks behind the end.
    return QString::fromUtf8(place == Asker ? file.readAll() : file.readLine()).trimmed();
}

/// Overwrites what is there, since a full disk has no room for anything else.
bool SharedHome::note(Place place, const QString& user) const
{
    QFile file(m_usersPath);
    return file.open(QFile::ReadWrite) && file.seek(place)
           && file.write(user.toUtf8().leftJustified(End - place, '\n')) > 0 && file.resize(End);
}
