#pragma once

#include <QDir>
#include <gtest/gtest.h>

#include <csignal>

/// Stops those that this one has started, as if other programs left them no time, for as long as it lives.
class PausedProcesses
{
    Q_DISABLE_COPY_MOVE(PausedProcesses)

public:
    PausedProcesses()
    {
        const QString threads = "/proc/self/task/";
        for (const QString& thread : QDir(threads).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            QFile children(threads + thread + "/children");
            EXPECT_TRUE(children.open(QFile::ReadOnly));
            for (const QByteArray& process : children.readAll().simplified().split(' ')) {
                if (!process.isEmpty())
                    m_processes << process.toInt();
            }
        }
        for (const pid_t process : std::as_const(m_processes))
            EXPECT_EQ(::kill(process, SIGSTOP), 0);
    }
    ~PausedProcesses()
    {
        for (const pid_t process : std::as_const(m_processes))
            ::kill(process, SIGCONT); // unless it has been given up
    }

private:
    QList<pid_t> m_processes;
};
