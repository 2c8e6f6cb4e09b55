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

QThreadPool& spareWorker()
{
    static QThreadPool* const pool = [] {
        qAddPostRoutine([] { spareWorker().waitForDone(); });
        auto* made = new QThreadPool;
        made->setMaxThreadCount(1);
        return made;
    }();
    return *pool;
}
