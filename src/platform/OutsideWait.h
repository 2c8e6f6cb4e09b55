#pragma once

#include <QtGlobal>

/// Kept by code that waits for another process. On one of the `workers`, it lets other work have the
/// thread's place meanwhile, so that no number of slow answers can hold up everything else.
class OutsideWait
{
public:
    OutsideWait();
    ~OutsideWait();
    Q_DISABLE_COPY_MOVE(OutsideWait)

private:
    const bool m_isOnWorker;
};
