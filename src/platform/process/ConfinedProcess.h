#pragma once

#include "platform/process/Channel.h"
#include "platform/process/ProcessError.h"

#include <QStringList>

#include <atomic>
#include <chrono>

/// One of our worker programs (`pellora_worker` in CMake; its own side is in Confinement.h), running for
/// as long as this object lives. It inherits no open file and next to none of the environment.
///
/// It needs no event loop. Calls block, so they are not for the main thread; any other may make them, one
/// at a time. A call that fails throws ProcessError and ends the process: the owner then starts another.
/// Replies come from a process that may have been taken over, and are to be read with that in mind.
class ConfinedProcess
{
public:
    struct Options
    {
        QStringList arguments;
        qsizetype mostReplyBytes = 64 << 20;
    };

    /// Returns at once, while the program is still loading. Throws ProcessError.
    ConfinedProcess(const QString& program, const Options& options);
    explicit ConfinedProcess(const QString& program);
    ~ConfinedProcess();
    Q_DISABLE_COPY_MOVE(ConfinedProcess)

    QByteArray request(QByteArrayView bytes, QDeadlineTimer deadline, const FileDescriptor& file = {});

    /// The halves of `request`, for one that is answered in several messages.
    void send(QByteArrayView bytes, QDeadlineTimer deadline, const FileDescriptor& file = {});
    QByteArray receive(QDeadlineTimer deadline);

    bool isRunning() const;

    /// What the program has had of the processors, also if a call has failed since.
    std::chrono::nanoseconds processorTime() const;

    /// For any thread at any time. A call that is waiting fails at once, as `Killed`.
    void kill();

    /// For a program that is ending: kills every one, and lets no other start.
    static void killAll();

private:
    [[noreturn]] void fail(const ProcessError& error);

    const qsizetype m_mostReplyBytes;
    Channel m_channel;
    pid_t m_id = 0;
    std::atomic<bool> m_isKilled = false;
};
