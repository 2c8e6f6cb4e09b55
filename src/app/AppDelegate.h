#pragma once

#include "app/PowerOffObserver.h"
#include "features/common/CommandTable.h"
#include "platform/Job.h"
#include "platform/Timer.h"

class MainWindowFlow;
class WindowController;

/// Answers what the desktop asks of the program as a whole: to open documents, to come to the front or go
/// behind, and to end. Every way of quitting leads here. Owned by the application.
class AppDelegate : public QObject
{
    Q_OBJECT

public:
    AppDelegate(MainWindowFlow& flow, WindowController& windows, const QString& brand);

    void applicationDidFinishLaunching();
    void open(const QList<QUrl>& urls);

    /// Asks first, unless the user has switched that off.
    void requestQuit();
    /// False if something that was typed can't be stored, which is asked about.
    bool quitWithoutAsking();

signals:
    void savedForTermination();
    void terminated();

protected:
    /// Takes the application's quit event, so that Qt doesn't close the windows by itself, and the
    /// keys of Quit where no menu bar hears them: in sheets, popups and small windows.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QString quitTitle() const { return tr("Quit %1").arg(m_brand); }
    void askToQuit(const std::function<void()>& ifDeclined = {});
    void handleWillPowerOff();
    void handleWillLogOut(QSessionManager& session);
    void handleSystemQuit();
    void closeDown();
    void applicationWillTerminate();
    Job<> endOnceShared();

    MainWindowFlow& m_flow;
    WindowController& m_windows;
    const QString m_brand;
    PowerOffObserver m_powerOffObserver;
    CommandTable m_commands;
    Timer m_secondActivation;

    /// Nothing says when a log-out is called off, so this spares only the system's request the question.
    bool m_isSystemPoweringOff = false;
    bool m_quitInProgress = false;
    bool m_hasTerminated = false;
};
