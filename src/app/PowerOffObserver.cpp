/*
 * Gathers the session manager's requests, logind's message on the system bus and the signals that
 * end a process, and passes them on as Qt signals. A process signal takes a detour: its handler
 * adds to an eventfd, whose notifier then wakes the event loop, where Qt code may run. The
 * descriptor must exist before the handlers are installed, or the first signal would have to
 * create it.
 */
#include "app/PowerOffObserver.h"

#include <QDBusConnection>
#include <QGuiApplication>
#include <QSessionManager>

#include <csignal>
#include <sys/eventfd.h>

namespace {

constexpr int endingSignals[] = {SIGTERM, SIGINT, SIGHUP};

/// Carries a signal from its handler, where next to nothing is allowed, to the event loop.
int signalEvents()
{
    static const int descriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    return descriptor;
}

void noteSignal(int)
{
    // The write may change `errno`, which the interrupted code may be about to read.
    const int interruptedError = errno;
    eventfd_write(signalEvents(), 1);
    errno = interruptedError;
}

void handleEndingSignals(void (*handler)(int))
{
    for (const int number : endingSignals) {
        struct sigaction action = {};
        // A signal that the launcher chose to ignore, as nohup does, stays ignored.
        if (sigaction(number, nullptr, &action) == 0 && action.sa_handler == SIG_IGN)
            continue;
        action.sa_handler = handler;
        action.sa_flags = SA_RESTART | SA_RESETHAND; // the same signal again ends a program that hangs
        sigaction(number, &action, nullptr);
    }
}

} // namespace

PowerOffObserver::PowerOffObserver()
{
    m_signalNotifier.setSocket(signalEvents());
    m_signalNotifier.setEnabled(true);
    connect(&m_signalNotifier, &QSocketNotifier::activated, this, &PowerOffObserver::handleSignal);
    handleEndingSignals(noteSignal);

    connect(qApp, &QGuiApplication::commitDataRequest, this, &PowerOffObserver::willLogOut);
    connect(qApp, &QGuiApplication::saveStateRequest, this,
            [](QSessionManager& manager) { manager.setRestartHint(QSessionManager::RestartNever); });

    QDBusConnection::systemBus().connect("org.freedesktop.login1", "/org/freedesktop/login1",
                                         "org.freedesktop.login1.Manager", "PrepareForShutdown", this,
                                         SLOT(prepareForShutdown(bool)));
}

PowerOffObserver::~PowerOffObserver()
{
    handleEndingSignals(SIG_DFL);
}

void PowerOffObserver::prepareForShutdown(bool isStarting)
{
    if (isStarting)
        emit willPowerOff();
}

void PowerOffObserver::handleSignal()
{
    // Reading sets the counter back to zero; otherwise the descriptor would stay readable and the
    // notifier would keep firing. Two signals that arrive before this runs are handled as one.
    eventfd_t count = 0;
    eventfd_read(signalEvents(), &count);
    emit willPowerOff();
    emit mustQuit();
}
