#pragma once

#include "platform/Published.h"

/// Whether the publisher's service can be reached. With the embedded service, a machine without a
/// network is online. One for the process; the session keeps it up to date.
class NetworkMonitor
{
public:
    static NetworkMonitor& shared();

    bool isOnline() const { return m_isOnline.value(); }

    /// Whether the service lies across a metered connection.
    bool isExpensive() const { return m_isExpensive.value(); }

    /// The current state, then each change.
    Stream<bool> onlineStatus() const { return m_isOnline; }
    Stream<bool> expensiveStatus() const { return m_isExpensive; }

    void setOnline(bool online);
    void setExpensive(bool expensive) { m_isExpensive.set(expensive); }

private:
    Published<bool> m_isOnline{true};
    Published<bool> m_isExpensive{false};
};
