#pragma once

#include "platform/EventStream.h"

#include <QScopeGuard>

/// A value that others follow. A member of the model that it describes.
///
/// A new subscriber gets the current value at once. Every assignment, also of an equal value,
/// reaches the subscribers synchronously and *before* it is stored: a handler takes the new value
/// from its argument, while `value()` still gives the old one. A handler that reads the model back
/// subscribes to `stored()` instead. If a handler assigns again, the later value wins.
template <class T>
class Published : public Stream<T>
{
    Q_DISABLE_COPY_MOVE(Published)
    using Handler = typename Stream<T>::Handler;

public:
    Published() : Published(T{}) {}
    Published(T initial) : Published(std::make_shared<State>(std::move(initial))) {}

    const T& value() const { return m_state->value; }

    void set(T value)
    {
        const auto state = m_state; // a handler may destroy the model
        const auto assignment = ++state->assignments;
        const auto isLatest = [&] { return state->assignments == assignment; };

        state->incoming = &value;
        {
            const auto delivered = qScopeGuard([&] { state->incoming = nullptr; });
            state->willStore.sendWhile(value, isLatest);
        }
        if (!isLatest())
            return;
        state->value = value;
        state->didStore.sendWhile(value, isLatest);
    }

    template <class F>
    Subscription subscribe(const QObject* owner, F handler) const
    {
        static_assert(std::invocable<F&, const T&>,
                      "value() is still the old value here: take the argument, or subscribe to stored()");
        return Stream<T>::subscribe(owner, std::move(handler));
    }

    /// The current value, then each new one after it has been stored.
    Stream<T> stored() const
    {
        return Stream<T>([weak = std::weak_ptr(m_state)](const Subscription& subscription, Handler next) {
            if (const auto state = weak.lock())
                follow(state->didStore, state->value, subscription, std::move(next));
        });
    }

private:
    struct State
    {
        explicit State(T initial) : value(std::move(initial)) {}

        T value;
        const T* incoming = nullptr;
        quint64 assignments = 0;
        EventStream<T> willStore;
        EventStream<T> didStore;
    };

    explicit Published(std::shared_ptr<State> shared)
        : Stream<T>([weak = std::weak_ptr(shared)](const Subscription& subscription, Handler next) {
              if (const auto state = weak.lock()) {
                  const T& current = state->incoming ? *state->incoming : state->value;
                  follow(state->willStore, current, subscription, std::move(next));
              }
          }),
          m_state(std::move(shared))
    {}

    static void follow(const Stream<T>& changes, T current, const Subscription& subscription, Handler next)
    {
        // One handler for both, since operators keep their state in it.
        const auto shared = std::make_shared<Handler>(std::move(next));
        changes.attach(subscription, [shared](const T& value) { (*shared)(value); });
        (*shared)(current);
    }

    std::shared_ptr<State> m_state;
};
