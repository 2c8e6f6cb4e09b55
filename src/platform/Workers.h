#pragma once

class QThreadPool;

/// The threads for work off the main thread. The application waits for them as it ends.
///
/// Qt's global pool is left to Qt, which scales and paints large pictures there and waits for the
/// result: work of ours in it would stall the drawing, and for good if it needs a lock that the painter has.
QThreadPool& workers();

/// One thread apart for long work that nobody waits for, so that any amount of it leaves the `workers` free.
///
/// It cannot be queued there with a lower priority instead: when `OutsideWait` gives a thread's place away,
/// Qt 6.4 corrupts such a queue.
QThreadPool& spareWorker();

/// For the covers that a scrolling list wants all at once. Half of the processors are left to the interface,
/// which has to be done with the next frame in the meantime.
QThreadPool& coverWorkers();
