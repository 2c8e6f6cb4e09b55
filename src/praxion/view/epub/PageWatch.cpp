#include "praxion/view/epub/PageWatch.h"

#include <QFile>
#include <QPointer>
#include <QWebEnginePage>
#include <QWebEngineScript>

#include <csignal>
#include <malloc.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// A page can take about a hundred megabytes more in this time.
constexpr auto checkInterval = 200ms;

/// For a page out of sight that has loaded and is doing nothing.
constexpr auto restingInterval = 5s;

/// Less than this since it was last known to be well is no reason to disturb a page.
constexpr auto idleWork = 250ms;

struct Usage
{
    qint64 memoryBytes = 0;
    std::chrono::milliseconds work{};
};

Usage usageOf(qint64 process)
{
    // Counted from the one after the program's name, which may itself hold blanks.
    enum Field { UserTicks = 11, SystemTicks = 12, ResidentPages = 21 };
    QFile file(QString("/proc/%1/stat").arg(process));
    const QByteArray line = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    const QByteArrayList fields = line.mid(line.lastIndexOf(')') + 2).split(' ');
    const auto number = [&](Field field) { return fields.value(field).toLongLong(); };
    return {number(ResidentPages) * ::getpagesize(),
            1000ms * (number(UserTicks) + number(SystemTicks)) / ::sysconf(_SC_CLK_TCK)};
}

} // namespace

PageWatch::PageWatch(QWebEnginePage* page) : QObject(page), m_page(page)
{
    connect(&m_checks, &QTimer::timeout, this, [this] {
        check();
        setPace();
    });
    connect(page, &QWebEnginePage::visibleChanged, this, &PageWatch::setPace);
    setPace();
}

void PageWatch::setPace()
{
    const bool isResting =
        m_isLoading == false && !m_page->isVisible() && m_work - m_workWhenWell <= idleWork;
    const std::chrono::milliseconds interval = isResting ? restingInterval : checkInterval;
    if (!m_checks.isActive() || m_checks.intervalAsDuration() != interval)
        m_checks.start(interval);
}

void PageWatch::setLoading(bool isLoading)
{
    m_isLoading = isLoading;
    // A page that hangs gains nothing by being asked for another place.
    if (!m_awaitsAnswer)
        m_workWhenWell = m_work;
    setPace();
}

void PageWatch::check()
{
    const qint64 process = m_page->renderProcessPid();
    if (process <= 0)
        return;
    const Usage usage = usageOf(process);
    m_work = usage.work;
    if (const qint64 previous = std::exchange(m_process, process); previous != process) {
        if (previous != 0)
            ::malloc_trim(0); // our side of a huge page is free now, in many small pieces
        m_workWhenWell = m_work;
        m_awaitsAnswer = false;
    }

    if (usage.memoryBytes > limits.memoryBytes)
        kill(tr("It needs too much memory."));
    else if (m_work - m_workWhenWell > limits.work)
        kill(tr("It takes too long to show."));
    else if (m_work - m_workWhenWell > idleWork && !m_awaitsAnswer)
        askForSignOfLife();
}

void PageWatch::askForSignOfLife()
{
    m_awaitsAnswer = true;
    m_page->runJavaScript("0", QWebEngineScript::ApplicationWorld,
                          [self = QPointer(this), process = m_process](const QVariant&) {
                              if (!self || self->m_process != process)
                                  return;
                              self->m_awaitsAnswer = false;
                              if (!self->m_isLoading.value_or(false))
                                  self->m_workWhenWell = self->m_work;
                          });
}

void PageWatch::kill(const QString& reason)
{
    m_workWhenWell = m_work;
    emit overran(reason);
    ::kill(pid_t(m_process), SIGKILL);
}
