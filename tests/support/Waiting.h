#pragma once

#include "platform/Job.h"

#include <source_location>
#include <stdexcept>

/// Names the line that waited, which GoogleTest does not know of an exception.
class WaitedInVain : public std::runtime_error
{
public:
    WaitedInVain(const QString& what, const std::source_location& where);
};

/// Handles the events that are pending, deferred deletions included.
void drainEvents();

/// Runs the event loop until `condition` holds. The limit only ends a test that has already failed.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds limit = 60s);

/// Runs the event loop until the work ends, and gives its result or throws its exception.
template <class T>
T await(Task<T> task, const std::source_location& where = std::source_location::current())
{
    const auto outcome = std::make_shared<detail::Outcome<T>>();
    detail::relay(std::move(task), outcome);
    if (!waitUntil([&] { return outcome->isSettled(); }))
        throw WaitedInVain("work to end", where);
    return outcome->result();
}

template <class T>
T await(const Job<T>& job, const std::source_location& where = std::source_location::current())
{
    return await(job.toTask(), where);
}
