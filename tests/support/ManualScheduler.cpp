/*
 * Keeps a clock that moves only on request and a map of actions sorted by due time. Before each
 * action the clock is set to its due time, so a wait that the action schedules counts from there
 * and may still run within the same span.
 */
#include "support/ManualScheduler.h"

#include "support/Waiting.h"

#include <QDeadlineTimer>

void ManualScheduler::advance(std::chrono::milliseconds span)
{
    const auto end = m_now + span;
    drainEvents();
    while (!m_entries.empty() && m_entries.begin()->first <= end) {
        // Taken out before it runs, because the action may schedule more entries.
        const auto due = m_entries.extract(m_entries.begin());
        m_now = due.key();
        // Empty once the owner has been destroyed; the action is then dropped.
        if (due.mapped().owner)
            due.mapped().action();
        drainEvents();
    }
    m_now = end;
}

bool ManualScheduler::advanceUntil(const std::function<bool()>& condition)
{
    constexpr auto step = 20ms;
    const auto hurryUntil = m_now + 5s;
    QDeadlineTimer nextStep;
    return waitUntil([&] {
        if (condition())
            return true;
        if (m_now < hurryUntil || nextStep.hasExpired()) {
            nextStep.setRemainingTime(step);
            advance(step);
        }
        return false;
    });
}

void ManualScheduler::schedule(std::chrono::milliseconds wait, const QObject* owner,
                               std::function<void()> action)
{
    m_entries.emplace(m_now + wait, Entry{owner, std::move(action)});
}
