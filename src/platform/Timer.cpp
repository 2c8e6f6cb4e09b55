#include "platform/Timer.h"

void Timer::start(std::chrono::milliseconds wait, std::function<void()> action)
{
    m_pending = std::make_unique<QObject>();
    callAfter(wait, m_pending.get(), [this, action = std::move(action)] {
        stop();
        action();
    });
}

void Timer::repeat(std::chrono::milliseconds interval, std::function<void()> action)
{
    // Rearmed first, so that the action is free to stop or destroy the timer.
    start(interval, [this, interval, action = std::move(action)] {
        repeat(interval, action);
        action();
    });
}
