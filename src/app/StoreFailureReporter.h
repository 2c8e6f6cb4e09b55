#pragma once

#include "platform/Job.h"

#include <QSet>

class PraxionError;

/// Tells the student, signed in or not, of what the store could not read or write. Owned by the app
/// coordinator.
class StoreFailureReporter : public QObject
{
    Q_OBJECT

public:
    /// Begins with a failure to open the store, if there was one.
    void start();

private:
    Job<> report(PraxionError error);

    QSet<QString> m_recentMessages;
};
