/*
 * Checks the library as a whole: sorting, refreshing, favourites, withdrawn titles, access codes,
 * borrowing, side-loaded files, search and print allowances. Most tests change the publisher's
 * catalogue or the side-loading folder through the engine, let the library refresh or scan, and
 * then compare the ids it lists or the book objects it hands out. Several rely on a book keeping
 * the same object across updates. Time passes through the publisher's clock or a manual scheduler,
 * so that delays and retries need no real waiting.
 */
#include "fixtures/PdfBuilder.h"
#include "formats/Decoder.h"
#include "praxion/LXAssetEventsMonitor.h"
#include "praxion/library/TitleRecord.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"

#include <QElapsedTimer>
#include <QScopeGuard>
#include <QSemaphore>
#include <QThreadPool>
#include <gmock/gmock.h>

using testing::ElementsAre;
using Filter = LXLibraryFilterEnum;
using Order = LXLibrarySortOrderEnum;
using BorrowStatus = LXExploreAssetBorrowStatusEnum;

namespace {

class LibraryTest : public testing::Test
{
protected:
    // Lists ids in the order in which the library answers, so callers can check sorting and
    // filtering together. Without a category it asks for the whole library.
    QStringList ids(Order order = Order::Title, Filter filter = Filter::All, CategoryPtr category = {})
    {
        QStringList found;
        for (const BookPtr& book : await(library.getBooks(category, filter, order)))
            found.append(book->id());
        return found;
    }

    // Fetched anew at each call, because the favourites belong to the account that is signed in at
    // that moment.
    CategoryPtr favorites() { return await(library.getCollections(LXCategoryKindEnum::Favorites)).first(); }

    TestEngine engine;
    PraxionLibraryService library;
};

} // namespace

TEST_F(LibraryTest, SortsAndFiltersTheSameAfterARestart)
{
    engine.addTitle("b", EpubBuilder("comets 2", "Zed").chapter("One", "<p>Text</p>"));
    engine.addDownloadedTitle("c", EpubBuilder("Comets 10", "Amy").chapter("One", "<p>Text</p>"));
    engine.addTitle("a", EpubBuilder("Atoms", "Max").chapter("One", "<p>Text</p>"),
                    {{"expires", "2001-01-01T00:00:00Z"}});
    const Recorded activity(library.observeBookActivity());
    engine.book("b")->markOpened();
    engine.book("c")->markOpened();
    EXPECT_THAT(activity.values, ElementsAre("b", "c"));

    // The first round uses the list fetched in this run, the second what the restart restored from
    // the device. isValid tells the two apart, and the orders must not differ.
    for (const bool fetchedInThisRun : {true, false}) {
        EXPECT_EQ(library.isValid(), fetchedInThisRun);
        // Needs a comparison that ignores case and reads numbers by value: as plain text, "Comets
        // 10" would come before "comets 2".
        EXPECT_THAT(ids(Order::Title), ElementsAre("a", "b", "c"));
        EXPECT_THAT(ids(Order::Author), ElementsAre("c", "a", "b"));
        // Title "c" was opened after "b", and "a", which was never opened, comes last.
        EXPECT_THAT(ids(Order::RecentActivity), ElementsAre("c", "b", "a"));
        EXPECT_THAT(ids(Order::RecentlyAdded), ElementsAre("a", "c", "b"));
        EXPECT_THAT(ids(Order::Title, Filter::Downloaded), ElementsAre("c"));
        EXPECT_THAT(ids(Order::Title, Filter::Expired), ElementsAre("a"));
        engine.restart();
    }
}

TEST_F(LibraryTest, ARefreshReportsOnlyRealChangesAndAFailedOneChangesNothing)
{
    const BookPtr book = engine.addTitle("tides", EpubBuilder::textbook("Tides"));
    // Recording starts after the title was added, so only later changes are counted: none for the
    // idle refresh, one for the new title and licence, none for the refresh that fails.
    const Recorded listChanges(library.observeBookListChanged());
    const Recorded licenceUpdates(
        NotificationCenter::shared().publisher(LXAssetEventsMonitor::LicensesDidUpdateNotification));

    await(library.refresh());
    EXPECT_EQ(listChanges.values.size(), 0);

    // The same id must give back the same book object, so whoever already holds it sees the new
    // title and expiry.
    EXPECT_EQ(
        engine.addTitle("tides", EpubBuilder::textbook(), {{"title", "Tides, 3rd Edition"}, {"days", 2}}),
        book);
    EXPECT_EQ(book->titleNoEdition(), "Tides");
    EXPECT_TRUE(book->metadata()->shouldShowExpirationBadging() && !book->metadata()->hasExpired());

    engine.stopService();
    failureOf(library.refresh());
    EXPECT_THAT(ids(), ElementsAre("tides"));
    EXPECT_EQ(listChanges.values.size(), 1);
    EXPECT_EQ(licenceUpdates.values.size(), 1);
}

TEST_F(LibraryTest, FavouritesNeedNoServiceAndBelongToTheAccount)
{
    engine.addTitle("stars");
    engine.addTitle("tides");
    engine.stopService();
    const Recorded changes(library.observeBookListCategoryChanged().map([](const CategoryPtr& category) {
        return category->getName() + QString::number(category->getBookCount());
    }));

    // Adding "tides" again reports nothing, so the three adds give the counts 1 and 2, the removal
    // gives 1, and the unknown title fails without a report.
    for (const char* id : {"tides", "tides", "stars"})
        await(library.addBook(id, favorites()));
    await(library.removeBook("stars", favorites()));
    failureOf(library.addBook("unknown", favorites()));
    EXPECT_THAT(changes.values, ElementsAre("Favorites1", "Favorites2", "Favorites1"));

    engine.startService();
    engine.signIn("bob@example.org");
    EXPECT_FALSE(await(library.isBookInCategory("tides", favorites())));
    engine.signIn("ada@example.org");
    EXPECT_THAT(ids(Order::Title, Filter::All, favorites()), ElementsAre("tides"));
}

TEST_F(LibraryTest, AWithdrawnTitleLosesItsFileButNotWhatTheStudentDid)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    book->createHighlight(passageIn(*book, 0), "tide");
    await(library.addBook("tides", favorites()));

    engine.withdrawTitle("tides");
    EXPECT_EQ(library.bookCount(), 0);
    EXPECT_FALSE(book->isDownloaded());

    // Highlights and favourites are kept under the title's id, so they reappear when a title with
    // that id returns.
    EXPECT_EQ(engine.addTitle("tides")->highlights().tokens().size(), 1);
    EXPECT_TRUE(await(library.isBookInCategory("tides", favorites())));
}

TEST_F(LibraryTest, TwoUpdatesAtOnceMayFindTheSameTitleWithdrawn)
{
    engine.addDownloadedTitle("tides");
    TestPublisher& publisher = engine.publisher();
    QFile::remove(publisher.catalogFolder() + "/tides.epub");
    publisher.writeCatalogFile({});
    // The first refresh that misses a title keeps it. It is given up only by a refresh some time
    // later, here after ten minutes.
    await(library.refresh());
    EXPECT_TRUE(engine.book("tides"));

    publisher.advanceClock(10min);
    // Both refreshes run at once and may each find the title due for removal. Neither may fail
    // because the other was quicker.
    Task<> first = library.refresh(), second = library.refresh();
    await(std::move(first));
    await(std::move(second));
    EXPECT_FALSE(engine.book("tides"));
}

TEST_F(LibraryTest, NoSlipOfWhoeverRunsTheServiceCostsADownload)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    const QString catalog = engine.publisher().catalogFolder();
    // Makes the slip while the publisher is stopped, then moves its clock an hour on, well beyond
    // the ten minutes after which a missing title is dropped in the test above.
    const auto updateAfter = [&](const std::function<void()>& slip) {
        engine.publisher().stop();
        slip();
        engine.publisher().start();
        engine.publisher().advanceClock(1h);
        await(library.refresh());
        EXPECT_TRUE(engine.book("tides") == book && book->isDownloaded());
    };

    updateAfter([&] { engine.publisher().addToCatalog(catalog + "/tides.epub", "catalog.json"); });
    // The folder keeps its new name, so the service still has no catalogue folder when the next
    // slip points it to another absent path.
    updateAfter([&] { QFile::rename(catalog, catalog + " away"); });
    updateAfter([&] { engine.publisher().options.catalogFolders = {catalog + " on a disk that is away"}; });
}

TEST_F(LibraryTest, AnEditionThatWasReadBeforeItsEntryWasReadyStaysWithItsReader)
{
    TestPublisher& publisher = engine.publisher();
    // Puts a second file into the catalogue folder without an entry of its own, and finds the id
    // it was given by comparing the list before and after the refresh.
    const auto addEdition = [&](const QString& name) {
        engine.addTitle(name);
        const QStringList before = ids();
        EpubBuilder(name)
            .chapter("One", "<p>Text</p>")
            .write(publisher.catalogFolder() + "/new-" + name + ".epub");
        await(library.refresh());
        for (const QString& id : ids()) {
            if (!before.contains(id))
                return engine.book(id);
        }
        return BookPtr();
    };
    const BookPtr read = addEdition("biology");
    const BookPtr unread = addEdition("physics");
    ASSERT_TRUE(read && unread);
    await(read->download());
    read->markOpened();

    const QJsonArray entries{QJsonObject{{"id", "biology"}, {"file", "new-biology.epub"}},
                             QJsonObject{{"id", "physics"}, {"file", "new-physics.epub"}}};
    // Now the entries assign the new files to the ids "biology" and "physics". The edition that
    // was downloaded and opened keeps its own id and its file, while the untouched one disappears.
    publisher.writeCatalogFile({{"titles", entries}});
    // The second round comes an hour later on the publisher's clock, to show that the edition is
    // not dropped after a delay either.
    for (int update = 0; update < 2; ++update) {
        await(library.refresh());
        EXPECT_EQ(engine.book(read->id()), read);
        EXPECT_TRUE(read->isDownloaded());
        EXPECT_FALSE(engine.book(unread->id()));
        publisher.advanceClock(1h);
    }
}

TEST_F(LibraryTest, ATitleIsAlsoFoundByAnIdThatItGotLater)
{
    EpubBuilder::textbook("Tides").write(engine.publisher().catalogFolder() + "/tides.epub");
    await(library.refresh());
    const BookPtr book = await(library.getBooks({}, Filter::All, Order::Title)).value(0);
    // Without an entry the title first goes by some other id. Once the catalogue names it "tides",
    // the new id must lead to the same object.
    ASSERT_TRUE(book && book->id() != "tides");
    engine.publisher().writeCatalogFile(
        {{"titles", QJsonArray{QJsonObject{{"file", "tides.epub"}, {"id", "tides"}}}}});
    await(library.refresh());
    EXPECT_EQ(engine.book("tides"), book);
}

TEST_F(LibraryTest, ATitleThatTheServiceWasTooBusyToReadFollowsByItself)
{
    ManualScheduler scheduler;
    const QTemporaryDir folder;
    const QString file = PdfBuilder::textbook().write(folder.filePath("tides.pdf"));
    ASSERT_TRUE(QFile::resize(file, 32 << 20)); // or it may be read before a busy machine looks at the clock

    // With a limit of zero the file cannot be read in time, so the title is missing at first. The
    // usual limit is put back before the scheduler moves on.
    const auto usual = formats::Decoder::timeLimit.exchange(0ms);
    const BookPtr atFirst = engine.addTitleFile("tides", file);
    formats::Decoder::timeLimit = usual;
    EXPECT_EQ(atFirst, nullptr);
    // No refresh is asked for here; moving the time forward must be enough to bring the title in.
    EXPECT_TRUE(scheduler.advanceUntil([this] { return engine.book("tides") != nullptr; }));
}

TEST_F(LibraryTest, ACodeAddsItsTitlesOnce)
{
    engine.addTitle("logic", EpubBuilder::textbook("Logic"), {{"access", "code"}});
    engine.setInCatalog("codes", QJsonArray{QJsonObject{{"code", "AB-12"}, {"titles", QJsonArray{"logic"}}}});
    EXPECT_EQ(failureOf(library.redeemCode("wrong")).kind(), PraxionError::Kind::TaskFailed);

    // The code is redeemed while a refresh is under way, and the title must still be listed only
    // once. "AB12" is accepted for "AB-12", so the hyphen does not matter.
    auto refreshing = library.refresh();
    const auto added = await(library.redeemCode("AB12"));
    await(std::move(refreshing));

    ASSERT_EQ(added.size(), 1);
    EXPECT_EQ(added[0].title, "Logic");
    EXPECT_THAT(ids(), ElementsAre("logic"));
    EXPECT_FALSE(failureOf(library.redeemCode("AB12")).message().isEmpty());
}

TEST_F(LibraryTest, BorrowsFromExploreWithinTheLimit)
{
    const ExploreService explore = PraxionUserService().exploreService().value();
    EXPECT_FALSE(await(explore.hasAssets()));
    engine.addTitle("tides", EpubBuilder::textbook("Sea & Tides"), {{"access", "explore"}, {"days", 14}});
    engine.addTitle("waves", EpubBuilder::textbook("Sea Waves"), {{"access", "explore"}, {"days", 14}});
    engine.setInCatalog("explore", QJsonObject{{"borrowLimit", 1}});
    EXPECT_TRUE(await(explore.hasAssets()));

    const LXExploreAssets assets = await(explore.search("sea")).value();
    ASSERT_EQ(assets.assetRecords().size(), 2);
    EXPECT_TRUE(assets.assetRecords()[0].coverImageUrl.startsWith(engine.publisher().url().toString()));
    EXPECT_EQ(assets.borrowStatus("tides"), BorrowStatus::Borrowable);

    const BookPtr borrowed = await(assets.activateAsset("tides"));
    EXPECT_TRUE(borrowed && borrowed == engine.book("tides"));
    EXPECT_EQ(assets.borrowStatus("tides"), BorrowStatus::AlreadyOwned);
    // The limit is 1 and "tides" has used it up, so the second loan is refused with 403.
    EXPECT_EQ(failureOf(assets.activateAsset("waves")).code(), 403);

    std::stop_source stop;
    auto search = explore.search("sea", stop.get_token());
    stop.request_stop();
    // A search that was stopped gives an empty result and no failure.
    EXPECT_FALSE(await(std::move(search)));
}

TEST_F(LibraryTest, ASideLoadedFileMayStartWithADot)
{
    // On Unix a leading dot marks a hidden file, which a plain folder listing leaves out.
    EXPECT_TRUE(engine.sideLoad(".NET basics.epub", EpubBuilder::textbook()));
}

TEST_F(LibraryTest, SideLoadingFollowsTheFolder)
{
    const QString folder = engine.config().appConfig->getSideLoadedBooksFolder();
    // Neither this PDF nor the broken EPUB may become a book or keep the sound file beside them
    // from being added.
    PdfBuilder::textbook().write(folder + "/not an epub.pdf");
    EpubBuilder()
        .file("META-INF/container.xml", "broken")
        .file("book/package.opf", {})
        .write(folder + "/broken.epub");
    const BookPtr book = engine.sideLoad("my book.epub", EpubBuilder::textbook("First"));
    ASSERT_TRUE(book && book->isSideLoaded() && book->isDownloaded());
    EXPECT_THAT(ids(), ElementsAre(book->id()));
    // The lookup goes by file name, so a path in another folder finds the same book.
    EXPECT_EQ(library.getBookForPath("/elsewhere/my book.epub"), book);
    EXPECT_TRUE(await(book->loadCover()));

    // Replacing the file under the same name updates the existing book, whose title and table of
    // contents then come from the new file.
    EXPECT_EQ(engine.sideLoad("my book.epub", EpubBuilder("Second").chapter("Only", "<p>Text</p>")), book);
    EXPECT_EQ(book->title(), "Second");
    EXPECT_EQ(await(book->loadTableOfContents())->tokens().size(), 1);

    // Side-loaded books belong to the device, so a second account sees them too. Deleting one also
    // removes the file from the folder.
    engine.signIn("bob@example.org");
    ASSERT_THAT(ids(), ElementsAre(book->id()));
    engine.restart();
    engine.book(book->id())->deleteFromDevice();
    EXPECT_EQ(library.bookCount(), 0);
    EXPECT_FALSE(QFile::exists(folder + "/my book.epub"));
}

TEST_F(LibraryTest, AScanReadsInTheBackgroundAndForgetsAFileThatGoesMeanwhile)
{
    const QString folder = engine.config().appConfig->getSideLoadedBooksFolder();
    EpubBuilder::textbook("Stays").write(folder + "/stays.epub");
    EpubBuilder::textbook("Goes").write(folder + "/goes.epub");

    // Occupies each worker thread, so the scan cannot read anything yet. That no book is listed
    // after the call shows that the reading is not done on the calling thread.
    QSemaphore gate;
    for (int thread = 0; thread < workers().maxThreadCount(); ++thread)
        workers().start([&gate] { gate.acquire(); });
    auto scan = library.scanForSideLoadedBooks();
    EXPECT_EQ(library.bookCount(), 0);

    gate.release(workers().maxThreadCount());
    // Once the workers are idle the files have been read, and the removal below falls between that
    // and the end of the scan. It also makes sure that no worker still uses the gate.
    workers().waitForDone();
    QFile::remove(folder + "/goes.epub");
    await(std::move(scan));

    EXPECT_THAT(ids(), ElementsAre(library.getBookForPath("stays.epub")->id()));
}

TEST_F(LibraryTest, AScanReadsNoChapterSoPageLabelsAreKnownOnceTheTitleIsOpened)
{
    const QString folder = engine.config().appConfig->getSideLoadedBooksFolder();
    EpubBuilder("Slow")
        .chapter("Endless", EpubBuilder::pageBreak("7") + QString("<p>Word</p>").repeated(500'000))
        .write(folder + "/slow.epub");

    QElapsedTimer timer;
    timer.start();
    // Side-loading this small file scans the folder, and so meets the slow title as well, whose
    // only chapter has 500,000 paragraphs.
    const BookPtr quick = engine.sideLoad("quick.epub", EpubBuilder("Quick").chapter("Only", "<p>Text</p>"));
    const qint64 scanning = timer.restart();
    const BookPtr slow = library.getBookForPath("slow.epub");
    ASSERT_TRUE(quick && slow);
    await(slow->getPageLabels());
    await(quick->getPageLabels());
    // Compares two durations measured on the same machine instead of setting a fixed limit: the
    // scan must take less than half the time that reading the page labels takes.
    EXPECT_LT(scanning, timer.elapsed() / 2);

    EXPECT_TRUE(slow->containsPageLabels());
    EXPECT_FALSE(quick->containsPageLabels());
}

TEST_F(LibraryTest, ASearchOfContentSkipsTitlesThatAreNotOnTheDevice)
{
    const QList<BookPtr> books{engine.addTitle("stars", EpubBuilder::textbook("Stars")),
                               engine.addDownloadedTitle("tides")};

    const auto inContent = await(library.search("page 4", books, LXSearchOptionEnum::Content));
    // Titles are searched whether or not their files are on the device, and "star" matches as a
    // part of "Stars".
    const auto inTitles = await(library.search("star", books, LXSearchOptionEnum::Titles));

    ASSERT_EQ(inContent.size(), 1);
    EXPECT_EQ(inContent[0].getBookIdentifier(), "tides");
    ASSERT_EQ(inTitles.size(), 1);
    EXPECT_EQ(inTitles[0].getBookIdentifier(), "stars");
}

TEST_F(LibraryTest, TitlesAreReadAndSearchedWithASingleWorker)
{
    // The capture reads the thread count before it is lowered, and the guard restores it however
    // the test ends, since the pool is shared with the other tests.
    const auto restore =
        qScopeGuard([&, count = workers().maxThreadCount()] { workers().setMaxThreadCount(count); });
    // With one worker, a task that waited in the pool for another task of the same pool would
    // never finish.
    workers().setMaxThreadCount(1);

    const BookPtr book = engine.addDownloadedTitle("tides");
    EXPECT_TRUE(await(book->getPageLabels()));
    EXPECT_EQ(await(library.search("page 4", {book}, LXSearchOptionEnum::Content)).size(), 1);
}

TEST_F(LibraryTest, PrintingIsChargedWithinTheAllowanceAndRefunded)
{
    const BookPtr book = engine.addTitle("tides", EpubBuilder::textbook(), {{"printLimit", 5}});

    // Three pages of the allowance of 5 leave 2, so the next job of three is refused with 403.
    // Refunding the first job by its id brings back all 5.
    const PrintAllowance charged = await(book->chargePrintJob({"3", "5", 3}));
    EXPECT_EQ(charged.remaining(), 2);
    EXPECT_EQ(charged.history.first().lastPage, "5");
    EXPECT_EQ(failureOf(book->chargePrintJob({"1", "3", 3})).code(), 403);
    EXPECT_EQ(await(book->refundPrintJob(charged.history.first().id)).remaining(), 5);

    // A limit of -1 stands for no limit, so even 1000 pages are allowed.
    EXPECT_TRUE(
        await(engine.addTitle("free", EpubBuilder::textbook(), {{"printLimit", -1}})->getPrintAllowance())
            .allows(1000));
}

TEST(TitleRecord, RefusesWhatWouldSteerAPathOrAnAddress)
{
    // Ids that climb out of a folder, a checksum that contains a path and an entry that is no
    // object each cost the whole record. An unfit cover costs only the cover, so "b" remains with
    // an empty path.
    const QJsonArray titles{QJsonObject{{"id", "../../.bashrc"}}, QJsonObject{{"id", ".."}},
                            QJsonObject{{"id", "a"}, {"sha256", "/../x"}},
                            QJsonObject{{"id", "b"}, {"cover", "@evil.example/"}}, "not a title"};
    const QList<TitleRecord> records = TitleRecord::listFrom(titles);
    ASSERT_EQ(records.size(), 1);
    EXPECT_EQ(records[0].coverPath, "");
    // A value that is no array throws instead of giving an empty list, which would look like a
    // catalogue without titles.
    EXPECT_THROW(TitleRecord::listFrom(QJsonValue()), PraxionError);
}
