/*
 * Passes on the login manager's notice that the computer is going to sleep. The same D-Bus signal
 * comes again with false after waking, which is ignored.
 */
#include "platform/SleepMonitor.h"

#include <QDBusConnection>

SleepMonitor::SleepMonitor(QObject* parent) : QObject(parent)
{
    QDBusConnection::systemBus().connect("org.freedesktop.login1", "/org/freedesktop/login1",
                                         "org.freedesktop.login1.Manager", "PrepareForSleep", this,
                                         SLOT(prepareForSleep(bool)));
}

void SleepMonitor::prepareForSleep(bool isStarting)
{
    if (isStarting)
        emit aboutToSleep();
}
