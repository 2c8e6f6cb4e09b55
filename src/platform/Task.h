#pragma once

#include "platform/Workers.h"

#include <QCoroFuture>
#include <QCoroTask>
#include <QtConcurrentRun>

#include <exception>

/// Work that starts at once, holds all that it needs by value and always runs to its end. A
/// coroutine that uses `this` of a QObject is a `Job` instead.
template <class T = void>
using Task = QCoro::Task<T>;

/// Runs `work` on a thread of `pool` and ends on the calling thread with its result or its exception.
template <class F, class T = std::invoke_result_t<F>>
Task<T> inBackground(F work, QThreadPool* pool = &workers())
{
    auto future = QtConcurrent::run(pool, std::move(work));
    try {
        auto finished = qCoro(future);
        if constexpr (std::is_void_v<T>)
            co_await finished.waitForFinished();
        else
            co_return co_await finished.waitForFinished();
    } catch (const QUnhandledException& wrapper) {
        std::rethrow_exception(wrapper.exception());
    }
}
