/*
 * Runs delayed actions on single-shot Qt timers, or on whichever scheduler has been installed
 * instead. `callAfter` looks up the current one at each call, so installing another affects only
 * later waits. `callSoon` bypasses it and goes straight to the owner's event loop.
 */
#include "platform/Scheduler.h"

#include <QTimer>

namespace {

class SystemScheduler : public Scheduler
{
public:
    std::chrono::milliseconds now() const override
    {
        return duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
    }

    void schedule(std::chrono::milliseconds wait, const QObject* owner, std::function<void()> action) override
    {
        // As the owner's child, the timer goes with it, however long the wait.
        auto* timer = new QTimer(const_cast<QObject*>(owner));
        timer->setSingleShot(true);
        timer->setTimerType(Qt::PreciseTimer);
        QObject::connect(timer, &QTimer::timeout, timer, [timer, action = std::move(action)] {
            timer->setParent(nullptr); // the action may destroy the owner
            // Deleted later and not at once, since this runs inside the timer's own signal, and
            // the action that is about to be called is stored in that connection.
            timer->deleteLater();
            action();
        });
        timer->start(wait);
    }
};

Scheduler* installedScheduler = nullptr;

} // namespace

Scheduler& Scheduler::current()
{
    static SystemScheduler system;
    // The installed scheduler is only pointed to, so it must outlive its use or be replaced by
    // null first.
    return installedScheduler ? *installedScheduler : system;
}

void Scheduler::install(Scheduler* scheduler)
{
    installedScheduler = scheduler;
}

void callAfter(std::chrono::milliseconds wait, const QObject* owner, std::function<void()> action)
{
    Scheduler::current().schedule(wait, owner, std::move(action));
}

void callSoon(const QObject* owner, std::function<void()> action)
{
    QMetaObject::invokeMethod(const_cast<QObject*>(owner), std::move(action), Qt::QueuedConnection);
}
