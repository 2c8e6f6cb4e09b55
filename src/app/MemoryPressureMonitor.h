#pragma once

#include "platform/Scheduler.h"
#include "platform/Timer.h"

#include <QString>

/// Watches how long the system's tasks wait for memory, and has the engine give some back when that gets
/// worse. Owned by the application.
class MemoryPressureMonitor
{
public:
    static constexpr auto interval = 10s;

    /// Does nothing on a kernel without the file.
    explicit MemoryPressureMonitor(const QString& pressureFile = "/proc/pressure/memory");

private:
    enum class Level { Normal, Warning, Critical };

    Level readLevel() const;
    void check();

    const QString m_pressureFile;
    Level m_level = Level::Normal;
    Timer m_checks;
};
