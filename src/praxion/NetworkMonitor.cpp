/*
 * Keeps the process's one monitor and publishes an online state only when it changes.
 */
#include "praxion/NetworkMonitor.h"

NetworkMonitor& NetworkMonitor::shared()
{
    static NetworkMonitor monitor;
    return monitor;
}

void NetworkMonitor::setOnline(bool online)
{
    if (online != isOnline())
        m_isOnline.set(online);
}
