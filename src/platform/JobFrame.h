/*
 * Connects coroutines to outcomes that can outlive them. A coroutine first keeps its value or
 * error in the outcome, and the outcome is settled only after the frame is destroyed, which wakes
 * the waiters. JobAwaiter makes one job wait for an outcome, awaitOutcome does so for a Task, and
 * relay carries a Task's result into an outcome. One that is settled with nothing kept counts as
 * abandoned.
 */
#pragma once

// The coroutine machinery under Job.h.

#include "platform/Task.h"

#include <QObject>

#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <variant>

/// Thrown to a task that awaits work which was cancelled or lost its owner.
class Cancelled : public std::exception
{
public:
    const char* what() const noexcept override { return "Cancelled"; }
};

namespace detail {

// A void result can't be stored, so a monostate takes its place and both kinds share the same
// code.
template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

/// How a job ended, and who waits for that. Shared by the coroutine and its handles.
class OutcomeBase
{
public:
    ~OutcomeBase();

    bool isSettled() const { return m_isSettled; }
    bool isAbandoned() const { return m_isSettled && !m_hasResult; }

    void fail(std::exception_ptr error);
    // Wakes nobody: isSettled stays false until settle is called.
    void keep(std::exception_ptr error);
    void cancel();

    /// Tells the waiters of the result that was kept, or that there will be none.
    void settle();

    void whenSettled(std::function<void()> waiter) { m_waiters.push_back(std::move(waiter)); }
    void whenCancelled(std::function<void()> unwind) { m_unwind = std::move(unwind); }

protected:
    void throwIfFailed();

    // True for an error as well as a value, so a failed job isn't taken for an abandoned one.
    bool m_hasResult = false;

private:
    bool m_isSettled = false;
    std::exception_ptr m_error;
    bool m_errorSeen = false;
    std::vector<std::function<void()>> m_waiters;
    std::function<void()> m_unwind;
};

template <class T>
class Outcome : public OutcomeBase
{
public:
    void succeed(Stored<T> value)
    {
        if (isSettled())
            return;
        keep(std::move(value));
        settle();
    }

    using OutcomeBase::keep;
    void keep(Stored<T> value)
    {
        m_value.emplace(std::move(value));
        m_hasResult = true;
    }

    // A copyable value can be read by several waiters. One that can only be moved is gone after
    // the first read.
    T result()
    {
        throwIfFailed();
        if constexpr (std::is_copy_constructible_v<T>)
            return *m_value;
        else if constexpr (!std::is_void_v<T>)
            return std::move(*m_value);
    }

private:
    std::optional<Stored<T>> m_value;
};

/// The part of a job's promise that ties the coroutine's frame to its owner.
class JobFrame
{
    Q_DISABLE_COPY_MOVE(JobFrame)

public:
    JobFrame(const QObject* owner, std::coroutine_handle<> coroutine, std::shared_ptr<OutcomeBase> outcome);
    ~JobFrame();

    std::suspend_never initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept
    {
        struct Ending
        {
            bool await_ready() noexcept { return false; }
            // This destroys the frame in which the awaiter itself lies, so nothing may touch
            // either of them afterwards.
            void await_suspend(std::coroutine_handle<>) noexcept { frame.end(); }
            void await_resume() noexcept {}

            JobFrame& frame;
        };
        return Ending{*this};
    }
    // Settling is left to final_suspend, which comes next.
    void unhandled_exception() { m_outcome->keep(std::current_exception()); }

    bool mayProceed(const OutcomeBase& awaited) const;
    void waitFor(OutcomeBase& awaited);

private:
    void unwind();
    void end();

    std::coroutine_handle<> m_coroutine;
    std::shared_ptr<OutcomeBase> m_outcome;
    // Dies with the frame; waiters hold it weakly to learn whether the frame still exists.
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
    QMetaObject::Connection m_ownerTie;
    // Only while this is true may unwind destroy the frame from outside.
    bool m_waiting = false;
    // Never reset: a frame that is doomed while it runs ends at its next wait.
    bool m_doomed = false;
};

template <class T>
struct Returns
{
    void return_value(T value) { outcome->keep(std::move(value)); }
    std::shared_ptr<Outcome<T>> outcome = std::make_shared<Outcome<T>>();
};

template <>
struct Returns<void>
{
    void return_void() { outcome->keep(std::monostate()); }
    std::shared_ptr<Outcome<void>> outcome = std::make_shared<Outcome<void>>();
};

template <class T>
class JobAwaiter
{
public:
    JobAwaiter(JobFrame& frame, std::shared_ptr<Outcome<T>> awaited)
        : m_frame(frame), m_awaited(std::move(awaited))
    {}

    // With a result at hand the job goes on without suspending. An abandoned outcome gives false,
    // since the frame can only be destroyed once it is suspended.
    bool await_ready() const { return m_frame.mayProceed(*m_awaited); }
    void await_suspend(std::coroutine_handle<>) { m_frame.waitFor(*m_awaited); }
    T await_resume() { return m_awaited->result(); }

private:
    JobFrame& m_frame;
    std::shared_ptr<Outcome<T>> m_awaited;
};

// Unlike JobAwaiter, this resumes its task for an abandoned outcome too, and result then throws
// Cancelled there.
struct Settled
{
    bool await_ready() const { return outcome->isSettled(); }
    void await_suspend(std::coroutine_handle<> task)
    {
        outcome->whenSettled([task] { task.resume(); });
    }
    void await_resume() {}

    OutcomeBase* outcome;
};

template <class T>
Task<T> awaitOutcome(std::shared_ptr<Outcome<T>> outcome)
{
    // The bare pointer stays valid because the parameter, kept in this frame, shares ownership.
    Settled settled{outcome.get()};
    co_await settled;
    co_return outcome->result();
}

/// Awaits `task` in a frame of its own, which stays valid when the job that asked is unwound.
template <class T>
Task<> relay(Task<T> task, std::shared_ptr<Outcome<T>> outcome)
{
    std::optional<Stored<T>> value;
    std::exception_ptr error;
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            value.emplace();
        } else {
            value.emplace(std::move(co_await task));
        }
    } catch (...) {
        error = std::current_exception();
    }
    // Outside the try block, since succeed runs the waiters at once and what they throw is no
    // failure of the task. If the outcome was settled by a cancel meanwhile, the result is
    // dropped.
    if (value)
        outcome->succeed(std::move(*value));
    else
        outcome->fail(error);
}

} // namespace detail
