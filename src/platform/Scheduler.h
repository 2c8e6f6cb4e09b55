#pragma once

#include <QObject>

#include <chrono>
#include <functional>

using namespace std::chrono_literals;

/// The one source of deliberate waits on the main thread. The program runs on the system's timers;
/// a test installs a scheduler that it advances by hand. Use it through `Timer`, `callAfter` and
/// `delay`.
class Scheduler
{
public:
    virtual ~Scheduler() = default;

    static Scheduler& current();

    /// A null scheduler restores the system's timers.
    static void install(Scheduler* scheduler);

    /// The time since some fixed moment, for measuring intervals.
    virtual std::chrono::milliseconds now() const = 0;

    /// Runs `action` once after `wait`, unless `owner` is destroyed first.
    virtual void schedule(std::chrono::milliseconds wait, const QObject* owner,
                          std::function<void()> action) = 0;
};

/// Runs `action` once after `wait`, unless `owner` is destroyed first.
void callAfter(std::chrono::milliseconds wait, const QObject* owner, std::function<void()> action);

/// Runs `action` on a later turn of `owner`'s event loop, unless `owner` is destroyed first.
void callSoon(const QObject* owner, std::function<void()> action);
