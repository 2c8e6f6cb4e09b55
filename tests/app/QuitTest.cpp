/*
 * Drives a running application through the ways of ending it and checks what the student is asked,
 * what is stored and what is sent before the run is over. GoogleTest builds a new fixture for each
 * test and its constructor launches the app, so a test body starts with a running program.
 * Questions are answered with click(), after which app.isRunning() tells whether the run has
 * ended.
 */
#include "app/support/TestApplication.h"
#include "platform/UserDefaults.h"
#include "praxion/PraxionUserService.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "support/Waiting.h"
#include "ui/sheets/Question.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <gtest/gtest.h>

#include <csignal>

namespace {

const QString question = "Are you sure you want to quit?";

void sendSystemQuit()
{
    QEvent quit(QEvent::Quit);
    QCoreApplication::sendEvent(qApp, &quit);
}

class QuitTest : public testing::Test
{
protected:
    QuitTest() { app.launch(); }

    TestApplication app;
};

TEST_F(QuitTest, EveryWayOfQuittingLeadsToOneQuestion)
{
    const std::function<void()> ways[] = {
        [&] { app.perform(Command::Quit); },
        [&] { app.perform(Command::Close); },
        [] { pressKey(Qt::Key_Q, Qt::ControlModifier); },
        sendSystemQuit,
    };
    for (const auto& quit : ways) {
        presentAlert(app.mainWindow(), "In the way", "A sheet");
        drainEvents();
        // Quitting twice before the events are drained must still leave one question, which the
        // count below checks. The sheet that was in the way has to be gone by then.
        quit();
        quit();
        drainEvents();
        EXPECT_FALSE(isShowing("A sheet"));
        EXPECT_TRUE(isShowing("Quit Pellora"));
        ASSERT_EQ(widgetsNamed(question).size(), 1);

        click("No");
        EXPECT_TRUE(app.isRunning());
        EXPECT_TRUE(app.mainWindow()->isVisible());
    }

    app.perform(Command::Quit);
    click("Yes");
    EXPECT_FALSE(app.isRunning());
}

TEST_F(QuitTest, ATitleInAWindowOfItsOwnIsInFrontAgainAfterARestart)
{
    app.engine.addDownloadedTitle("tides");
    app.restart();
    app.open("pellora://books/tides");
    const auto isInFront = [&] { return app.mainWindow()->windowTitle() == "Sample Textbook"; };
    ASSERT_TRUE(app.eventually(isInFront));
    ASSERT_TRUE(app.perform(Command::MoveTabToNewWindow));
    // The new window must have taken the focus before the restart, or the title would not have
    // been in front when the run ended.
    ASSERT_TRUE(waitUntil([&] { return !app.mainWindow()->isActiveWindow(); }));

    app.restart();
    EXPECT_TRUE(app.eventually(isInFront));
}

TEST_F(QuitTest, WithTheSwitchOffNoQuestionComesAlsoAfterARestart)
{
    ASSERT_TRUE(app.perform(Command::ToggleConfirmOnQuit));
    app.restart();

    app.perform(Command::Quit);
    EXPECT_FALSE(app.isRunning());
}

TEST_F(QuitTest, ASignalEndsTheRunCleanlyAndUnaskedEvenUnderTheQuestion)
{
    app.perform(Command::Quit);

    raise(SIGTERM);
    // The run may end only once events are processed, so this waits instead of checking at once.
    ASSERT_TRUE(waitUntil([&] { return !app.isRunning(); }));
    EXPECT_FALSE(UserDefaults::value("AppDirtyExit").toBool());

    app.launch();
    app.perform(Command::Quit);
    EXPECT_TRUE(isShowing(question));
}

TEST_F(QuitTest, TheLastChangeOfAPublicHighlighterIsSentBeforeTheEnd)
{
    const auto unsentChanges = [&] {
        return app.engine.session().context().store->read(
            [](sqlite::Database& store) { return store.value<int>("SELECT count(*) FROM unsent_changes"); });
    };
    PraxionUserService().createHighlighter("For the class", LXHighlighterColorEnum::Blue, true);
    // With one change known to be waiting, the zero at the end means that it was sent, not that it
    // was never recorded.
    ASSERT_EQ(unsentChanges(), 1);

    app.perform(Command::Quit);
    click("Yes");
    // The window goes at once, while the run may last until the change is sent.
    EXPECT_FALSE(app.mainWindow()->isVisible());
    ASSERT_TRUE(waitUntil([&] { return !app.isRunning(); }));
    EXPECT_EQ(unsentChanges(), 0);
}

TEST_F(QuitTest, AfterALogOutWasAnnouncedOnlyTheSystemQuitsUnasked)
{
    // Only Qt can make a session manager, and nothing here reads it.
    ASSERT_TRUE(
        QMetaObject::invokeMethod(qApp, "commitDataRequest", QGenericArgument("QSessionManager&", qApp)));

    app.perform(Command::Quit);
    EXPECT_TRUE(isShowing(question));
    // The question from the command above is still open here and must not hold the system up.
    sendSystemQuit();
    EXPECT_FALSE(app.isRunning());
}

} // namespace
