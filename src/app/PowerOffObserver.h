#pragma once

#include <QSocketNotifier>

class QSessionManager;

/// Hears that the session or the machine is going down: from the session manager, from logind, or by a
/// signal to the process. Owned by the application delegate; there is one at a time.
class PowerOffObserver : public QObject
{
    Q_OBJECT

public:
    PowerOffObserver();
    ~PowerOffObserver() override;

signals:
    /// May be sent more than once.
    void willPowerOff();

    /// The same from a desktop that waits for its programs, and can be told to stay.
    void willLogOut(QSessionManager& session);

    /// Follows `willPowerOff` when the process has been told to end.
    void mustQuit();

private slots:
    void prepareForShutdown(bool isStarting);

private:
    void handleSignal();

    QSocketNotifier m_signalNotifier{QSocketNotifier::Read};
};
