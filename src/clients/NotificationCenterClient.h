/*
 * Posts and follows in two steps: an operation gives the centre, then the template calls it with
 * the notification's own type.
 */
#pragma once

#include "clients/Operation.h"
#include "platform/NotificationCenter.h"

/// Posts and follows the application's notifications.
struct NotificationCenterClient
{
    static constexpr auto clientName = "NotificationCenterClient";

    // `std::type_identity_t` leaves `T` to the name alone, so `object` converts to the type that
    // the name carries.
    template <class T>
    void post(NotificationName<T> name, const std::type_identity_t<T>& object = {}) const
    {
        if (NotificationCenter* center = centerToPostOn())
            center->post(name, object);
    }

    template <class T>
    Stream<T> publisher(NotificationName<T> name) const
    {
        const NotificationCenter* center = centerToFollow();
        // Without a centre, as in tests, the follower gets a default-constructed stream.
        return center ? center->publisher(name) : Stream<T>();
    }

    // Templates cannot be replaced, so the centre behind each is.
    Operation<NotificationCenter*()> centerToPostOn{clientName, "post"};
    // Named after the method, so that a report shows what the caller used.
    Operation<NotificationCenter*()> centerToFollow{clientName, "publisher"};

    static NotificationCenterClient liveValue();
    static NotificationCenterClient previewValue() { return liveValue(); }
    static NotificationCenterClient testValue() { return {}; }
};
