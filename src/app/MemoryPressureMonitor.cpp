#include "app/MemoryPressureMonitor.h"

#include "clients/SessionClient.h"
#include "core/AnalyticsLogger.h"
#include "core/Log.h"

#include <QFile>
#include <QRegularExpression>

namespace {

/// The share of the last ten seconds, in percent, from which waiting for memory counts as pressure.
constexpr double stallThreshold = 10;

/// `tasks` is "some" or "full": whether one task or all of them were waiting.
bool isStalled(const QString& report, const QString& tasks)
{
    return QRegularExpression(tasks + " avg10=([\\d.]+)").match(report).captured(1).toDouble()
           >= stallThreshold;
}

} // namespace

MemoryPressureMonitor::MemoryPressureMonitor(const QString& pressureFile) : m_pressureFile(pressureFile)
{
    if (QFile::exists(m_pressureFile))
        m_checks.repeat(interval, [this] { check(); });
}

MemoryPressureMonitor::Level MemoryPressureMonitor::readLevel() const
{
    QFile file(m_pressureFile);
    const QString report = file.open(QFile::ReadOnly) ? QString::fromLatin1(file.readAll()) : QString();
    if (isStalled(report, "full"))
        return Level::Critical;
    return isStalled(report, "some") ? Level::Warning : Level::Normal;
}

void MemoryPressureMonitor::check()
{
    static constexpr std::pair<const char*, AnalyticsEvent> reports[] = {
        {"normal", AnalyticsEvent::app_memory_pressure_normal},
        {"warning", AnalyticsEvent::app_memory_pressure_warning},
        {"critical", AnalyticsEvent::app_memory_pressure_critical},
    };
    const Level level = readLevel();
    if (level == std::exchange(m_level, level))
        return;

    const auto [name, event] = reports[int(level)];
    qCInfo(Log::general) << "memory pressure -" << name;
    logEvent(event);
    if (level != Level::Normal)
        dependency<SessionClient>().applicationMemoryPressure();
}
