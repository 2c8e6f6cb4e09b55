#pragma once

#include "platform/Stream.h"

/// Events that reach whoever is subscribed at the time, synchronously and in order of subscription.
/// A member of the object that sends them. A handler may subscribe, cancel, send again or destroy
/// the sender. A const reference can only subscribe.
template <class T = Nothing>
class EventStream : public Stream<T>
{
    Q_DISABLE_COPY_MOVE(EventStream)
    using Handler = typename Stream<T>::Handler;
    using Handlers = std::vector<std::shared_ptr<Handler>>;

public:
    EventStream() : EventStream(std::make_shared<Handlers>()) {}

    void send(const T& value = {})
    {
        sendWhile(value, [] { return true; });
    }

    /// Stops short once `stillCurrent` says that a handler has made the value obsolete.
    template <class F>
    void sendWhile(const T& value, F stillCurrent)
    {
        for (const auto& handler : Handlers(*m_handlers)) {
            if (stillCurrent())
                (*handler)(value);
        }
    }

private:
    explicit EventStream(std::shared_ptr<Handlers> handlers)
        : Stream<T>([weak = std::weak_ptr(handlers)](const Subscription& subscription, Handler handler) {
              add(weak, subscription, std::move(handler));
          }),
          m_handlers(std::move(handlers))
    {}

    static void add(const std::weak_ptr<Handlers>& list, const Subscription& subscription, Handler handler)
    {
        const auto entry = std::make_shared<Handler>(std::move(handler));
        if (const auto handlers = list.lock())
            handlers->push_back(entry);
        subscription.onCancel([list, weakEntry = std::weak_ptr(entry)] {
            if (const auto handlers = list.lock())
                std::erase(*handlers, weakEntry.lock());
        });
    }

    std::shared_ptr<Handlers> m_handlers;
};
