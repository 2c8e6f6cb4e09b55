/*
 * Makes each pool on first use and never deletes it; a routine that runs as the `QCoreApplication`
 * is destroyed waits for its work.
 */
#include "platform/Workers.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace {

/// Outlives the application, which waits for it with `wait`.
QThreadPool* makePool(int threads, void (*wait)())
{
    qAddPostRoutine(wait);
    auto* pool = new QThreadPool;
    pool->setMaxThreadCount(threads);
    return pool;
}

} // namespace

QThreadPool& workers()
{
    static QThreadPool* const pool = makePool(QThread::idealThreadCount(), [] { workers().waitForDone(); });
    return *pool;
}

QThreadPool& spareWorker()
{
    static QThreadPool* const pool = makePool(1, [] { spareWorker().waitForDone(); });
    return *pool;
}

QThreadPool& coverWorkers()
{
    // With 8 processors this makes 4 threads, and with 1 it still makes 1.
    static QThreadPool* const pool =
        makePool(std::max(1, QThread::idealThreadCount() / 2), [] { coverWorkers().waitForDone(); });
    return *pool;
}
