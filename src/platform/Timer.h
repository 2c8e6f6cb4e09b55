#pragma once

#include "platform/Scheduler.h"

#include <memory>

/// A wait that can be stopped, restarted or repeated. Keep it as a member: it stops when destroyed.
class Timer
{
public:
    /// Runs `action` once after `wait`, in place of whatever was pending.
    void start(std::chrono::milliseconds wait, std::function<void()> action);

    /// Runs `action` every `interval`, in place of whatever was pending.
    void repeat(std::chrono::milliseconds interval, std::function<void()> action);

    void stop() { m_pending.reset(); }
    bool isActive() const { return m_pending != nullptr; }

private:
    std::unique_ptr<QObject> m_pending;
};
