#pragma once

#include "platform/JobFrame.h"
#include "platform/Stream.h"
#include "platform/Task.h"

template <class T>
class Deferred;

/// A coroutine that belongs to a QObject: a member function of it, or a function whose first
/// parameter points to it. It starts at once and may await any `Task` or `Job`. When the owner is
/// destroyed or the job is cancelled, it is unwound where it waits and never resumes; a job that was
/// awaiting it ends the same way. Whoever awaits it goes on once its locals are gone. Dropping the
/// handle changes nothing, and an exception that nobody awaits is logged.
///
/// Parameters are taken by value, and destructors of locals must not touch the owner.
template <class T = void>
class Job
{
    using Outcome = detail::Outcome<T>;

public:
    struct promise_type : detail::Returns<T>, detail::JobFrame
    {
        template <class... Arguments>
        promise_type(const QObject& owner, const Arguments&...) : promise_type(&owner)
        {}

        template <class... Arguments>
        promise_type(const QObject* owner, const Arguments&...)
            : JobFrame(owner, std::coroutine_handle<promise_type>::from_promise(*this), this->outcome)
        {}

        Job get_return_object() { return Job(this->outcome); }

        template <class U>
        auto await_transform(Job<U> job)
        {
            return detail::JobAwaiter<U>{*this, std::move(job.m_outcome)};
        }

        template <class U>
        auto await_transform(Task<U>&& task)
        {
            auto outcome = std::make_shared<detail::Outcome<U>>();
            detail::relay(std::move(task), outcome);
            return detail::JobAwaiter<U>{*this, std::move(outcome)};
        }
    };

    /// A job that never started.
    Job() = default;
    Job(const Job&) = default;

    bool isRunning() const { return m_outcome && !m_outcome->isSettled(); }

    void cancel() const
    {
        if (m_outcome)
            m_outcome->cancel();
    }

    /// For callers that have no owner. The task throws `Cancelled` if the job does not reach its end.
    Task<T> toTask() const { return detail::awaitOutcome(m_outcome); }

protected:
    Job& operator=(const Job&) = default;

private:
    template <class>
    friend class Job;
    friend class Deferred<T>;

    explicit Job(std::shared_ptr<Outcome> outcome) : m_outcome(std::move(outcome)) {}

    std::shared_ptr<Outcome> m_outcome;
};

/// The member in which an owner keeps its latest job of a kind. One that takes another's place cancels it.
template <class T = void>
class LatestJob : public Job<T>
{
    Q_DISABLE_COPY_MOVE(LatestJob)

public:
    LatestJob() = default;

    LatestJob& operator=(const Job<T>& next)
    {
        const Job<T> before = *this;
        Job<T>::operator=(next);
        before.cancel();
        return *this;
    }
};

/// Turns a callback into something to await. Copies share one result and the first answer counts;
/// if the last copy goes unanswered, the job ends as cancelled.
template <class T = void>
class Deferred
{
public:
    Job<T> job() const { return Job<T>(m_source->outcome); }

    void resolve(detail::Stored<T> value = {}) const { outcome()->succeed(std::move(value)); }
    void reject(std::exception_ptr error) const { outcome()->fail(std::move(error)); }

private:
    struct Source
    {
        ~Source() { outcome->settle(); }
        std::shared_ptr<detail::Outcome<T>> outcome = std::make_shared<detail::Outcome<T>>();
    };

    auto outcome() const { return m_source->outcome; }

    std::shared_ptr<Source> m_source = std::make_shared<Source>();
};

/// Ends after `wait` on the scheduler.
Job<> delay(std::chrono::milliseconds wait);

/// Ends on a later turn of the event loop.
Job<> nextTurn();

/// Ends with the next value of `stream`, which for a `Published` is the current one.
template <class T>
Job<T> firstValue(const QObject* owner, const Stream<T>& stream)
{
    Deferred<T> result;
    Subscription inner;
    stream.attach(inner, [result, inner](const T& value) {
        inner.cancel();
        result.resolve(value);
    });
    const auto tie = QObject::connect(owner, &QObject::destroyed, [inner] { inner.cancel(); });
    inner.onCancel([tie] { QObject::disconnect(tie); });
    return result.job();
}
