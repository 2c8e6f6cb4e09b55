#include "platform/Workers.h"

#include <QCoreApplication>
#include <QThreadPool>

QThreadPool& workers()
{
    static QThreadPool* const pool = [] {
        qAddPostRoutine([] { workers().waitForDone(); });
        return new QThreadPool;
    }();
    return *pool;
}
