#pragma once

#include <QCoreApplication>
#include <QFile>

/// A figure from one of a process's tables in /proc, such as "VmRSS:" in "status"; 0 if it has ended.
inline qint64 processFigure(qint64 process, const QString& table, const QByteArray& name)
{
    QFile file(QString("/proc/%1/%2").arg(process).arg(table));
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    const QByteArrayList words = file.readAll().simplified().split(' ');
    return words.value(words.indexOf(name) + 1).toLongLong();
}

/// The same for this process.
inline qint64 processFigure(const QString& table, const QByteArray& name)
{
    return processFigure(QCoreApplication::applicationPid(), table, name);
}
