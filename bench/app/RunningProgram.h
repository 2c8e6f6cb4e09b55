#pragma once

#include <QProcess>

class QUrl;

/// The built executable on an X display, weighed together with the processes that it starts. Owned by a
/// benchmark; quits when destroyed.
class RunningProgram
{
public:
    RunningProgram(const QString& display, const QUrl& service, const QStringList& arguments = {});
    ~RunningProgram();

    /// Proportional set size.
    double megabytes() const;
    double cpuSeconds() const;

    /// By name, its own first.
    QStringList processes() const;

private:
    QProcess m_process;
};
