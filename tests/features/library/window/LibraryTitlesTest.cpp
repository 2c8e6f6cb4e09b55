/*
 * Follows titles through opening, downloading, updating, links, removal and import, and checks
 * what the student is asked or told on the way. The fixture starts the library in its constructor,
 * so each test begins with a running window. Tests stop the service or override the network client
 * to bring a case about, and answer the sheets that follow. The outcome is read from the download
 * state and from what the fake window manager recorded.
 */
#include "clients/NetworkMonitorClient.h"
#include "features/library/details/BookInfoView.h"
#include "features/library/window/ContainerCoordinator.h"
#include "features/library/window/LibraryTest.h"
#include "state/BookState.h"
#include "state/UserState.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/Sheet.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct LibraryTitlesTest : LibraryTest
{
    LibraryTitlesTest() { start(); }

    /// Opening one of these starts no web engine.
    BookViewModelPtr addPdf(const QString& id)
    {
        engine.addDownloadedPdf(id);
        return awaitBook(id);
    }

    // The copy counts as arrived only when the state says it is on the device, not when the last
    // byte is in.
    bool arrives(const BookViewModelPtr& book)
    {
        return waitUntil([&] { return book->downloadState.value() == DownloadState::bookOnDevice; });
    }
};

} // namespace

TEST_F(LibraryTitlesTest, OfflineOnlyADownloadIsHeldBack)
{
    const BookViewModelPtr onDevice = addPdf("notes");
    const BookViewModelPtr inCloud = add("Tides");
    engine.stopService();

    library->openOrDownloadBook(onDevice);
    EXPECT_THAT(windows.openedIds(), ElementsAre("notes"));
    // The title is on the device, so this too opens it offline, but only after a delay of 1200 ms:
    // not yet at 1199, and then with the next millisecond.
    library->downloadBookIfOnline(onDevice);
    scheduler.advance(1199ms);
    EXPECT_EQ(windows.opened.size(), 1);
    scheduler.advance(1ms);
    EXPECT_EQ(windows.opened.size(), 2);

    library->openOrDownloadBook(inCloud);
    ASSERT_TRUE(shows("You are offline"));
    // The service has to be back before the answer, or the retry would fail like the first
    // attempt.
    engine.startService();
    answer("Retry");
    ASSERT_TRUE(arrives(inCloud));
    EXPECT_EQ(windows.notifications.last().details, "“Tides” was successfully downloaded.");
}

TEST_F(LibraryTitlesTest, FailedDownloadsShareOneSheetThatTriesThemAllAgain)
{
    const BookList books{add("Tides"), add("Bridges")};
    engine.stopService();
    await(books[0]->downloadAsset());
    ASSERT_TRUE(shows("“Tides” could not be downloaded"));
    await(books[1]->downloadAsset());
    // The first sheet hasn't been answered, so the second failure joins it, and its text changes
    // from the one title's name to a count.
    ASSERT_TRUE(shows("2 books could not be downloaded"));

    engine.startService();
    // A single answer has to start both downloads again.
    answer("Try Again");
    EXPECT_TRUE(arrives(books[0]) && arrives(books[1]));
}

TEST_F(LibraryTitlesTest, AFailedDownloadWaitsForTheSheetThatIsOpen)
{
    const BookViewModelPtr book = add("Tides");
    library->showRedeem();
    engine.stopService();
    await(book->downloadAsset());
    // Five seconds go by, and the redeem sheet must still be the one on show. The failure is kept
    // until that sheet is closed, and then told.
    scheduler.advance(5s);
    ASSERT_TRUE(isShowing("Code 1 of 1:"));

    answer("Cancel");
    EXPECT_TRUE(shows("“Tides” could not be downloaded"));
}

TEST_F(LibraryTitlesTest, AMeteredDownloadWaitsForConsent)
{
    const BookViewModelPtr book = add("Tides");
    DependencyOverride<NetworkMonitorClient> network;
    network->isExpensive.answer(true);

    library->openOrDownloadBook(book);
    answer("Not Now");
    EXPECT_EQ(book->downloadState.value(), DownloadState::bookInCloud);
    // The refusal holds for that one request: asking for the same title again brings the question
    // back.
    library->openOrDownloadBook(book);
    answer("Download");
    EXPECT_TRUE(arrives(book));
}

TEST_F(LibraryTitlesTest, MeteredDownloadsThatAreAskedForTogetherShareOneQuestion)
{
    const BookList books{add("Tides"), add("Bridges")};
    DependencyOverride<NetworkMonitorClient> network;
    network->isExpensive.answer(true);

    // Neither download is awaited, so both are waiting for consent when the question is answered.
    // Awaiting the first here would block, as its answer comes only after the loop.
    for (const BookViewModelPtr& book : books)
        book->downloadAsset();
    answer("Download");
    EXPECT_TRUE(arrives(books[0]) && arrives(books[1]));
}

TEST_F(LibraryTitlesTest, OpeningADownloadThatIsBeingCheckedWaitsForIt)
{
    const BookViewModelPtr book = add("Tides");
    // A state that is still downloading with a fraction of 1 means that the data is in but the
    // title isn't ready. The subscription has to stand before the download starts, to catch that
    // short moment, and first() makes it act once.
    book->downloadState
        .filter([](auto state) { return state && state->isDownloading() && state->fraction >= 1; })
        .first()
        .subscribe(&window, [&] { library->downloadBookIfOnline(book); });
    book->downloadAsset();
    // The request made during the check must be neither dropped nor carried out early: one window
    // opens, and by then the book is downloaded.
    EXPECT_TRUE(eventually([&] { return windows.opened.size() == 1; }));
    EXPECT_TRUE(book->book->isDownloaded());
}

TEST_F(LibraryTitlesTest, AnUpdateBringsNewCoversAndTheFirstTitleToExplore)
{
    const BookViewModelPtr book = add("Tides");
    book->setActive(true);
    ASSERT_TRUE(await(book->loadCover())->isPortrait);
    // Publishes the same id again with a cover of 90 by 60, wider than high, so the change shows
    // in isPortrait.
    engine.addTitle("Tides", EpubBuilder().chapter("One", "Text").cover({90, 60}));
    EXPECT_TRUE(eventually([&] { return !book->coverItem.value()->isPortrait; }));

    EXPECT_FALSE(user.hasExplore.value());
    engine.addTitle("Bridges", EpubBuilder::textbook(), {{"access", "explore"}});
    // The first title in Explore has to turn the user's flag on, which was checked to be off just
    // before.
    library->refreshLibrary(nullptr);
    EXPECT_TRUE(eventually([&] { return user.hasExplore.value(); }));
}

TEST_F(LibraryTitlesTest, TheDeclarativeSwitchShowsThePlainPanel)
{
    const BookViewModelPtr book = add("Tides");
    UserState userState;
    QWidget view;
    ContainerCoordinator container(*library, windows, userState, "pellora");
    container.placeLibraryInMainVC(&view);
    // Has to be set before the panel is asked for, as it decides which kind of panel is built.
    container.usesDeclarativeLibrary = true;
    view.show();

    container.showInfoPanel(book, false);
    const QWidget* info = view.findChild<BookInfoView*>();
    ASSERT_TRUE(info && info->isVisible());
    container.removeInfoPanel();
    // Reads the panel through the pointer found earlier, so removal has to hide it and may not
    // delete it on the spot.
    EXPECT_FALSE(info->isVisible());
}

TEST_F(LibraryTitlesTest, ALinkOffersTheDownloadAndThenOpensAtItsPlace)
{
    const BookViewModelPtr book = addPdf("notes");
    // With the copy gone, the link can't open the book right away and has to offer the download
    // first.
    book->removeFromDevice();

    followLinkTo("notes", "?page=ii");
    ASSERT_TRUE(shows("You've linked to a book that hasn't been saved to the device, download now?"));
    answer("Yes");
    ASSERT_TRUE(arrives(book));
    ASSERT_TRUE(eventually([&] { return !windows.opened.isEmpty(); }));
    // The place in the link has to survive the question and the download, and reach the reader
    // with the request.
    EXPECT_EQ(windows.opened.first().request.link->url().query(), "page=ii");
    // The link is used up once it is followed, or it could be followed again.
    EXPECT_FALSE(user.links.value());

    followLinkTo("unknown");
    EXPECT_TRUE(shows("This link could not be opened"));
}

TEST_F(LibraryTitlesTest, ASecondLinkWaitsForTheFirstOnesQuestion)
{
    const BookList books{addPdf("first"), addPdf("second")};
    for (const BookViewModelPtr& book : books) {
        book->removeFromDevice();
        // Starts listening before the link is set, so its value can't be missed. Waiting for it in
        // each round makes sure that the first link has been taken up before the second replaces
        // it in user.links.
        const auto followed = firstValue(&window, library->libraryViewModel()->linkedTitles);
        followLinkTo(book->bookid);
        ASSERT_TRUE(eventually([&] { return !followed.isRunning(); }));
    }
    // Each link has a question of its own, the second coming up after the first is answered. The
    // downloads may end in either order, hence the unordered comparison.
    answer("Yes");
    answer("Yes");
    ASSERT_TRUE(eventually([&] { return windows.opened.size() == 2; }));
    EXPECT_THAT(windows.openedIds(), testing::UnorderedElementsAre("first", "second"));
}

TEST_F(LibraryTitlesTest, AnExpiredTitleNeitherOpensNorDownloads)
{
    const BookViewModelPtr book = add("Winter", {{"expires", "2020-01-01T00:00:00Z"}});
    UserState().setSeenExpiredPopup("Winter"); // as another account on this device may have
    library->openOrDownloadBook(book);
    // The message has to come although the popup is already marked as seen, and the title must
    // neither open nor leave the cloud.
    EXPECT_TRUE(shows("Winter has expired."));
    EXPECT_THAT(windows.opened, IsEmpty());
    EXPECT_EQ(book->downloadState.value(), DownloadState::bookInCloud);
}

TEST_F(LibraryTitlesTest, ANewVersionReplacesTheCopyOnTheDevice)
{
    const BookViewModelPtr book = addDownloaded("Tides");
    // With true the check reports even that there is nothing new. It also records its time, which
    // is read after the answer.
    library->checkForBookUpdate(book, true);
    ASSERT_TRUE(shows("No book update available at this time."));
    answer("OK");
    EXPECT_GT(BookState("Tides").lastCheckForUpdatedBook(), 0);

    // Publishes the same id as version 2, which makes the copy on the device the older one.
    add("Tides", {{"version", 2}});
    library->checkForBookUpdate(book, false);
    ASSERT_TRUE(shows("New Version Available"));
    answer("Download");
    // A reader that shows the old copy has to be closed when the copy is replaced.
    EXPECT_THAT(windows.closedIds, Contains("Tides"));
    ASSERT_TRUE(arrives(book));
    EXPECT_EQ(windows.notifications.last().details, "“Tides” was successfully updated.");
    EXPECT_FALSE(await(book->book->versionCheck()));
}

TEST_F(LibraryTitlesTest, AnUpdateDeclinedOnAMeteredNetworkLeavesTheOldCopy)
{
    const BookViewModelPtr book = addDownloaded("Tides");
    add("Tides", {{"version", 2}});
    DependencyOverride<NetworkMonitorClient> network;
    network->isExpensive.answer(true);

    library->checkForBookUpdate(book, false);
    // Two questions follow each other: this one accepts the update, the next asks about the
    // metered network. Nothing may be closed or deleted before the second is accepted, since
    // declining it has to leave the old copy whole and its reader open.
    answer("Download");
    ASSERT_TRUE(shows("Metered Connection"));
    answer("Not Now");
    EXPECT_TRUE(book->book->isDownloaded());
    EXPECT_THAT(windows.closedIds, IsEmpty());
}

TEST_F(LibraryTitlesTest, ADownloadAfterACancelledUpdateIsNoUpdate)
{
    const BookViewModelPtr book = addDownloaded("Tides");
    add("Tides", {{"version", 2}});
    library->checkForBookUpdate(book, false);
    // Subscribed before the answer, so that the update is cancelled as soon as it reports that it
    // is downloading.
    book->downloadState.filter([](auto state) { return state->isDownloading(); })
        .first()
        .subscribe(&window, [book] { book->cancelDownload(); });
    answer("Download");
    // After the cancellation the state goes back to the device and not to the cloud, because the
    // old copy is still there.
    ASSERT_TRUE(waitUntil([&] { return book->downloadState.value() == DownloadState::bookOnDevice; }));
    EXPECT_TRUE(book->book->isDownloaded());
    EXPECT_TRUE(windows.notifications.isEmpty());

    // The cancelled update must leave no trace: this download is announced as "downloaded", not as
    // "updated".
    await(book->downloadAsset());
    EXPECT_EQ(windows.notifications.last().details, "“Tides” was successfully downloaded.");
}

TEST_F(LibraryTitlesTest, AnUpdateCheckComplainsOnlyWhenAskedTo)
{
    const BookViewModelPtr book = addDownloaded("Tides");
    engine.stopService();
    library->checkForBookUpdate(book, false);
    // With false, being offline is passed over in silence; the same check with true explains
    // itself.
    EXPECT_FALSE(Sheet::attachedTo(&window));
    library->checkForBookUpdate(book, true);
    ASSERT_TRUE(
        shows("You need to be online to check for updates. Please connect to a network and try again"));
    answer("OK");

    DependencyOverride<NetworkMonitorClient> network;
    // The client now claims to be online while the service is still stopped. The check gets past
    // the question of being online and fails at the request, which has a message of its own.
    network->isOnline.answer(true);
    library->checkForBookUpdate(book, true);
    ASSERT_TRUE(shows("Book update error."));
    engine.startService();
    answer("Try Again");
    EXPECT_TRUE(shows("No book update available at this time."));
}

TEST_F(LibraryTitlesTest, RemovalAsksFirstAndClosesTheReader)
{
    const BookViewModelPtr book = addDownloaded("Tides");
    library->confirmRemoveFromDevice(book);
    answer("Cancel");
    // The question alone changes nothing; the copy goes only after "Remove".
    EXPECT_TRUE(book->book->isDownloaded());

    library->confirmRemoveFromDevice(book);
    answer("Remove");
    EXPECT_FALSE(book->book->isDownloaded());
    EXPECT_THAT(windows.closedIds, Contains("Tides"));
}

TEST_F(LibraryTitlesTest, TheMenuOffersWhatSuitsTheCurrentTitle)
{
    using enum Command;
    engine.addTitleFile("lab", {}, {{"title", "Lab"}, {"kind", "Access Code"}});
    // Pairs each kind of title with the commands it enables. An import has no update to check for
    // and no accessibility claims, but can be removed. An access code has only its instructions
    // and the favorites. Without a current title nothing is enabled.
    const std::pair<BookViewModelPtr, QList<Command>> cases[] = {
        {nullptr, {}},
        {add("Cloud"), {DownloadOrOpenBook, BookDetails, BookAccessibilityClaims, ToggleFavorites}},
        {addDownloaded("Here"),
         {DownloadOrOpenBook, BookDetails, BookAccessibilityClaims, ToggleFavorites, CheckForBookUpdate,
          RemoveDownload}},
        {awaitBook(engine.sideLoad("own.epub")->id()),
         {DownloadOrOpenBook, BookDetails, ToggleFavorites, RemoveDownload}},
        {awaitBook("lab"), {AccessCodeInstructions, ToggleFavorites}},
    };
    for (const auto& [book, enabled] : cases) {
        library->selectedBookViewModel.set(book);
        for (const Command command :
             {DownloadOrOpenBook, AccessCodeInstructions, BookDetails, BookAccessibilityClaims,
              ToggleFavorites, CheckForBookUpdate, RemoveDownload}) {
            SCOPED_TRACE(((book ? book->bookid : "none") + ": " + describe(command).title).toStdString());
            // These two stay in the menu when they are disabled, while the others disappear. With
            // no title selected, for example, both are visible and neither is enabled.
            const bool alwaysShows = command == BookDetails || command == ToggleFavorites;
            EXPECT_EQ(stateOf(command).enabled, enabled.contains(command));
            EXPECT_EQ(stateOf(command).visible, enabled.contains(command) || alwaysShows);
        }
    }

    // The loop left "Lab", its last case, as the current title, so the command acts on that one.
    ASSERT_TRUE(perform(ToggleFavorites));
    ASSERT_TRUE(waitUntil([&] { return stateOf(ToggleFavorites).title == "Remove from Favorites"; }));
    EXPECT_EQ(windows.notifications.last().title, "“Lab” was added to Favorites");
}

TEST_F(LibraryTitlesTest, AnImportSaysWhatBecameOfEachFile)
{
    engine.sideLoad("own.epub", EpubBuilder::textbook("My Own"));
    // With nothing imported and nothing refused there is nothing to tell, so no sheet may open.
    library->postSideLoading({}, {}, {});
    EXPECT_FALSE(Sheet::attachedTo(&window));

    // A file may be opened from the desktop while the student types into a sheet.
    askQuestion(&window, {.title = "In use", .trueChoice = "Done"});
    library->postSideLoading({"own.epub"}, {}, {});
    // The report has to wait behind the open question, however much time goes by, and appear once
    // that is answered.
    scheduler.advance(5s);
    EXPECT_TRUE(shows("In use"));
    answer("Done");
    ASSERT_TRUE(shows("“My Own” was added to your library."));
    answer("Close");

    // The lists hold the files that were added, those that couldn't be copied and those that
    // aren't EPUBs. The PDF arrives in the last list but gets advice of its own, and its extension
    // has to be recognized in capitals.
    library->postSideLoading({"own.epub"}, {"locked.epub"}, {"junk.epub", "lecture.PDF"});
    ASSERT_TRUE(shows("Import Incomplete"));
    // The pattern also fixes the order of the report: what was added, then the PDF, the file that
    // is no EPUB, and last the one that couldn't be copied.
    EXPECT_THAT(
        visibleNames(Sheet::attachedTo(&window)).join(' ').toStdString(),
        testing::ContainsRegex(
            "My Own.*added.*Catalog.*lecture.PDF.*junk.epub.*not an EPUB.*locked.epub.*not be copied"));
}
