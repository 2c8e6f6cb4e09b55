#pragma once

#include <QDir>
#include <gtest/gtest.h>

#include <csignal>

/// Those that this one has started, as if other programs left them no time.
inline void pauseOwnProcesses()
{
    const QString threads = "/proc/self/task/";
    for (const QString& thread : QDir(threads).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        QFile children(threads + thread + "/children");
        ASSERT_TRUE(children.open(QFile::ReadOnly));
        for (const QByteArray& process : children.readAll().simplified().split(' '))
            ASSERT_TRUE(process.isEmpty() || ::kill(process.toInt(), SIGSTOP) == 0);
    }
}
