/*
 * Runs the executable as a child process and weighs it together with its descendants. The family
 * is looked up anew for each figure, since helper processes come and go while the program runs.
 * The constructor starts the program and the destructor ends it, so the figures hold for the time
 * between the two.
 */
#include "app/RunningProgram.h"

#include "support/ProcessFigures.h"

#include <QCoreApplication>
#include <QDir>
#include <QUrl>

#include <ctime>

namespace {

/// The process and all its descendants.
QList<qint64> familyOf(qint64 process)
{
    // Depth first, with the process itself at the front. Numeric folders in /proc are process ids,
    // and each one whose parent is this process adds its own family in turn.
    QList<qint64> family{process};
    for (const QString& name : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        if (processFigure(name.toLongLong(), "status", "PPid:") == process)
            family += familyOf(name.toLongLong());
    }
    return family;
}

} // namespace

RunningProgram::RunningProgram(const QString& display, const QUrl& service, const QStringList& arguments)
{
    // It draws as it does on a desktop, not as the tests do.
    auto environment = QProcessEnvironment::systemEnvironment();
    for (const char* name : {"QT_QPA_PLATFORM", "QT_QUICK_BACKEND", "QTWEBENGINE_CHROMIUM_FLAGS"})
        environment.remove(name);
    environment.insert("DISPLAY", display);
    environment.insert("PELLORA_SERVICE_URL", service.toString());

    m_process.setProcessEnvironment(environment);
    m_process.setStandardErrorFile(QProcess::nullDevice());
    m_process.start(QCoreApplication::applicationDirPath() + "/../pellora", arguments);
}

RunningProgram::~RunningProgram()
{
    // Asks the program to quit and waits, by default for up to 30 seconds, so that its screen and
    // folders are free for the next launch.
    m_process.terminate();
    m_process.waitForFinished();
}

double RunningProgram::megabytes() const
{
    // The proportional size divides a shared page among the processes that map it, so the sum does
    // not count shared libraries twice. 153,600 kB gives 150 MB.
    qint64 kilobytes = 0;
    for (const qint64 process : familyOf(m_process.processId()))
        kilobytes += processFigure(process, "smaps_rollup", "Pss:");
    return double(kilobytes) / 1024;
}

double RunningProgram::cpuSeconds() const
{
    double seconds = 0;
    for (const qint64 process : familyOf(m_process.processId())) {
        clockid_t clock;
        timespec time;
        // The clock of a process covers all its threads. One that has ended since the listing
        // makes a call fail and adds nothing.
        if (clock_getcpuclockid(pid_t(process), &clock) == 0 && clock_gettime(clock, &time) == 0)
            seconds += double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    }
    return seconds;
}

QStringList RunningProgram::processes() const
{
    QStringList names;
    for (const qint64 process : familyOf(m_process.processId())) {
        QFile name(QString("/proc/%1/comm").arg(process));
        if (name.open(QFile::ReadOnly)) // or else it has just ended
            names << QString::fromUtf8(name.readAll()).trimmed();
    }
    return names;
}
