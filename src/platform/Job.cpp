/*
 * The scheduled callback holds the Deferred of each job; if it is dropped uncalled, the job ends
 * as cancelled.
 */
#include "platform/Job.h"

#include <QCoreApplication>

Job<> delay(std::chrono::milliseconds wait)
{
    Deferred<> elapsed;
    callAfter(wait, QCoreApplication::instance(), [elapsed] { elapsed.resolve(); });
    return elapsed.job();
}

Job<> nextTurn()
{
    Deferred<> turned;
    callSoon(QCoreApplication::instance(), [turned] { turned.resolve(); });
    return turned.job();
}
