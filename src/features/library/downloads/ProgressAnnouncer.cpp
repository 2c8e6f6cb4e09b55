/*
 * Announces a text unless another was announced within the last five seconds.
 */
#include "features/library/downloads/ProgressAnnouncer.h"

#include "platform/Announcements.h"
#include "platform/Scheduler.h"

namespace {

constexpr auto quietInterval = 5s;

}

void ProgressAnnouncer::announce(const QString& text)
{
    const auto now = Scheduler::current().now();
    // Dropped texts do not extend the wait.
    if (m_lastAnnounceTime && now - *m_lastAnnounceTime < quietInterval)
        return;
    m_lastAnnounceTime = now;
    announceForAccessibility(text);
}
