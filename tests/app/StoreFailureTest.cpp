/*
 * Makes the store fail in different ways and checks that the student is told, once for each cause
 * and without losing the alert already on screen. Most failures are handed to the store's report()
 * by reportFailure(); the others come from a store that really can't be opened or written. The
 * scheduler is moved on between steps, because both the showing and the closing of an alert depend
 * on time.
 */
#include "app/support/TestApplication.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "ui/sheets/Question.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QDir>
#include <gtest/gtest.h>

namespace {

TEST(StoreFailureTest, AStoreThatCannotBeOpenedIsReportedBeforeAnyoneSignsIn)
{
    TestApplication app({.signedIn = false});
    const QString path = app.engine.config().dataFolder + "/store.db";
    // A folder in the place of the database file can't be opened as a database, whatever rights
    // the user has.
    app.engine.restart([&] { ASSERT_TRUE(QFile::remove(path) && QDir().mkpath(path)); });
    app.launch();
    EXPECT_TRUE(app.shows("Your changes could not be saved"));
}

void reportFailure(TestApplication& app, PraxionError::Code code, const QString& message)
{
    app.engine.session().context().store->report(
        PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, code, message));
    app.scheduler.advance(1s);
}

/// As late as someone who has read the report.
void close(TestApplication& app)
{
    app.scheduler.advance(1s);
    click("OK");
}

TEST(StoreFailureTest, AFullDiskIsReportedAfterTheSheetInUseAndNotAtEveryWrite)
{
    TestApplication app;
    app.launch();
    const auto failToWrite = [&] { reportFailure(app, PraxionError::DiskFull, "No room."); };
    presentAlert(app.mainWindow(), "Busy", "Read this first.");
    failToWrite();
    ASSERT_TRUE(isShowing("Busy"));
    click("OK");
    ASSERT_TRUE(app.shows("No room."));
    close(app);

    // The same failure straight after the first is kept quiet; five minutes later it may be shown
    // again.
    failToWrite();
    EXPECT_FALSE(isShowing("No room."));
    app.scheduler.advance(5min);
    failToWrite();
    EXPECT_TRUE(app.shows("No room."));
}

TEST(StoreFailureTest, DamageToTheNotesAndToTheAccountIsBothReported)
{
    TestApplication app;
    app.launch();
    for (const char* message : {"The notes were damaged.", "The account was damaged."})
        reportFailure(app, PraxionError::StoreDamaged, message);
    ASSERT_TRUE(app.shows("The notes were damaged."));
    presentAlert(app.mainWindow(), "You have been signed out", "Log in again.");
    ASSERT_TRUE(app.shows("You have been signed out"));
    click("OK");
    // The sign-out alert interrupted the report on the notes, which therefore has to come back,
    // after the one on the account that was still waiting.
    for (const char* message : {"The account was damaged.", "The notes were damaged."}) {
        ASSERT_TRUE(app.shows(message)) << message;
        close(app);
    }
    app.scheduler.advance(10s);
    EXPECT_FALSE(isShowing("OK"));
}

TEST(StoreFailureTest, ASignOutThatCannotBeStoredSaysSoAndBringsTheLibraryBack)
{
    TestApplication app;
    app.launch();
    // SQLite now refuses writes on this connection but still answers reads, so the app goes on
    // working until the sign-out has to be stored.
    app.engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA query_only = ON"); });
    ASSERT_TRUE(app.perform(Command::SignOut));
    click("Sign Out", QApplication::activeModalWidget());

    EXPECT_TRUE(app.shows("You are still signed in, since the change could not be saved on this device."));
    EXPECT_TRUE(app.stateOf(Command::SignOut).enabled);
}

} // namespace
