/*
 * Drives the library's search screen by the names its widgets carry, over the test engine and its
 * service. SetUp leaves one downloaded title in the library and the focus in the search field, and
 * the fixture's tests go on from there. The helpers type, startSearch and search build on one
 * another, so a test can stop at the suggestions, while a search runs, or at its results. Where
 * timing or failure matters, a DependencyOverride replaces one client function, so that a single
 * answer can be held back or made to fail.
 */
#include "clients/ExploreServiceClient.h"
#include "clients/LibraryServiceClient.h"
#include "clients/MockBook.h"
#include "features/library/details/BookPanelHeader.h"
#include "features/library/search/LibraryMatchViewController.h"
#include "features/library/search/SearchNullStates.h"
#include "features/library/search/SearchPanelViewController.h"
#include "features/library/search/Swimlane.h"
#include "features/library/search/TitleResultsViewController.h"
#include "features/library/shelves/cards/ExploreTitle.h"
#include "features/library/window/LibraryTest.h"
#include "features/study/searchresults/HitRow.h"
#include "ui/images/BasicImageView.h"
#include "ui/lists/LXCollectionView.h"

#include <QLineEdit>
#include <QScrollBar>

using testing::ElementsAre;

namespace {

// The first two tell the state of the screen: landing shows while there is no search, searching
// while one runs. The headings tell which results are on show.
const QString landing = "Search title, author, or ISBN to jump directly to a book.";
const QString searching = "Searching your books,";
const QString contentHeading = "Content results in downloaded Titles";
const QString libraryHeading = "Title Results in My Library";
const QString exploreHeading = "Title Results in Explore";

struct LibrarySearchTest : LibraryTest
{
    void SetUp() override
    {
        start();
        // The word "neap" stands three times in the text, twice in the first chapter and once in
        // the second, but not in the title. "Tides" stands only in the title. So one query has
        // content results alone and the other title results alone, which the tests on tabs rely
        // on.
        engine.addTitle("tides", EpubBuilder("Sea Tides")
                                     .chapter("The Moon", "<p>A neap is weak.</p><p>Each neap passes.</p>")
                                     .chapter("The Sun", "<p>It makes a neap too.</p>"));
        tides = awaitBook("tides");
        // Content results come from downloaded titles, so without this "neap" would find nothing.
        await(tides->downloadAsset());
        ASSERT_TRUE(perform(Command::Find));
        ASSERT_TRUE(eventually([] { return focusedName() == "Library Search"; }));
    }

    // Publishes "Sea Life 0", "Sea Life 1" and so on. The query "sea" then matches these and the
    // student's own "Sea Tides", while "life" matches in Explore alone.
    void offerInExplore(int count)
    {
        for (int number = 0; number < count; ++number)
            engine.addTitle(QString("explore%1").arg(number),
                            EpubBuilder::textbook(QString("Sea Life %1").arg(number)),
                            {{"access", "explore"}});
        // Set directly, as no refresh of the library is run here that could notice the new titles.
        library->libraryViewModel()->hasExplore.set(true);
    }

    static QLineEdit* field() { return findNamed<QLineEdit>("Library Search"); }

    void type(const QString& text)
    {
        scheduler.advance(2s); // no list drops just after a search
        field()->setFocus();
        // With everything selected, the insertion replaces the former query instead of adding to
        // it.
        field()->selectAll();
        field()->insert(text);
    }

    // Returns without waiting for results, for tests that look at the screen while the search
    // still runs.
    void startSearch(const QString& text)
    {
        type(text);
        pressKey(Qt::Key_Return);
    }

    // Takes the missing "searching" text as the sign of the end, so it tells nothing unless a
    // search was started just before.
    void awaitResults()
    {
        ASSERT_TRUE(eventually([] { return !isShowing(searching); }));
    }

    void search(const QString& text)
    {
        startSearch(text);
        awaitResults();
    }

    // findChildren also returns hidden views, such as those of a tab that isn't selected, so these
    // are taken out before a test counts.
    template <class View>
    QList<View*> shown()
    {
        QList<View*> views = window.findChildren<View*>();
        views.removeIf([](View* view) { return !view->isVisible(); });
        return views;
    }

    BookViewModelPtr tides;
};

TEST_F(LibrarySearchTest, SuggestsFiveTitlesAndNamesWhatChoosingOneDoes)
{
    type("s");
    EXPECT_FALSE(isShowing("View all title search results for “s”"));

    const BookViewModelPtr waves = add("waves");
    // A title of this kind has no book to open or fetch, so its suggestion offers the
    // instructions.
    engine.addTitleFile("code", {}, {{"title", "Lab Code"}, {"kind", "Access Code"}});
    awaitBook("code");
    type("lab");
    ASSERT_TRUE(shows("Show Access Code Instructions for \"Lab Code\""));
    type("wav");
    ASSERT_TRUE(shows("Download book \"waves\""));
    // Changes the state under a list that is already open: the suggestion has to reword itself
    // without another keystroke.
    waves->downloadState.set(DownloadState::downloading(0.5));
    EXPECT_TRUE(isShowing("Cancel download of book \"waves\""));

    // Six titles, volume0 to volume5, match "vol", one more than the list may show.
    for (int number = 0; number < 6; ++number)
        add(QString("volume%1").arg(number));
    type("vol");
    ASSERT_TRUE(shows("View all content search results for “vol”"));
    EXPECT_EQ(shown<LibraryMatchViewController>().size(), 5);

    type("tid");
    ASSERT_TRUE(shows("Open book \"Sea Tides\""));
    click("Open book \"Sea Tides\"");
    EXPECT_TRUE(eventually([&] { return windows.openedIds() == QStringList{"tides"}; }));
}

// Trace of the list: after "e" it holds a, b, tides, d, e. Then "f" pushes out "a", and the second
// "tides" moves to the front instead of standing there twice. Newest first, that leaves tides, f,
// e, d, b.
TEST_F(LibrarySearchTest, KeepsTheLastFiveSearchesAndRunsOneOnTheContent)
{
    for (const char* term : {"a", "b", "tides", "d", "e", "f", "tides"})
        search(term);
    click("Home");
    // The old coordinator has to go before start builds the next one; the assignment in start
    // alone would build the new one while the old still held the window. The searches must outlive
    // both.
    library.reset();
    start();
    click("Search");
    ASSERT_TRUE(shows("Recent Searches"));
    EXPECT_THAT(
        visibleNames().filter("Search for "),
        ElementsAre("Search for tides", "Search for f", "Search for e", "Search for d", "Search for b"));

    // "Tides" does match a title, yet a recent search runs on the content, and so it reports no
    // content match.
    click("Search for tides");
    EXPECT_TRUE(shows("We couldn’t find a content match for “tides”"));
}

TEST_F(LibrarySearchTest, OpensOnTheTabThatHasResultsAndTheOtherLeadsBack)
{
    search("neap");
    EXPECT_TRUE(isShowing(contentHeading));
    EXPECT_TRUE(isShowing("1 result")); // titles, not hits
    click("Titles");
    EXPECT_TRUE(isShowing("We couldn’t find a title match for “neap”"));
    click("Check results in the Book Content tab, or try using a different search term");
    EXPECT_TRUE(isShowing(contentHeading));

    // No tab is clicked here. The screen was left on the contents, and has to change to the titles
    // by itself because only they have a result.
    search("tides");
    EXPECT_EQ(shown<TitleResultsViewController>().size(), 1);
    EXPECT_TRUE(isShowing("Book card for downloaded book: Sea Tides"));

    // Escape is pressed on a tab and not in the field, and still has to end the search, empty the
    // field and give it the focus.
    findNamed("Book Content")->setFocus();
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(isShowing(landing));
    EXPECT_TRUE(field()->hasFocus());
    EXPECT_EQ(field()->text(), "");
}

TEST_F(LibrarySearchTest, ARemovedImportLeavesTheResults)
{
    const BookViewModelPtr own =
        awaitBook(engine.sideLoad("own.epub", EpubBuilder::textbook("Tides of My Own"))->id());
    // Matches "Sea Tides" and the import "Tides of My Own". The count must then fall from 2 to 1
    // without another search.
    search("tides");
    ASSERT_TRUE(isShowing("2 results"));
    own->removeFromDevice();
    EXPECT_TRUE(shows("1 result"));
    EXPECT_TRUE(isShowing("Book card for downloaded book: Sea Tides"));
}

// A typed "neap" would open on the contents, where it has a hit. Asked for through
// showLibrarySearch, it stays on the titles even though there is no match among them.
TEST_F(LibrarySearchTest, ASearchFromAReaderComesToTheFrontOnTheTitles)
{
    click("Home");
    // Drops the calls made so far, so that the exact match below sees only what the search itself
    // asks of the window manager.
    windows.calls.clear();
    library->showLibrarySearch("neap");
    ASSERT_TRUE(shows("We couldn’t find a title match for “neap”"));
    EXPECT_THAT(windows.calls, ElementsAre("focusLibraryWindow"));
    EXPECT_EQ(field()->text(), "neap");
    EXPECT_EQ(findNamed("Titles")->toolTip(), "Tab 1 of 2, selected");
}

TEST_F(LibrarySearchTest, AnyTextIsASafeQueryAndNoMatchOffersTheStore)
{
    offerInExplore(1);
    // Each term holds something that a query language, a format string or rich text could take for
    // its own: an open quote, a wildcard, a placeholder, a tag, an operator. The message must
    // repeat it letter for letter. The label of a failure is cut to nine characters because one
    // term has 10,000.
    for (const QString& term :
         QStringList{"\"zz", "zz*", "%9", QString(10'000, u'x'), "<b>NEAR(", "引力", "not"}) {
        search(term);
        EXPECT_TRUE(isShowing("We couldn’t find a match for “" + term + "”")) << term.left(9).toStdString();
        // 1200 is the width that start gives the window; the long term must not stretch it.
        EXPECT_EQ(window.width(), 1200);
    }
    click("Explore the Lexora Store");
    EXPECT_TRUE(eventually([&] { return browsed.size() == 1; }));
}

TEST(LibrarySearchTextTest, TheQueryItselfIsBoldInTheStoresSentence)
{
    const AttributedText sentence = NoSearchResultsNullViewController::storeSentence("not");
    auto bold = sentence.formats();
    bold.removeIf([](const QTextLayout::FormatRange& run) { return !run.format.font().bold(); });
    ASSERT_EQ(bold.size(), 1);
    // Compares from the bold run to the end of the sentence, so a bold "not" at another place in
    // it would fail, even with the right length.
    EXPECT_EQ(sentence.text().sliced(bold[0].start), "not on our Store!");
    EXPECT_EQ(bold[0].length, 3);
}

TEST_F(LibrarySearchTest, ASearchEndsWithEscapeOrTheNextOne)
{
    // Declared before the override, and so destroyed after it, because the replaced function
    // refers to it.
    const Deferred<QList<LXBookSearchResults>> slow;
    DependencyOverride<LibraryServiceClient> service;
    service->search = [&, real = LibraryServiceClient::liveValue().search](
                          QString query, QList<BookPtr> books, LXSearchOptionEnum option,
                          std::stop_token stop) {
        // Only the content half of "slow" is held back. Its title half, and both halves of other
        // queries, go to the real client.
        return query == "slow" && option == LXSearchOptionEnum::Content ? slow.job().toTask()
                                                                        : real(query, books, option, stop);
    };
    startSearch("slow");
    EXPECT_TRUE(isShowing(searching));
    EXPECT_TRUE(field()->hasFocus());
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing(searching));
    EXPECT_TRUE(isShowing(landing));

    startSearch("slow");
    search("neap");
    // The first two searches are over by now, one by Escape and one by the search for "neap".
    // Their late answer must not take the place of the newer results.
    slow.resolve();
    scheduler.advance(2s);
    EXPECT_TRUE(isShowing(contentHeading));
}

TEST_F(LibrarySearchTest, AFailureIsNotPassedOffAsNoMatch)
{
    DependencyOverride<LibraryServiceClient> service;
    service->search = [real = LibraryServiceClient::liveValue().search](QString query, QList<BookPtr> books,
                                                                        LXSearchOptionEnum option,
                                                                        std::stop_token stop) {
        // Only the content search fails, so a query can still have title results.
        if (option == LXSearchOptionEnum::Content)
            throw std::runtime_error("The index is damaged");
        return real(query, books, option, stop);
    };
    // No title matches "neap", so nothing but the failure is left to show. A message about no
    // match would be wrong, since the contents were never searched.
    search("neap");
    EXPECT_TRUE(isShowing("The search failed"));

    // Here a title matches, so the results are shown as usual and the failure is told only on the
    // content tab.
    search("tides");
    EXPECT_TRUE(isShowing(libraryHeading));
    click("Book Content");
    EXPECT_TRUE(isShowing("The search failed"));
}

TEST_F(LibrarySearchTest, AHitOpensTheReaderThereWithTheQuery)
{
    search("neap");
    // Kept for the end of the test, where closing the panel has to give the focus back to this
    // very button.
    QWidget* const opener = findNamed("View all search results");
    EXPECT_EQ(opener->accessibleDescription(), "3 results");
    click(opener);
    ASSERT_TRUE(shows("Book Information"));
    EXPECT_TRUE(library->infoPanelShowing.value());
    // The three hits are grouped by chapter: two under "The Moon", one under "The Sun".
    EXPECT_TRUE(isShowing("The Moon") && isShowing("2 results") && isShowing("The Sun"));

    scheduler.advance(1s);
    const QList<HitRow*> hits = shown<HitRow>();
    ASSERT_EQ(hits.size(), 3);
    // These are the second hit of the first chapter and the only hit of the second. The mark for
    // the current page has to move from one row to the other.
    click(hits[1]);
    click(hits[2]);
    ASSERT_EQ(windows.opened.size(), 2);
    EXPECT_EQ(windows.opened.last().request.searchQuery, "neap");
    EXPECT_EQ(tides->book->chapterTitle(windows.opened.last().request.location), "The Sun");
    EXPECT_FALSE(hits[1]->isCurrentPage());
    EXPECT_TRUE(hits[2]->isCurrentPage());
    saveSnapshots(window, "library-search-panel");

    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Book Information"));
    EXPECT_FALSE(library->infoPanelShowing.value());
    EXPECT_TRUE(opener->hasFocus());

    click("Open book");
    ASSERT_EQ(windows.opened.size(), 3);
    // The cover opens the book without a hit to go to, so its location lies before the one first
    // clicked, in the middle of "The Moon".
    EXPECT_LT(windows.opened.last().request.location, windows.opened.first().request.location);

    // Once the title has left the device, the same cover fetches it again.
    tides->removeFromDevice();
    ASSERT_TRUE(shows("Download Book"));
    click("Download Book");
    EXPECT_TRUE(eventually([&] { return tides->book->isDownloaded(); }));
}

TEST_F(LibrarySearchTest, WithoutContentsTheHitsStandUnderTheTitlesName)
{
    SearchPanelViewController panel(*library, &window);
    // With the last argument left empty the hits are counted together as 3, where chapters would
    // split them into 2 and 1.
    panel.showResults("neap",
                      {tides, await(tides->book->search("neap", LXSearchOptionEnum::Content)).value()}, {});
    ASSERT_TRUE(shows("3 results"));
    EXPECT_EQ(shown<HitRow>().size(), 3);
}

TEST_F(LibrarySearchTest, ThePanelDropsALateCoverOfTheFormerTitle)
{
    // A book whose cover arrives only when the test resolves it, so the test decides the order of
    // the two answers.
    struct SlowCover : MockBook
    {
        Task<std::optional<LXImage>> loadCover() override { return cover.job().toTask(); }
        Deferred<std::optional<LXImage>> cover;
    };
    const auto former = std::make_shared<SlowCover>();
    const auto current = std::make_shared<SlowCover>();
    BookPanelHeader header;
    header.configure(std::make_shared<BookViewModel>(former));
    // The header is given its second title while the first cover is still under way.
    header.configure(std::make_shared<BookViewModel>(current));
    const auto* picture = header.findChild<BasicImageView*>();

    // The sizes differ so that the picture tells which title it came from. The former cover is
    // resolved first and gets its chance to appear while the events are drained.
    former->cover.resolve(LXImage::fromPng(EpubBuilder::png({20, 30})));
    drainEvents();
    current->cover.resolve(LXImage::fromPng(EpubBuilder::png({60, 90})));
    ASSERT_TRUE(waitUntil([&] { return !picture->image().isNull(); }));
    EXPECT_EQ(picture->image().size(), QSize(60, 90));
}

TEST_F(LibrarySearchTest, ExploreHasARowOfItsOwnThatPagesByItsWidth)
{
    offerInExplore(5);
    search("sea");
    click("Titles");
    // The 5 counts the Explore row alone; "Sea Tides" stands under its own heading.
    EXPECT_TRUE(isShowing(libraryHeading) && isShowing(exploreHeading) && isShowing("5 results"));

    search("life");
    EXPECT_FALSE(isShowing(libraryHeading));
    Swimlane* const row = shown<Swimlane>().first();
    const QScrollBar* bar = row->cards().horizontalScrollBar();
    pressKey(Qt::Key_Tab);
    EXPECT_FALSE(isShowing("Scroll left"));
    findNamed("Scroll right")->setFocus();
    pressKey(Qt::Key_Space);
    // One page reaches the end of the five cards. The button that was pressed then disappears, so
    // the focus has to pass to its counterpart and not get lost.
    EXPECT_EQ(bar->value(), bar->maximum());
    EXPECT_EQ(focusedName(), "Scroll left");
    EXPECT_FALSE(isShowing("Scroll right"));

    // Mirroring the window leaves the focus on the same button, but that button now leads the
    // other way and must be named so.
    window.setLayoutDirection(Qt::RightToLeft);
    EXPECT_EQ(focusedName(), "Scroll right");

    // Without the service the student's own titles are still found; only the Explore row is
    // missing.
    engine.stopService();
    search("tides");
    EXPECT_TRUE(isShowing(libraryHeading));
    EXPECT_FALSE(isShowing(exploreHeading));
}

TEST_F(LibrarySearchTest, OwnBooksAreShownBeforeExploreHasAnswered)
{
    offerInExplore(2);
    // Fetched through the real client, so it has to come before the override below.
    const auto assets = await(PraxionUserService().exploreService()->search("life"));
    DependencyOverride<ExploreServiceClient> explore;
    Deferred<std::optional<LXExploreAssets>> answer;
    explore->search = [&answer](const QString&, std::stop_token) { return answer.job().toTask(); };

    search("tides");
    EXPECT_TRUE(isShowing(libraryHeading));
    EXPECT_FALSE(isShowing(exploreHeading));
    answer.resolve(assets);
    EXPECT_TRUE(shows(exploreHeading));

    // The replaced function holds a reference to this variable, so a fresh Deferred here makes the
    // next search wait again.
    answer = {};
    search("neap");
    EXPECT_TRUE(isShowing(contentHeading));
    answer.resolve(assets);
    drainEvents();
    // The late Explore results belong to the other tab, and must not pull the student away from
    // the contents.
    EXPECT_TRUE(isShowing(contentHeading));
    click("Titles");
    EXPECT_TRUE(shows(exploreHeading));
}

TEST_F(LibrarySearchTest, AnExploreCoverIsFetchedAgainAfterAFailure)
{
    offerInExplore(1);
    const LXExploreAssets assets = await(PraxionUserService().exploreService()->search("life")).value();
    ExploreTitle title(*library, assets, assets.assetRecords().first());
    engine.stopService();
    title.loadCoverImage();
    engine.startService();
    // Asks again on each pass, since the first attempt failed with the service stopped. That
    // failure must not be kept as the cover's final state.
    EXPECT_TRUE(eventually([&] {
        title.loadCoverImage();
        return !QImage::fromData(title.coverImage.value()).isNull();
    }));
}

} // namespace
