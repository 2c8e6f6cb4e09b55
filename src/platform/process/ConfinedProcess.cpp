/*
 * Starts worker programs, exchanges messages with them over a socket pair, and kills them when
 * their object goes or the program ends. A single launcher thread spawns the workers and later
 * waits for them, while requests run on the caller's thread. The set in `living()` lets `killAll`
 * reach the workers, and its mutex keeps starting, removing and `killAll` apart. When a call
 * fails, `fail` tells from `m_isKilled` whether the end was intended, and otherwise ends the
 * worker itself.
 */
#include "platform/process/ConfinedProcess.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcessEnvironment>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QStandardPaths>
#include <QThreadPool>

#include <csignal>
#include <ctime>
#include <fcntl.h>
#include <future>
#include <mutex>
#include <set>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// The kernel ends a worker with the *thread* that started it, so one that never ends starts them all.
QThreadPool& launcher()
{
    static QThreadPool* const pool = [] {
        auto* made = new QThreadPool;
        made->setMaxThreadCount(1);
        made->setExpiryTimeout(-1);
        return made;
    }();
    return *pool;
}

struct Living
{
    std::mutex mutex;
    std::set<ConfinedProcess*> processes;
    // Never goes back to false, so a constructor that gets the mutex after `killAll` starts
    // nothing.
    bool isClosed = false;
};

Living& living()
{
    static Living* const all = [] {
        qAddPostRoutine(ConfinedProcess::killAll); // a thread that starts one at exit would miss what is gone
        return new Living;                         // and it may still want this
    }();
    return *all;
}

QString pathOf(const QString& program)
{
    // For a program in /usr/bin the last place tried below is /usr/bin/../libexec/pellora, which
    // is /usr/libexec/pellora.
    static const QString own = QFileInfo(QFile::symLinkTarget("/proc/self/exe")).path();
    return QStandardPaths::findExecutable(program,
                                          {own, own + "/libexec/pellora", own + "/../libexec/pellora"});
}

/// What finds libraries, fonts and the language. The rest may hold secrets.
QStringList workerEnvironment()
{
    // `LC_TIME=C` matches and is passed on; `PATH=/bin` does not and is dropped.
    static const QRegularExpression needed("^(HOME|LANG|LC_\\w+|XDG_(CACHE|CONFIG|DATA)_\\w+|FONTCONFIG_\\w+|"
                                           "LD_LIBRARY_PATH|QT_PLUGIN_PATH|\\w+SAN_OPTIONS)=");
    return QProcessEnvironment::systemEnvironment().toStringList().filter(needed);
}

/// Strings as `exec` takes them.
class StringArray
{
public:
    explicit StringArray(const QStringList& strings)
    {
        for (const QString& string : strings)
            m_strings.append(QFile::encodeName(string));
        for (QByteArray& string : m_strings)
            m_pointers.push_back(string.data());
        m_pointers.push_back(nullptr);
    }

    char* const* data() const { return m_pointers.data(); }

private:
    QByteArrayList m_strings;
    std::vector<char*> m_pointers;
};

/// Zero if it could not be started.
pid_t spawn(const QStringList& command, const FileDescriptor& socket)
{
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    const auto cleanUp = qScopeGuard([&] { posix_spawn_file_actions_destroy(&files); });
    // This comes first, because a socket that had the number 0 or 1 would be replaced by the lines
    // after. The copy lacks the close-on-exec flag of the original, so it stays open in the
    // worker.
    posix_spawn_file_actions_adddup2(&files, socket.number(), Channel::inheritedDescriptor);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    // Standard error, 2, is left alone, so the worker's messages come out where ours do.
    posix_spawn_file_actions_addclosefrom_np(&files, Channel::inheritedDescriptor + 1);

    const StringArray arguments(command);
    const StringArray environment(workerEnvironment());
    pid_t id = 0;
    return posix_spawn(&id, arguments.data()[0], &files, nullptr, arguments.data(), environment.data()) == 0
               ? id
               : 0;
}

} // namespace

ConfinedProcess::ConfinedProcess(const QString& program) : ConfinedProcess(program, Options()) {}

ConfinedProcess::ConfinedProcess(const QString& program, const Options& options)
    : m_mostReplyBytes(options.mostReplyBytes)
{
    const QString path = pathOf(program);
    // Held until the worker is in the set: `killAll` either finds it there or has set `isClosed`
    // before it could start.
    const std::scoped_lock lock(living().mutex);
    if (living().isClosed)
        throw ProcessError(ProcessError::Reason::Killed, "The program is ending.");
    if (int ends[2]; !path.isEmpty() && ::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0) {
        m_channel = Channel(FileDescriptor(ends[0]));
        const FileDescriptor theirs(ends[1]);
        // Shared, because `get` can return while `set_value` is still at work in the other thread.
        // What the task captures by reference lasts, as this thread waits for the result. Priority
        // 1 puts the start ahead of any waiting for dead workers, which is queued at 0.
        const auto id = std::make_shared<std::promise<pid_t>>();
        launcher().start([&, id] { id->set_value(spawn(QStringList(path) + options.arguments, theirs)); }, 1);
        m_id = id->get_future().get();
    }
    // Throwing here also keeps the destructor from running, whose `kill` with the id 0 would
    // signal our whole process group.
    if (m_id == 0)
        throw ProcessError(ProcessError::Reason::NotStarted,
                           program.toStdString() + " could not be started.");
    living().processes.insert(this);
}

ConfinedProcess::~ConfinedProcess()
{
    kill();
    const std::scoped_lock lock(living().mutex);
    // Under the mutex, so that a `killAll` in another thread is done with this pointer before the
    // object goes.
    living().processes.erase(this);
    // Only now, so that the id is never another process's while `kill` can be called.
    launcher().start([id = m_id] {
        while (::waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
        }
    });
}

QByteArray ConfinedProcess::request(QByteArrayView bytes, QDeadlineTimer deadline, const FileDescriptor& file)
{
    send(bytes, deadline, file);
    return receive(deadline);
}

void ConfinedProcess::send(QByteArrayView bytes, QDeadlineTimer deadline, const FileDescriptor& file)
try {
    m_channel.send(bytes, file, deadline);
} catch (const ProcessError& error) {
    fail(error);
}

QByteArray ConfinedProcess::receive(QDeadlineTimer deadline)
try {
    return m_channel.receive(m_mostReplyBytes, deadline).bytes;
} catch (const ProcessError& error) {
    fail(error);
}

bool ConfinedProcess::isRunning() const
{
    return !m_isKilled && !m_channel.isClosed();
}

std::chrono::nanoseconds ConfinedProcess::processorTime() const
{
    clockid_t clock;
    timespec time{};
    if (::clock_getcpuclockid(m_id, &clock) == 0)
        ::clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

void ConfinedProcess::kill()
{
    // Set before the signal, or a call woken by the worker's end could find it unset and report
    // `Died` instead of `Killed`.
    m_isKilled = true;
    ::kill(m_id, SIGKILL);
}

void ConfinedProcess::killAll()
{
    const std::scoped_lock lock(living().mutex);
    living().isClosed = true;
    for (ConfinedProcess* process : living().processes)
        process->kill();
}

void ConfinedProcess::fail(const ProcessError& error)
{
    if (m_isKilled)
        throw ProcessError(ProcessError::Reason::Killed, "The process was stopped.");
    // After a time-out the late reply could still arrive and be taken for the answer to the next
    // request, so the worker can't be kept.
    kill();
    throw error;
}
