#pragma once

#include "platform/Job.h"

#include <stdexcept>

/// Handles the events that are pending, deferred deletions included.
void drainEvents();

/// Runs the event loop until `condition` holds. The limit only ends a test that has already failed.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds limit = 60s);

/// Runs the event loop until the work ends, and gives its result or throws its exception.
template <class T>
T await(Task<T> task)
{
    const auto outcome = std::make_shared<detail::Outcome<T>>();
    detail::relay(std::move(task), outcome);
    if (!waitUntil([&] { return outcome->isSettled(); }))
        throw std::runtime_error("The awaited work did not end");
    return outcome->result();
}

template <class T>
T await(const Job<T>& job)
{
    return await(job.toTask());
}
