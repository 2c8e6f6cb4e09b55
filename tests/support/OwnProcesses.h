#pragma once

#include <QDir>
#include <gtest/gtest.h>

#include <csignal>

inline QList<pid_t> childrenOf(const QString& process)
{
    QList<pid_t> found;
    const QString threads = "/proc/" + process + "/task/";
    for (const QString& thread : QDir(threads).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        QFile children(threads + thread + "/children");
        EXPECT_TRUE(children.open(QFile::ReadOnly));
        for (const QByteArray& child : children.readAll().simplified().split(' ')) {
            if (!child.isEmpty())
                found << child.toInt();
        }
    }
    return found;
}

/// Stops those that this one has started, as if other programs left them no time, for as long as it lives.
class PausedProcesses
{
    Q_DISABLE_COPY_MOVE(PausedProcesses)

public:
    PausedProcesses()
    {
        for (const pid_t process : m_processes)
            EXPECT_EQ(::kill(process, SIGSTOP), 0);
    }
    ~PausedProcesses()
    {
        for (const pid_t process : m_processes)
            ::kill(process, SIGCONT); // unless it has been given up
    }

private:
    const QList<pid_t> m_processes = childrenOf("self");
};
