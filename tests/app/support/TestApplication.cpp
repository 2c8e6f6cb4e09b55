/*
 * Runs a complete Application inside the test process, on top of a test engine and a scheduler
 * that the tests move by hand. start builds the program and hands it its arguments, launch lets
 * one more second of its time pass, and quit and kill both end with the program destroyed and the
 * engine restarted. Commands go to the current tab of the main window, so they need a program that
 * has been started.
 */
#include "app/support/TestApplication.h"

#include "app/LaunchArguments.h"
#include "app/windows/TabWindow.h"
#include "core/JSONAppConfiguration.h"
#include "platform/AppFolders.h"
#include "platform/UserDefaults.h"
#include "support/Waiting.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QStandardPaths>

namespace {

TestEngine::Options withBrand(TestEngine::Options options)
{
    options.appConfig = std::make_shared<JSONAppConfiguration>();
    return options;
}

} // namespace

TestApplication::NewMachine::NewMachine()
{
    Application::prepareProcess();
    for (const QString& folder :
         {AppFolders::config(), AppFolders::data(), AppFolders::cache(), AppFolders::logs(),
          QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation)})
        QDir(folder).removeRecursively();
    // Set after the folders are emptied, so that emptying them cannot take the answer away.
    UserDefaults::set(DefaultViewerOffer::answeredKey, true);
}

TestApplication::TestApplication(TestEngine::Options options) : engine(withBrand(options)) {}

TestApplication::~TestApplication()
{
    // The program goes first, while the engine and the scheduler still exist.
    m_application.reset();
}

void TestApplication::start(const QStringList& arguments)
{
    // An earlier run must be gone before the engine restarts beneath it. The new run then gets a
    // configuration object of its own.
    m_application.reset();
    engine.restart([this] { engine.config().appConfig = std::make_shared<JSONAppConfiguration>(); });

    m_application = std::make_unique<Application>();
    m_hasTerminated = false;
    QObject::connect(m_application.get(), &Application::terminated, [this] { m_hasTerminated = true; });
    m_application->open(urlsOfArguments(arguments));
    showAndActivate(*mainWindow());
}

void TestApplication::launch(const QStringList& arguments)
{
    start(arguments);
    scheduler.advance(1s);
}

void TestApplication::quit()
{
    // The command may end the program at once, so the confirmation is clicked only while it still
    // runs.
    perform(Command::Quit);
    if (isRunning())
        click("Yes", QApplication::activeModalWidget());
    if (!waitUntil([this] { return !isRunning(); }))
        throw std::runtime_error("The program did not quit");
    // The terminated signal only sets a flag. The object itself is destroyed here.
    kill();
}

void TestApplication::restart()
{
    quit();
    launch();
}

void TestApplication::kill()
{
    m_application.reset();
    engine.restart();
}

void TestApplication::open(const QString& argument)
{
    m_application->reopen(urlsOfArguments({argument}));
}

bool TestApplication::perform(Command command)
{
    return CommandTable::perform(command, currentTab());
}

CommandState TestApplication::stateOf(Command command)
{
    return CommandTable::stateOf(command, currentTab());
}

bool TestApplication::eventually(const std::function<bool()>& condition)
{
    return scheduler.advanceUntil(condition);
}

bool TestApplication::shows(const QString& name)
{
    return eventually([&] { return isShowing(name); });
}

QString TestApplication::log()
{
    QString text;
    for (const QFileInfo& entry : QDir(AppFolders::logs()).entryInfoList(QDir::Files)) {
        // A file that cannot be opened adds nothing to the text.
        if (QFile file(entry.filePath()); file.open(QFile::ReadOnly))
            text += QString::fromUtf8(file.readAll());
    }
    return text;
}

QWidget* TestApplication::currentTab() const
{
    return static_cast<TabWindow*>(mainWindow())->currentTab();
}
