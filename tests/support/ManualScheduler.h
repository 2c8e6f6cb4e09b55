#pragma once

#include "platform/Scheduler.h"

#include <QPointer>

#include <map>

/// Takes over every deliberate wait for as long as it lives: time passes only in `advance`.
class ManualScheduler : public Scheduler
{
public:
    ManualScheduler() { install(this); }
    ~ManualScheduler() override { install(nullptr); }

    /// Runs what falls due within `span`, in order, with the events that it posts.
    void advance(std::chrono::milliseconds span);

    /// Waits for real work while the program's own waits go by: the first five seconds of them quickly, the
    /// rest no faster than real time, so that slow work neither strands a later wait nor trips a time-out.
    [[nodiscard]] bool advanceUntil(const std::function<bool()>& condition);

    std::chrono::milliseconds now() const override { return m_now; }
    void schedule(std::chrono::milliseconds wait, const QObject* owner,
                  std::function<void()> action) override;

private:
    struct Entry
    {
        QPointer<const QObject> owner;
        std::function<void()> action;
    };

    std::chrono::milliseconds m_now = 1h;
    std::multimap<std::chrono::milliseconds, Entry> m_entries;
};
