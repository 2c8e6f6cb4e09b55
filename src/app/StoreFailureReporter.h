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

    /// Once more if another sheet takes its place, as the one that says that the student was signed out.
    Job<> present(QString heading, QString message);

    QSet<QString> m_recentMessages;
};
