#pragma once

#include "platform/EventStream.h"

/// A value that others follow. A member of the model that it describes.
///
/// A new subscriber gets the current value at once, and then each one that is assigned, also an equal
/// one, synchronously and after it has been stored. If a handler assigns again, the later value wins.
template <class T>
class Published : public Stream<T>
{
    Q_DISABLE_COPY_MOVE(Published)

public:
    Published() : Published(T{}) {}
    Published(T initial) : Published(std::make_shared<State>(std::move(initial))) {}

    const T& value() const { return m_state->value; }

    void set(T value)
    {
        const auto state = m_state; // a handler may destroy the model
        const auto assignment = ++state->assignments;
        const auto isLatest = [&] { return state->assignments == assignment; };

        state->willChange.sendWhile(value, isLatest);
        if (!isLatest())
            return;
        state->value = value;
        state->didChange.sendWhile(value, isLatest);
    }

    /// Sends each new value while `value()` is still the old one, for whoever has to finish something first.
    Stream<T> aboutToChange() const { return m_state->willChange; }

private:
    struct State
    {
        explicit State(T initial) : value(std::move(initial)) {}

        T value;
        quint64 assignments = 0;
        EventStream<T> willChange;
        EventStream<T> didChange;
    };

    explicit Published(std::shared_ptr<State> shared)
        : Stream<T>([weak = std::weak_ptr(shared)](const Subscription& subscription,
                                                   typename Stream<T>::Handler next) {
              if (const auto state = weak.lock())
                  follow(*state, subscription, std::move(next));
          }),
          m_state(std::move(shared))
    {}

    static void follow(const State& state, const Subscription& subscription, Stream<T>::Handler next)
    {
        // One handler for both, since operators keep their state in it.
        const auto handler = std::make_shared<typename Stream<T>::Handler>(std::move(next));
        state.didChange.attach(subscription, [handler](const T& value) { (*handler)(value); });
        (*handler)(T(state.value));
    }

    std::shared_ptr<State> m_state;
};
