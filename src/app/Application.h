#pragma once

#include "app/AppCoordinator.h"
#include "app/AppDelegate.h"
#include "app/MainWindowFlow.h"
#include "app/MemoryPressureMonitor.h"
#include "app/WindowController.h"
#include "core/LogFiles.h"
#include "state/UserViewModel.h"

class MainViewController;

/// One run of the program. Making it starts the log and the engine and shows the launch screen; its
/// members are declared in the order in which they start. Owned by `main`, or by a test.
class Application : public QObject
{
    Q_OBJECT

public:
    /// What has to be settled before the `QApplication` is made.
    static void prepareProcess();

    /// Configures the engine from the brand file, unless that has been done.
    Application();
    ~Application() override;

    /// The files and links of the command line.
    void open(const QList<QUrl>& urls) { m_delegate.open(urls); }

    /// The same for a later launch, which also brings the main window forward.
    void reopen(const QList<QUrl>& urls);

    /// False if something that was typed can't be stored. The student is then asked what to do about it.
    bool quit() { return m_delegate.quitWithoutAsking(); }

    WindowController& windowController() { return m_windows; }
    UserViewModel& userViewModel() { return m_user; }

signals:
    /// Nothing of the user's would be lost now. What remains is to wait for the service and the workers.
    void savedForTermination();
    /// The run is over, and the application may be destroyed.
    void terminated();

private:
    LogFiles m_logFiles;
    std::shared_ptr<const AppConfiguration> m_appConfig;
    UserViewModel m_user;
    MainViewController* m_mainView;
    WindowController m_windows;
    MainWindowFlow m_flow;
    AppCoordinator m_coordinator;
    AppDelegate m_delegate;
    MemoryPressureMonitor m_memoryPressure;
};
