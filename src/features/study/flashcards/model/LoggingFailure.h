#pragma once

#include "core/Log.h"
#include "platform/Task.h"

/// Ends as `work` does, and first writes a failure to the log, after `message`.
template <class T>
Task<T> loggingFailure(const char* message, Task<T> work)
{
    try {
        co_return co_await std::move(work);
    } catch (const std::exception& error) {
        qCWarning(Log::error) << message << error.what();
        throw;
    }
}
