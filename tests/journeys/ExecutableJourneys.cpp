/*
 * Runs the built program as a separate process and checks how it starts, shares its home folder
 * and ends. A test may prepare that home through the program in this process, then hands it over
 * with outside(), where Launch starts the executable and seeInLog() follows it. Afterwards some
 * tests launch the in-process program again to see what the executable has left behind. The two
 * sides must not use the home at once, so app.quit() comes before outside() when the program here
 * was running.
 */
#include "fixtures/PdfBuilder.h"
#include "journeys/Journey.h"
#include "platform/AppFolders.h"
#include "platform/SharedHome.h"
#include "publisher/support/HttpClient.h"

#include <QElapsedTimer>
#include <QProcess>

namespace {

/// The built program in a process of its own.
class Launch : public QProcess
{
public:
    // Returns without waiting for the program to be up, so a test has to wait for a log line or a
    // file before it acts on it. Without a display name, the display settings of this process are
    // inherited.
    explicit Launch(const QUrl& service, const QStringList& arguments = {}, const QString& display = {})
    {
        auto environment = QProcessEnvironment::systemEnvironment();
        environment.insert("PELLORA_SERVICE_URL", service.toString());
        if (!display.isEmpty()) {
            environment.insert("DISPLAY", display);
            environment.insert("QT_QPA_PLATFORM", "xcb");
            environment.insert("QT_LOGGING_RULES", "*=true"); // so that the log is written to the very end
        }
        setProcessEnvironment(environment);
        setProcessChannelMode(ForwardedChannels);
        start(QCoreApplication::applicationDirPath() + "/../pellora", arguments);
    }

    // Waits for the end first, as the exit status and code mean nothing before that. UnknownError
    // is what QProcess reports when no error has occurred, so a program that could not be started
    // fails here.
    bool endsWell()
    {
        return waitUntil([this] { return state() == NotRunning; }) && error() == UnknownError
               && exitStatus() == NormalExit && exitCode() == EXIT_SUCCESS;
    }
};

/// Takes turns, in one home folder, between the executable, which is seen through its log, and the program
/// in this process, which can be worked and looked at.
class ExecutableJourney : public Journey
{
protected:
    ExecutableJourney()
    {
        // Both programs have to find the same data, so the engine here moves to the folders that
        // AppFolders names.
        app.engine.restart([this] {
            app.engine.config().dataFolder = AppFolders::data();
            app.engine.config().cacheFolder = AppFolders::cache();
        });
    }

    /// Leaves the folders to the executable meanwhile.
    void outside(const std::function<void()>& story)
    {
        app.engine.restart([&] {
            // Lines of an earlier run would satisfy seeInLog() at once.
            QDir(AppFolders::logs()).removeRecursively();
            story();
        });
    }

    static void seeInLog(const QString& text)
    {
        if (!waitUntil([&] { return TestApplication::log().contains(text); }))
            throw std::runtime_error(
                ("The log lacks " + text + ":\n" + TestApplication::log()).toStdString());
    }

    const QUrl service = app.engine.publisher().url();
};

TEST_F(ExecutableJourney, LaterLaunchesHandOverALinkAndAFileAndASignalEndsItCleanly)
{
    launchSignedIn();
    downloadAndOpen("The Living Planet");
    goToPage("6");
    choose(Command::Close);
    app.quit();

    // An ASSERT inside the story leaves only the lambda; the test goes on after outside().
    outside([&] {
        Launch first(service);
        seeInLog("showLibrary - done.");

        // This second process has to end by itself with success, while the book window shows up in
        // the log.
        ASSERT_TRUE(Launch(service, {"pellora://books/living-planet"}).endsWell());
        seeInLog("...created book window for EPUB living-planet");
        // The space and the # would break the path if it were handed over as an unescaped URL.
        ASSERT_TRUE(
            Launch(service, {ownFile("my notes #1.epub", EpubBuilder::textbook("My Notes"))}).endsWell());
        seeInLog("calling postSideLoading");

        first.terminate();
        EXPECT_TRUE(first.endsWell());
    });

    app.launch();
    EXPECT_FALSE(app.log().contains("Crashed on previous run"));
    // CloseAll is enabled only with something open, so this shows that the titles from the
    // executable's run are restored.
    waitFor("the title to come back", [&] { return app.stateOf(Command::CloseAll).enabled; });
    open("The Living Planet");
    seePage("6");
    open("My Notes");
}

TEST_F(ExecutableJourney, EndsPromptlyWhileItsOwnServiceIsStuckOnAFile)
{
    outside([&] {
        const QString slow = PdfBuilder::textbook().write(AppFolders::data() + "/Catalog/slow.pdf");
        // The file grows to 16 GiB (16 << 30 bytes), so reading it through takes far longer than
        // the 3000 ms allowed for ending.
        ASSERT_TRUE(QFile::resize(slow, qint64(16) << 30));
        Launch program({});
        QFile port(AppFolders::data() + "/Publisher/port");
        // The port file may exist before its content does, hence the wait for its size rather than
        // for its existence.
        ASSERT_TRUE(waitUntil([&] { return port.size() > 0; }) && port.open(QFile::ReadOnly));
        // Whatever the answer, it comes once the service has begun with the file.
        ASSERT_NE(HttpClient{QUrl("http://127.0.0.1:" + port.readAll())}.get("/covers/field-notes").status,
                  0);

        QElapsedTimer ending;
        ending.start();
        program.terminate();
        EXPECT_TRUE(program.endsWell());
        EXPECT_LT(ending.elapsed(), 3000);
    });
}

TEST_F(ExecutableJourney, ALinkSignsInAndAKilledRunDoesNotBlockTheNext)
{
    const QString link = app.engine.publisher().signInLink(app.engine.tokenFor("ada@example.org"));
    outside([&] {
        Launch first(service, {link});
        seeInLog("showLibrary - done.");
        first.kill();
        // A kill gives CrashExit, so endsWell() has to be false. It also waits until the process
        // is gone, before the next one starts in the same home.
        ASSERT_FALSE(first.endsWell());
    });
    // A separate outside() clears the log, or "showLibrary - done." from the first run would pass
    // for the second. No link is given this time, so the sign-in must have been kept.
    outside([&] {
        Launch second(service);
        seeInLog("Crashed on previous run");
        seeInLog("showLibrary - done.");
        second.terminate();
        EXPECT_TRUE(second.endsWell());
    });

    app.launch();
    see("Account: ada@example.org");
}

TEST_F(ExecutableJourney, LeavesItsHomeToAnotherComputer)
{
    outside([&] {
        Launch here(service);
        seeInLog("showSignIn - done.");
        // Plays the other computer from within this process: claim() fails as long as the
        // executable holds the home, and takeOver() makes it end in good order.
        SharedHome there;
        ASSERT_FALSE(there.claim());
        EXPECT_EQ(there.holder(), QSysInfo::machineHostName());
        there.takeOver();
        EXPECT_TRUE(here.endsWell());
        seeInLog("applicationWillTerminate - cleanly");
    });
    outside([&] {
        Launch asleep(service);
        seeInLog("showSignIn - done.");
        // With the lock gone the claim succeeds, so the executable has lost its home and must end
        // without its usual termination step, which could write over the new holder's data.
        QFile::remove(AppFolders::data() + "/in-use.lock"); // the file server has freed it
        SharedHome there;
        ASSERT_TRUE(there.claim());
        EXPECT_TRUE(asleep.endsWell());
        EXPECT_FALSE(TestApplication::log().contains("applicationWillTerminate")) << "it may have written";
    });
}

TEST_F(ExecutableJourney, KeepsItsHomeFromOthersAlsoIfItGotTheLockLate)
{
    const QString lock = AppFolders::data() + "/in-use.lock";
    // A directory of that name keeps the lock file from being created. The program starts all the
    // same and must take the lock once the directory is gone.
    ASSERT_TRUE(QDir().mkdir(lock)); // so that it can't be had yet
    outside([&] {
        Launch here(service);
        seeInLog("showSignIn - done.");
        ASSERT_TRUE(QDir().rmdir(lock));
        ASSERT_TRUE(waitUntil([&] { return QFile::exists(lock); }));
        SharedHome there;
        ASSERT_FALSE(there.claim()) << "it would end without saving";
        there.takeOver();
        EXPECT_TRUE(here.endsWell());
    });
}

TEST_F(ExecutableJourney, EndsWithoutACrashWhenTheDisplayGoesAway)
{
    QProcess display;
    display.start("Xvfb", {"-displayfd", "1", "-nolisten", "tcp"});
    ASSERT_TRUE(display.waitForReadyRead());
    // Xvfb writes the number of the display it has chosen to descriptor 1, so "99\n" becomes
    // ":99".
    const QString name = ':' + display.readLine().trimmed();
    outside([&] {
        Launch program({}, {}, name);
        QFile port(AppFolders::data() + "/Publisher/port");
        ASSERT_TRUE(waitUntil([&] { return port.size() > 0; }));
        display.kill();
        EXPECT_FALSE(program.endsWell());
        // Losing the display may make the exit code a failure, but the process must exit by itself
        // and not die from a signal.
        EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    });
    display.waitForFinished();
}

} // namespace
