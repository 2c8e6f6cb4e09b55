/*
 * Checks what an UpdateWrangler tells the user after each outcome of an update check, using a feed
 * and a package from a local TestPublisher. release() puts a version on offer, a check is started
 * by the test or by the passing of time, and answer() or click() replies to the sheet that
 * appears. The tests move the time themselves through ManualScheduler.
 */
#include "features/program/updates/UpdateWrangler.h"

#include "platform/AppFolders.h"
#include "publisher/support/TestPublisher.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/sheets/Question.h"
#include "ui/support/Driving.h"

#include <QDir>
#include <gmock/gmock.h>

namespace {

using Check = UpdateWrangler::Check;

struct Updates : testing::Test
{
    Updates()
    {
        // The version that each feed is compared with. A release "1.9" counts as the same one, and
        // "1.10.0" as newer, although a comparison as text would sort it before "1.9.0".
        QCoreApplication::setApplicationVersion("1.9.0");
        window.resize(800, 600);
        showAndActivate(window);
        updates.setup(publisher.url().resolved(QUrl("/updates/feed.json")).toString());
    }

    /// The next test is a new machine, where nothing was switched, offered or downloaded.
    ~Updates() override
    {
        for (const QString& folder : {AppFolders::config(), AppFolders::cache()})
            QDir(folder).removeRecursively();
    }

    // Writes the package and the feed that describes it, then restarts the publisher with them.
    // The package file is still open at that point, so flush() has to bring its bytes to the disk
    // first.
    void release(const QString& version)
    {
        QFile package(publisher.catalogFolder() + "/package.deb");
        ASSERT_TRUE(package.open(QFile::WriteOnly) && package.write(contents) > 0 && package.flush());
        publisher.writeCatalogFile({{"release", QJsonObject{{"version", version}, {"file", "package.deb"}}}});
        publisher.stop();
        publisher.start();
    }

    /// As late as someone who has read the question.
    void answer(const QString& choice)
    {
        time.advance(1s);
        click(choice);
    }

    // The asterisk at the end also finds names that go on after ".deb", so a partial download left
    // under such a name would show up too.
    static QStringList packages() { return QDir(AppFolders::cache()).entryList({"*.deb*"}); }

    const QByteArray contents = QByteArray(300'000, 'p');
    ManualScheduler time;
    TestPublisher publisher{TestPublisher::Samples::None};
    QWidget window;
    UpdateWrangler updates;
};

TEST_F(Updates, TheUserHearsEveryOutcomeAndTheBackgroundOnlyANewVersionOnce)
{
    release("1.9");
    await(updates.doUpdateCheck(Check::AskedByUser));
    EXPECT_TRUE(isShowing("You’re up to date"));
    click("OK");

    release("1.10.0");
    await(updates.doUpdateCheck(Check::Background));
    answer("Not Now");
    await(updates.doUpdateCheck(Check::Background));
    EXPECT_FALSE(isShowing("Update available"));

    // With the publisher gone both kinds of check fail, but only the one that the user asked for
    // says so.
    publisher.stop();
    await(updates.doUpdateCheck(Check::Background));
    EXPECT_FALSE(isShowing("Update check failed"));
    await(updates.doUpdateCheck(Check::AskedByUser));
    EXPECT_TRUE(isShowing("Update check failed"));
}

TEST_F(Updates, AnOfferWaitsForTheSheetInUse)
{
    release("2.0.0");
    presentAlert(&window, "Busy", "Read this first.");
    updates.doUpdateCheck(Check::Background);
    // The sheet cannot appear while "Busy" is open, so the status is what tells that the check has
    // found the release.
    ASSERT_TRUE(waitUntil([&] { return updates.status.value().endsWith("is available."); }));
    time.advance(10s);
    ASSERT_TRUE(isShowing("Busy"));

    click("OK");
    time.advance(10s);
    EXPECT_TRUE(isShowing("Update available"));
}

TEST_F(Updates, AnAutomaticDownloadIsKeptOnlyIfItMatchesTheFeed)
{
    release("2.0.0");
    const SoftwareRelease genuine = await(updates.updaterController()->latestRelease());
    SoftwareRelease altered = genuine, larger = genuine, insecure = genuine;
    // Each copy breaks one thing: a bit of the checksum, the size, which should be 300,000 bytes,
    // or the address, which becomes a local file. Each alone must make the download throw, and
    // none may leave a file behind.
    altered.sha256[0] ^= 1;
    larger.size = 10;
    insecure.url = QUrl::fromLocalFile(publisher.catalogFolder() + "/package.deb");
    for (const auto& bad : {altered, larger, insecure})
        EXPECT_THROW(await(updates.updaterController()->download(bad)), std::runtime_error);
    EXPECT_TRUE(packages().isEmpty());

    updates.automaticallyDownloadsUpdates.set(true);
    // Nobody asks for a check here. The switch and one minute are enough for the download.
    time.advance(1min);
    ASSERT_TRUE(waitUntil([] { return isShowing("Update downloaded"); }));
    ASSERT_THAT(packages(), testing::ElementsAre("pellora_2.0.0.deb"));
    EXPECT_EQ(QFileInfo(AppFolders::cache() + '/' + packages().first()).size(), contents.size());
    EXPECT_TRUE(UpdateWrangler().automaticallyDownloadsUpdates.value()) << "the switch is stored";
}

TEST_F(Updates, AFailedAutomaticDownloadStillOffersTheUpdate)
{
    release("3.0.0");
    // A folder with the package's name stands where the download should be saved. The automatic
    // attempt fails while the feed still works, so the offer must appear with its Download button,
    // and choosing that reports the failure.
    const QString inTheWay = AppFolders::cache() + "/pellora_3.0.0.deb";
    ASSERT_TRUE(QDir().mkpath(inTheWay));
    updates.automaticallyDownloadsUpdates.set(true);

    await(updates.doUpdateCheck(Check::AskedByUser));
    answer("Download");
    EXPECT_TRUE(waitUntil([] { return isShowing("Update download failed"); }));
    QDir().rmdir(inTheWay);
}

} // namespace
