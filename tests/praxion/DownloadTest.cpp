/*
 * Checks downloads, updates and covers against a local publisher whose line speed each test can
 * choose. The fixture shares one engine, one stop source and one list of progress events, which
 * its handler fills. A typical test slows the line, waits for the first event, disturbs the
 * transfer, and then judges the outcome by the last event, by the failure code and by how many
 * files remain in the library folder.
 */
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"

#include <QDirIterator>
#include <QRandomGenerator>
#include <gtest/gtest.h>

using Kind = ProgressEvent::Kind;

namespace {

class DownloadTest : public testing::Test
{
protected:
    /// A title that arrives in many pieces.
    BookPtr addLargeTitle()
    {
        // 2^19 values of 4 bytes make 2 MiB, and random bytes barely compress, so the title stays
        // large inside its archive. The fixed seed gives the same bytes in each run.
        QList<quint32> noise(1 << 19);
        QRandomGenerator(1).fillRange(noise.data(), noise.size());
        const QByteArray bytes(reinterpret_cast<const char*>(noise.constData()), noise.size() * 4);
        return engine.addTitle("tides", EpubBuilder::textbook().file("noise.bin", bytes));
    }

    // Restarts the service around the change, so it also brings back a service that a test has
    // stopped.
    void setLineSpeed(qint64 bytesPerSecond)
    {
        engine.stopService();
        engine.publisher().options.downloadRate = bytesPerSecond;
        engine.startService();
    }

    /// Starts a download that would take minutes, and returns once some of it has arrived.
    Task<> startSlowDownload(const BookPtr& book)
    {
        // At 10,000 bytes a second the 2 MiB of the large title need about 210 seconds.
        setLineSpeed(10'000);
        auto download = book->download(recordProgress, stop.get_token());
        EXPECT_TRUE(waitUntil([&] { return !progress.isEmpty(); }));
        return download;
    }

    // Hidden files and subfolders are included, so a partial file left under a dotted name is
    // counted as well.
    int filesOnDevice() const
    {
        int count = 0;
        for (QDirIterator files(engine.session().libraryFolder(), QDir::Files | QDir::Hidden,
                                QDirIterator::Subdirectories);
             files.hasNext(); files.next())
            ++count;
        return count;
    }

    TestEngine engine;
    std::stop_source stop;
    QList<ProgressEvent> progress;
    ProgressHandler recordProgress = [this](const ProgressEvent& event) { progress.append(event); };
};

} // namespace

TEST_F(DownloadTest, TwoRequestsShareOneDownloadWhoseProgressEndsWithIt)
{
    const BookPtr book = addLargeTitle();

    // Only the second request has a handler. Both tasks are awaited, and the single file on the
    // device shows that they did not store two copies.
    auto first = book->download();
    await(book->download(recordProgress));
    await(std::move(first));

    EXPECT_TRUE(book->isDownloaded());
    EXPECT_EQ(filesOnDevice(), 1);
    // takeLast also removes the Completed event, so the two checks below see only the events
    // before it: fractions that never fall and that end at 1.
    EXPECT_EQ(progress.takeLast().kind, Kind::Completed);
    EXPECT_TRUE(std::ranges::is_sorted(progress, {}, &ProgressEvent::fraction));
    EXPECT_EQ(progress.last().fraction, 1);
}

TEST_F(DownloadTest, EveryWayOfStoppingEndsNormallyAndLeavesNothing)
{
    const BookPtr book = addLargeTitle();
    // Signing out stands last because no round after it needs the account.
    const std::function<void()> ways[] = {[&] { stop.request_stop(); }, [&] { book->deleteFromDevice(); },
                                          [&] { engine.signOut(); }};
    for (const auto& stopIt : ways) {
        // A stop source cannot be reset once a stop was requested, so each round takes a new one
        // before startSlowDownload asks for its token.
        stop = {};
        // Events of the round before would satisfy the wait in startSlowDownload at once.
        progress.clear();
        auto download = startSlowDownload(book);
        stopIt();
        await(std::move(download));

        EXPECT_FALSE(book->isDownloaded());
        // Stopping does not count as a failure, so the last event is what tells a stopped download
        // from a completed one.
        EXPECT_EQ(progress.last().kind, Kind::Stopped);
        EXPECT_EQ(filesOnDevice(), 0);
    }
}

TEST_F(DownloadTest, ALostConnectionFailsAndCanBeTriedAgain)
{
    const BookPtr book = addLargeTitle();
    auto download = startSlowDownload(book);

    engine.publisher().stop();
    EXPECT_EQ(failureOf(std::move(download)).domain(), LXTaskErrorDomainEnum::Network);
    EXPECT_EQ(filesOnDevice(), 0);

    // This also starts the service again after the lost connection; the rate of 0 replaces the
    // slow one, so the second attempt can finish.
    setLineSpeed(0);
    EXPECT_TRUE(TestEngine::download(book)->isDownloaded());
}

TEST_F(DownloadTest, AFileThatIsBeingReplacedIsAwaitedAndNeverCountsWhileItIsDamaged)
{
    const BookPtr book = addLargeTitle();
    // At this rate the 2 MiB take about 0.7 seconds, which leaves time to change the end of the
    // file after the first progress event.
    setLineSpeed(3'000'000);
    QFile source(engine.publisher().catalogFolder() + "/tides.epub");
    // Unbuffered, so that each write reaches the file that the publisher is serving without
    // waiting for a flush.
    ASSERT_TRUE(source.open(QFile::ReadWrite | QFile::Unbuffered));
    const auto writeEnd = [&](const QByteArray& end) {
        source.seek(source.size() - end.size());
        source.write(end);
    };
    // Eight bytes are exactly the length of "spoiled!", so damaging and repairing the end never
    // changes the size of the file.
    source.seek(source.size() - 8);
    const QByteArray soundEnd = source.readAll();

    // The end of the file goes bad at the service while its start is already on the way.
    ManualScheduler scheduler;
    // Damages the file at the first progress event only, plans its repair after the given time,
    // and returns once an event other than a fraction has arrived. Each poll moves the manual
    // scheduler on by 100 ms, so long waits pass quickly.
    const auto downloadWhileDamagedFor = [&](std::chrono::milliseconds time) {
        progress.clear();
        auto download = book->download([&](const ProgressEvent& event) {
            if (progress.isEmpty()) {
                writeEnd("spoiled!");
                callAfter(time, &source, [&] { writeEnd(soundEnd); });
            }
            progress.append(event);
        });
        EXPECT_TRUE(waitUntil([&] {
            scheduler.advance(100ms);
            return !progress.isEmpty() && progress.last().kind != Kind::Fraction;
        }));
        return download;
    };
    // A repair that is an hour away comes too late and the download gives up with 503, whereas the
    // one after 10 seconds below is awaited.
    EXPECT_EQ(failureOf(downloadWhileDamagedFor(1h)).code(), 503);
    EXPECT_FALSE(book->isDownloaded());
    EXPECT_EQ(filesOnDevice(), 0);

    // The repair planned for an hour later cannot be counted on here, so the sound end is put back
    // before the next attempt damages it again.
    writeEnd(soundEnd);
    await(downloadWhileDamagedFor(10s));
    EXPECT_TRUE(book->isDownloaded());
}

TEST_F(DownloadTest, RefusesTitlesThatHaveExpiredOrHaveNoFile)
{
    const BookPtr expired =
        engine.addTitle("old", EpubBuilder::textbook(), {{"expires", "2001-01-01T00:00:00Z"}});
    const BookPtr code = engine.addTitleFile("lab", {}, {{"title", "Lab"}, {"kind", "Access Code"}});

    EXPECT_EQ(failureOf(expired->download()).code(), 403);
    EXPECT_EQ(failureOf(code->download()).code(), PraxionError::NotOnDevice);
    EXPECT_EQ(filesOnDevice(), 0);
}

TEST_F(DownloadTest, AnUpdateBringsTheNewTextAndKeepsTheNotes)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    book->createHighlight(passageIn(*book, 0), "tide");
    EXPECT_FALSE(await(book->versionCheck()));
    EXPECT_FALSE(await(book->search("revised", LXSearchOptionEnum::Content))->hasTextHits());

    engine.addTitle("tides", EpubBuilder::textbook().chapter("Afterword", "<p>Fully revised.</p>"));
    // versionCheck answers true while the service has a newer version than the device. It was
    // false before the title was replaced, and is false again once the new version has been
    // downloaded.
    EXPECT_TRUE(book->isDownloaded() && await(book->versionCheck()));

    // A failed or stopped update leaves the old copy.
    auto lost = startSlowDownload(book);
    engine.publisher().stop();
    EXPECT_EQ(failureOf(std::move(lost)).domain(), LXTaskErrorDomainEnum::Network);
    auto stopped = startSlowDownload(book);
    stop.request_stop();
    await(std::move(stopped));
    EXPECT_EQ(progress.last().kind, Kind::Stopped);
    EXPECT_TRUE(await(book->search("text", LXSearchOptionEnum::Content)));

    setLineSpeed(0);
    await(book->download());

    EXPECT_FALSE(await(book->versionCheck()));
    EXPECT_TRUE(await(book->search("revised", LXSearchOptionEnum::Content))->hasTextHits());
    EXPECT_EQ(book->highlights().tokens().size(), 1);
    EXPECT_EQ(filesOnDevice(), 1);
}

TEST_F(DownloadTest, APdfKeepsItsPageNumbersUntilItsNewVersionIsDownloaded)
{
    const BookPtr book = engine.addDownloadedPdf("tides");
    engine.addTitle("tides", EpubBuilder().chapter("One", "<p>Text</p>"));
    EXPECT_TRUE(book->containsPageLabels());
    // This download leaves the old copy in place, as the version check after it still reports
    // something newer. The download that follows the check brings the new file.
    await(book->download());
    EXPECT_TRUE(await(book->versionCheck()));
    await(book->download());
    EXPECT_FALSE(book->containsPageLabels());
}

TEST_F(DownloadTest, ACoverComesFromTheCacheOrTheFileWhenTheServiceIsDown)
{
    await(engine.addTitle("seen")->loadCover());
    engine.addDownloadedPdf("downloaded");
    engine.addTitle("unseen");
    // A title without a cover gives an empty result and no failure, unlike "unseen" below, whose
    // cover can be neither fetched nor found on the device.
    EXPECT_FALSE(await(engine.addTitle("bare", EpubBuilder().chapter("One", "<p>Text</p>"))->loadCover()));
    engine.stopService();

    EXPECT_EQ(await(engine.book("seen")->loadCover()).value().getHeight(), 90);
    EXPECT_TRUE(await(engine.book("downloaded")->loadCover()));
    EXPECT_EQ(failureOf(engine.book("unseen")->loadCover()).code(), PraxionError::Unreachable);
}
