#pragma once

#include <QObject>

/// Tells when the computer is about to be suspended, if its login service says so. Owned by whoever listens.
class SleepMonitor : public QObject
{
    Q_OBJECT

public:
    explicit SleepMonitor(QObject* parent = nullptr);

signals:
    void aboutToSleep();

private slots:
    void prepareForSleep(bool isStarting);
};
