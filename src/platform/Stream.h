#pragma once

#include "platform/Subscription.h"
#include "platform/Timer.h"

#include <QObject>

#include <concepts>
#include <optional>
#include <variant>

/// The value of an event that carries none.
using Nothing = std::monostate;

/// The read-only side of an `EventStream` or a `Published` value, and the operators on it. Cheap to
/// copy, and harmless when it outlives its source. Values arrive synchronously, on the main thread.
template <class T = Nothing>
class Stream
{
public:
    using Handler = std::function<void(const T&)>;

    /// Feeds the handler until the subscription is cancelled.
    using Source = std::function<void(const Subscription&, Handler)>;

    /// A stream that never sends.
    Stream() : m_source([](const Subscription&, Handler) {}) {}
    explicit Stream(Source source) : m_source(std::move(source)) {}

    static Stream just(T value)
    {
        return Stream([value = std::move(value)](const Subscription&, Handler next) { next(value); });
    }

    /// Calls `handler`, with the value or with no argument, for as long as `owner` lives.
    template <class F>
    Subscription subscribe(const QObject* owner, F handler) const
    {
        Subscription subscription;
        const auto tie = QObject::connect(owner, &QObject::destroyed, [=] { subscription.cancel(); });
        subscription.onCancel([tie] { QObject::disconnect(tie); });
        attach(subscription, [subscription, handler = std::move(handler)](const T& value) mutable {
            if (!subscription.isActive())
                return;
            if constexpr (std::invocable<F&, const T&>)
                handler(value);
            else
                handler();
        });
        return subscription;
    }

    /// What operators are built from; everything else uses `subscribe`.
    void attach(const Subscription& subscription, Handler handler) const
    {
        const Source source = m_source; // a replayed value may destroy this stream
        source(subscription, std::move(handler));
    }

    template <class F, class U = std::decay_t<std::invoke_result_t<F, const T&>>>
    Stream<U> map(F transform) const
    {
        return through<U>([=](const T& value, const auto& next) { next(transform(value)); });
    }

    Stream filter(std::function<bool(const T&)> accepts) const
    {
        return through<T>([=](const T& value, const Handler& next) {
            if (accepts(value))
                next(value);
        });
    }

    Stream removeDuplicates() const
    {
        return through<T>([last = std::optional<T>()](const T& value, const Handler& next) mutable {
            if (last && *last == value)
                return;
            last.emplace(value);
            next(value);
        });
    }

    Stream dropFirst() const
    {
        return through<T>([seen = false](const T& value, const Handler& next) mutable {
            if (std::exchange(seen, true))
                next(value);
        });
    }

    Stream first() const
    {
        return through<T>([seen = false](const T& value, const Handler& next) mutable {
            if (!std::exchange(seen, true))
                next(value);
        });
    }

    /// Sends a value once no other has followed it for `quiet`.
    Stream debounce(std::chrono::milliseconds quiet) const
    {
        return timed([=](const T& value, const Handler& next, Pacing& pacing) {
            pacing.timer.start(quiet, [=] { next(value); });
        });
    }

    /// Sends the first value at once, then at most the latest one of each `interval`.
    Stream throttle(std::chrono::milliseconds interval) const
    {
        return timed([=](const T& value, const Handler& next, Pacing& pacing) {
            pacing.held.emplace(value);
            if (!pacing.timer.isActive())
                pacing.release(interval, next);
        });
    }

    /// Sends each value on a later turn of the event loop.
    Stream queued() const
    {
        return timed([](const T& value, const Handler& next, Pacing& pacing) {
            callSoon(&pacing.context, [=] { next(value); });
        });
    }

private:
    struct Pacing
    {
        void release(std::chrono::milliseconds interval, Handler next)
        {
            if (const auto value = std::exchange(held, std::nullopt)) {
                timer.start(interval, [=, this] { release(interval, next); });
                next(*value);
            }
        }

        QObject context;
        Timer timer;
        std::optional<T> held;
    };

    /// Each subscriber gets its own copy of `step`, and so of the state that it captures.
    template <class U, class Step>
    Stream<U> through(Step step) const
    {
        return Stream<U>([source = *this, step](const Subscription& subscription,
                                                typename Stream<U>::Handler next) {
            source.attach(subscription, [step = step, next](const T& value) mutable { step(value, next); });
        });
    }

    template <class Step>
    Stream timed(Step step) const
    {
        return Stream([source = *this, step](const Subscription& subscription, Handler next) {
            const auto pacing = std::make_shared<Pacing>();
            subscription.onCancel([pacing] { pacing->timer.stop(); });
            source.attach(subscription, [=](const T& value) { step(value, next, *pacing); });
        });
    }

    Source m_source;
};

/// The values of both streams, as they come.
template <class T>
Stream<T> merge(const Stream<T>& first, const Stream<T>& second)
{
    return Stream<T>([=](const Subscription& subscription, typename Stream<T>::Handler next) {
        first.attach(subscription, next);
        second.attach(subscription, next);
    });
}
