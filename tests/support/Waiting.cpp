/*
 * Turns the event loop by hand for tests that have no running exec().
 */
#include "support/Waiting.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QTimer>

WaitedInVain::WaitedInVain(const QString& what, const std::source_location& where)
    : std::runtime_error(QString("%1:%2 waited in vain for %3")
                             .arg(QFileInfo(where.file_name()).fileName())
                             .arg(where.line())
                             .arg(what)
                             .toStdString())
{}

void drainEvents()
{
    // One event often posts the next.
    constexpr int rounds = 3;
    for (int round = 0; round < rounds; ++round) {
        QCoreApplication::processEvents();
        // processEvents leaves deferred deletions alone when no outer loop is running, so they are
        // sent explicitly.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds limit)
{
    // Wakes the loop for conditions that change without an event.
    QTimer heartbeat;
    // Without this timer, WaitForMoreEvents could sleep past the deadline when nothing else
    // happens.
    heartbeat.start(5ms);

    const QDeadlineTimer deadline(limit);
    // The condition is tested before the deadline, so work that is done counts even when the time
    // is up.
    while (!condition()) {
        if (deadline.hasExpired())
            return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return true;
}
