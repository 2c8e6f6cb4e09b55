/*
 * Gives up a worker's place in the pool on construction and takes it back on destruction,
 * remembering which applied so that the two stay paired.
 */
#include "platform/OutsideWait.h"

#include "platform/Workers.h"

#include <QThreadPool>

OutsideWait::OutsideWait() : m_isOnWorker(workers().contains(QThread::currentThread()))
{
    if (m_isOnWorker)
        workers().releaseThread();
}

OutsideWait::~OutsideWait()
{
    if (m_isOnWorker)
        workers().reserveThread();
}
