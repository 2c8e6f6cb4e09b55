#pragma once

#include "app/Application.h"
#include "app/windows/TabWindow.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"

/// The whole program in this process, on a new machine, over the real service. Time stands still unless a
/// call says otherwise. Make it the first member of a fixture, and work it with ui/support/Driving.h.
///
///     TestApplication app;
///     app.engine.addDownloadedTitle("tides");
///     app.launch();
///     app.open("pellora://books/tides");
///     app.restart();
class TestApplication
{
    Q_DISABLE_COPY_MOVE(TestApplication)

    /// Empties the program's folders and that of its desktop entry, which the tests of one process share.
    struct NewMachine
    {
        NewMachine();
    } m_machine;

public:
    /// Not launched yet. The default-viewer question counts as answered.
    explicit TestApplication(TestEngine::Options options = {});
    ~TestApplication();

    ManualScheduler scheduler;

    /// Arranges titles, accounts and the service, whether or not the program runs.
    TestEngine engine;

    /// Up to the launch screen, with `arguments` as the command line.
    void start(const QStringList& arguments = {});

    /// The same, and on to the sign-in screen or the library.
    void launch(const QStringList& arguments = {});

    /// Quits as a user does, confirming if asked.
    void quit();
    void restart();

    /// Ends the run without a word to the program.
    void kill();

    bool isRunning() const { return m_application && !m_hasTerminated; }

    /// A second launch with a file or a link.
    void open(const QString& argument);

    /// Performs a menu command on the main window's current tab; false if it is not enabled.
    bool perform(Command command);
    CommandState stateOf(Command command);

    /// Waits for real work, while the program's own waits go by.
    [[nodiscard]] bool eventually(const std::function<bool()>& condition);

    /// The same, until something of that spoken name shows in any window.
    [[nodiscard]] bool shows(const QString& name);

    Application& application() { return *m_application; }
    QWidget* mainWindow() const { return m_application->windowController().libraryWindow(); }

    /// All that the runs so far have logged.
    static QString log();

private:
    QWidget* currentTab() const;

    std::unique_ptr<Application> m_application;
    bool m_hasTerminated = false;
};
