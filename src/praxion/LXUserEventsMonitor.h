#pragma once

#include "platform/NotificationCenter.h"

/// The notifications about the account. Each is posted once the session's user has changed.
struct LXUserEventsMonitor
{
    static constexpr NotificationName<> UserDidSignInNotification{QLatin1String("UserDidSignInNotification")};

    /// Also posted when the service ends the sign-in.
    static constexpr NotificationName<> UserDidSignOutNotification{
        QLatin1String("UserDidSignOutNotification")};

    /// After that, if it was not the student who signed out.
    static constexpr NotificationName<> ServiceDidEndSignInNotification{
        QLatin1String("ServiceDidEndSignInNotification")};
};
