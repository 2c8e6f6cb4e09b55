#pragma once

#include "platform/EventStream.h"

#include <QString>

#include <any>

/// The name of a notification, with the type of the object that it carries.
template <class T = Nothing>
struct NotificationName
{
    QLatin1String text;
};

/// Broadcasts between parts of the program that don't know each other. Delivery is synchronous, on
/// the main thread.
class NotificationCenter
{
public:
    static NotificationCenter& shared();

    template <class T>
    void post(NotificationName<T> name, const std::type_identity_t<T>& object = {})
    {
        m_posts.send({name.text, object});
    }

    template <class T>
    Stream<T> publisher(NotificationName<T> name) const
    {
        return m_posts.filter([name](const Post& post) { return post.name == name.text; })
            .map([](const Post& post) { return std::any_cast<T>(post.object); });
    }

private:
    struct Post
    {
        QLatin1String name;
        std::any object;
    };

    EventStream<Post> m_posts;
};
