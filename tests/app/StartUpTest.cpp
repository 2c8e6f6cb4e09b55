/*
 * Covers what happens around the beginning of a run: how soon the library appears, what the log
 * says about the last exit, how arguments are read, and how the program enters itself with the
 * desktop. Time is moved by hand through the scheduler, so limits can be tested to the
 * millisecond, while real waits are used where the desktop or the network has to answer. The last
 * test feeds a memory pressure monitor from a temporary file and needs no application.
 */
#include "app/DesktopEntry.h"
#include "app/LaunchArguments.h"
#include "app/support/TestApplication.h"
#include "clients/AppClient.h"
#include "clients/SessionClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "platform/UserDefaults.h"
#include "support/FullDisk.h"
#include "support/Waiting.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QDir>
#include <QSettings>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <gmock/gmock.h>

namespace {

const QString offerTitle = "Make Pellora your default EPUB reader?";

bool hasWebView()
{
    return std::ranges::any_of(QApplication::allWidgets(),
                               [](const QWidget* widget) { return widget->inherits("QWebEngineView"); });
}

// Gives an empty result when the file can't be opened, so a wait can call it before the file
// exists.
QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

TEST(StartUpTest, ASignedInStartReachesTheLibraryAfterASecondWithoutServiceOrWebEngine)
{
    TestApplication app;
    app.engine.stopService();

    app.start();
    // One millisecond short of the second the small start window must still be there; the next
    // step completes 1000 ms and brings the library.
    app.scheduler.advance(999ms);
    EXPECT_EQ(app.mainWindow()->size(), QSize(400, 300));
    EXPECT_EQ(app.mainWindow()->windowTitle(), "Pellora");
    EXPECT_FALSE(app.stateOf(Command::SignOut).enabled);

    app.scheduler.advance(1ms);
    EXPECT_EQ(app.mainWindow()->windowTitle(), "Home");
    EXPECT_EQ(app.stateOf(Command::SignOut).title, "Sign Out: ada@example.org ...");
    EXPECT_FALSE(hasWebView());
}

TEST(StartUpTest, TheLogTellsACrashFromACleanExit)
{
    TestApplication app;
    app.launch();
    app.restart();
    EXPECT_FALSE(app.log().contains("appDirtyExit true"));

    // Unlike restart(), this gives the run no chance to record a clean exit, so the next launch
    // must report a crash.
    app.kill();
    app.launch();
    EXPECT_TRUE(app.log().contains("appDirtyExit true"));
}

TEST(StartUpTest, UpdatesCanBeCheckedForInARunThatBeganOffline)
{
    TestApplication app;
    app.engine.stopService();
    app.launch();
    app.perform(Command::CheckForSoftwareUpdate);
    ASSERT_TRUE(app.shows("Update check failed"));
    click("OK");

    app.engine.startService();
    app.perform(Command::CheckForSoftwareUpdate);
    EXPECT_TRUE(app.shows("You’re up to date"));
}

TEST(StartUpTest, ArgumentsBecomeAbsoluteFilesOrLinks)
{
    const QTemporaryDir folder;
    const QString formerFolder = QDir::currentPath();
    QDir::setCurrent(folder.path());
    // Only these two files exist. The first name could pass for a link with the scheme "notes",
    // the second for an option, and it is their existence that makes them files.
    for (const char* name : {"notes:2.epub", "-draft.epub"})
        QFile(name).open(QFile::WriteOnly);

    const auto file = [&](const char* name) { return QUrl::fromLocalFile(folder.filePath(name)); };
    // The option and the empty argument are dropped. A plain name is taken literally, so "%25"
    // stays as it is, while the file URL is decoded and "%20" becomes a blank.
    EXPECT_THAT(urlsOfArguments({"100%25 #1.epub", "notes:2.epub", "-draft.epub", "--verbose", "",
                                 "file:///a%20b.epub", "pellora://books/tides?page=x"}),
                testing::ElementsAre(file("100%25 #1.epub"), file("notes:2.epub"), file("-draft.epub"),
                                     QUrl::fromLocalFile("/a b.epub"), QUrl("pellora://books/tides?page=x")));
    // The working folder belongs to the whole process and has to be put back before the temporary
    // folder is removed.
    QDir::setCurrent(formerFolder);
}

TEST(StartUpTest, OffersOnceToBecomeTheEpubViewerWhenTheStudentRestsInTheLibrary)
{
    TestApplication app;
    app.engine.addDownloadedTitle("tides");
    UserDefaults::set(DefaultViewerOffer::answeredKey, {});
    app.launch();

    // The pointer moves once a second for twenty seconds, so the student never rests and no offer
    // may come.
    for (int second = 0; second < 20; ++second) {
        QTest::mouseMove(app.mainWindow(), {second, 40});
        app.scheduler.advance(1s);
        QTest::qWait(50); // the desktop is asked by another process
    }
    app.open("pellora://books/tides");
    // Twenty quiet seconds inside a title do not bring the offer up either; it waits for the
    // return to the library.
    app.scheduler.advance(20s);
    EXPECT_FALSE(isShowing(offerTitle));

    app.perform(Command::ShowLibrary);
    ASSERT_TRUE(app.shows(offerTitle));

    pressKey(Qt::Key_Return); // it was on its way to a title
    click("No Thanks");       // and so was this
    EXPECT_TRUE(isShowing(offerTitle));
    EXPECT_FALSE(UserDefaults::value(DefaultViewerOffer::answeredKey).toBool());
    // After a second the same key counts as an answer, since by then the question can have been
    // seen.
    app.scheduler.advance(1s);
    pressKey(Qt::Key_Return);
    const QString associations =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/mimeapps.list";
    EXPECT_TRUE(waitUntil([&] { return contentOf(associations).contains("epub+zip=pellora.desktop"); }));
    EXPECT_FALSE(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, "pellora.desktop").isEmpty());
    EXPECT_TRUE(UserDefaults::value(DefaultViewerOffer::answeredKey).toBool());
}

TEST(StartUpTest, TheUsersOwnEntryNeedsNoIconTheme)
{
    // The application is never launched; it is created for the surroundings it sets up, in which
    // the standard folders are looked up.
    const TestApplication newMachine;
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString theme = data + "/icons/hicolor/scalable/apps";
    const QString entry = data + "/applications/pellora.desktop";
    for (const QString& path : {theme + "/pellora.svg", entry}) { // as the first release left them
        QDir().mkpath(QFileInfo(path).path());
        QFile(path).open(QFile::WriteOnly);
    }
    DesktopEntry::registerLinkScheme();

    EXPECT_FALSE(QFile::exists(data + "/icons"));
    const QSettings written(entry, QSettings::IniFormat);
    // The icon must be given as the path of an existing file, because the icons folder is gone and
    // a theme name would find nothing there.
    EXPECT_TRUE(QFile::exists(written.value("Desktop Entry/Icon").toString()));
    // It comes without the quotes that a path with blanks needs.
    const QString exec = written.value("Desktop Entry/Exec").toString();
    EXPECT_TRUE(exec.startsWith(QCoreApplication::applicationFilePath())) << exec.toStdString();
}

/// Later runs would take it for an entry that opens the program's links.
TEST(StartUpTest, AFullDiskLeavesNoEmptyDesktopEntry)
{
    const TestApplication newMachine;
    {
        // The disk is full only inside this block, so the check after it runs under normal
        // conditions.
        const FullDisk disk;
        DesktopEntry::makeDefaultEPUBViewer();
    }
    EXPECT_EQ(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, "pellora.desktop"), "");
}

TEST(StartUpTest, FeedbackCanBeSentBeforeAnyoneSignsIn)
{
    TestApplication app({.signedIn = false});
    QUrl opened;
    DependencyOverride<AppClient> browser;
    // Catches the address instead of opening a browser, so the test can look at its path.
    browser->openExternalBrowser = [&](const QUrl& url) { opened = url; };
    app.start();

    app.perform(Command::SendFeedback);
    EXPECT_TRUE(waitUntil([&] { return opened.path() == "/feedback"; }));
}

TEST(MemoryPressureTest, ReportsEachChangeAndFreesMemoryUnderPressure)
{
    ManualScheduler scheduler;
    AnalyticsRecorder analytics;
    int releases = 0;
    DependencyOverride<SessionClient> session;
    session->applicationMemoryPressure = [&] { ++releases; };
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    const MemoryPressureMonitor monitor(file.fileName());

    // The readings stand for normal, warning, warning, critical and normal. The third changes no
    // level and must report nothing, so five readings lead to three events.
    for (const auto& [some, full] :
         {std::pair(0.5, 0.0), {25.0, 1.0}, {30.0, 2.0}, {60.0, 40.0}, {3.0, 0.0}}) {
        // The file is overwritten in place without being cut. That works because %05.2f gives five
        // characters for these values, such as 00.50 and 25.00, so no rest of the older text
        // remains.
        file.seek(0);
        file.write(QString::asprintf("some avg10=%05.2f avg60=99\nfull avg10=%05.2f avg60=99\n", some, full)
                       .toLatin1());
        // The monitor opens the file by its name, so the text must have left this object's buffer
        // before the interval passes.
        file.flush();
        scheduler.advance(MemoryPressureMonitor::interval);
    }

    using enum AnalyticsEvent;
    using testing::Key;
    EXPECT_THAT(analytics.events,
                testing::ElementsAre(Key(app_memory_pressure_warning), Key(app_memory_pressure_critical),
                                     Key(app_memory_pressure_normal)));
    // Memory is released on the changes to warning and to critical, not on the return to normal.
    EXPECT_EQ(releases, 2);
}

} // namespace
