/*
 * Drives the search panel of a hosted book from the typed term to the page it leads to. A term
 * goes into the field, the results arrive later and are sorted into content, figures and workbook
 * tabs, and picking one moves the reader. The search itself runs in real time while the panel's
 * delays run on a manual clock, so helpers first wait for the outcome and then advance the clock.
 */
#include "clients/UserDataStoreClient.h"
#include "features/reader/model/TableOfContentsViewModel.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/search/SearchCoordinator.h"
#include "features/reader/search/SearchResultsFigureButton.h"
#include "features/study/searchresults/SearchBoxViewController.h"
#include "fixtures/PdfBuilder.h"
#include "praxion/LXAppearance.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/containers/TabbedViewController.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/lists/BasicTableView.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QLabel>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTest>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

const QString startScreen = "Start your book search by entering a term.";

// Four labelled pages in two chapters. "moon" occurs three times, on pages 1, 2 and 3, so the
// chapter Tides has two hits and Tidal Waves one. "frond" stands only in the alt text of the
// figure on page 4, and not in its caption.
EpubBuilder seaTitle()
{
    const auto page = [](const QString& label, const QString& body) {
        // The filler gives each page some length and makes "sand" a term with 160 hits, 40 on each
        // of the 4 pages.
        return EpubBuilder::pageBreak(label) + body + QString("<p>Sand.</p>").repeated(40);
    };
    return EpubBuilder("The Sea")
        .chapter("Tides", page("1", "<p>The moon pulls.</p>") + page("2", "<p>A full moon rises.</p>"))
        .chapter("Waves",
                 page("3", EpubBuilder::section("tidal", "Tidal Waves") + "<p>No moon here. 月の引力 قمر</p>")
                     + page("4", R"(<figure><img src="kelp.png" alt="A frond of kelp"/>
                                    <figcaption>Figure 1. Plants of the shore</figcaption></figure>)"))
        .resource("kelp.png", EpubBuilder::png());
}

/// Keeps the text of every label that shows, however briefly: a search may end before it can be looked at.
struct ShownLabels : QObject
{
    // A filter on the application sees the events of every widget, and Qt drops it when this
    // object is destroyed.
    ShownLabels() { qApp->installEventFilter(this); }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (const auto* label = qobject_cast<QLabel*>(watched); label && event->type() == QEvent::Show)
            texts << label->text();
        // False passes the event on, so watching changes nothing.
        return false;
    }

    QStringList texts;
};

// Holds one book and the reader that shows it. `title` is declared last and so is destroyed first,
// while the engine, the clock and the recorder it uses still exist.
class BookSearchTest : public testing::Test
{
protected:
    void openReader()
    {
        // `emplace` destroys a reader that is already open, so a test can call this again to
        // reopen the book.
        title.emplace(book);
        title->resize(1200, 900);
        title->add<SearchCoordinator>();
        title->showFirstPage();
    }

    void openSearch()
    {
        openReader();
        CommandTable::perform(Command::Find, &*title);
        clock.advance(2s);
    }

    QLineEdit* field() const { return findNamed<QLineEdit>("Search book"); }

    // Returns while the search is still running, for tests that look at the time in between or
    // send another term at once. `search` is the variant that waits.
    void submit(const QString& term)
    {
        field()->setFocus();
        field()->setText(term);
        pressKey(Qt::Key_Return);
    }

    void search(const QString& term)
    {
        submit(term);
        awaitOutcome();
    }

    void awaitOutcome()
    {
        // An ASSERT in a helper leaves the helper and not the test, so after a timeout the checks
        // of the test still run.
        ASSERT_TRUE(waitUntil([] { return !isShowing("Please Wait..."); }));
        clock.advance(2s);
    }

    int selectedTab() const { return title->findChild<TabbedViewController*>()->selectedTab(); }

    TestEngine engine;
    // Initialized from `engine`, so it has to stay below it.
    BookPtr book = engine.addDownloadedTitle("sea", seaTitle());
    AnnouncementRecorder heard;
    ManualScheduler clock;
    std::optional<HostedTitle> title;
};

TEST_F(BookSearchTest, ListsHitsByChapterAndStartsAfreshAfterClosing)
{
    openSearch();
    EXPECT_TRUE(isShowing(startScreen));
    EXPECT_EQ(focusedName(), "Search book");

    // Starts listening before the term is sent, as the waiting text may be gone by the time the
    // outcome is there.
    ShownLabels shown;
    submit("moon");
    EXPECT_THAT(shown.texts, testing::Contains("Searching for “moon”..."));
    awaitOutcome();
    EXPECT_THAT(visibleNames(), testing::IsSupersetOf({"Content (3)", "Figures (0)", "Workbook (0)"}));
    EXPECT_EQ(findNamed("Tides")->accessibleDescription(), "2 results");
    EXPECT_EQ(findNamed("Tidal Waves")->accessibleDescription(), "1 result");
    // Chapters arrive expanded, so there is nothing to expand until one has been collapsed.
    EXPECT_FALSE(findNamed("Expand")->isEnabled());
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "Tides");
    click("Collapse");
    EXPECT_TRUE(findNamed("Expand")->isEnabled() && !isShowing("The moon pulls."));
    // A new search shows its hits even though the list was collapsed before.
    search("moon pulls");
    EXPECT_TRUE(isShowing("The moon pulls."));

    click("Workbook (0)");
    EXPECT_TRUE(isShowing("No workbook results found.") && isShowing("Study Tip"));

    click("Close Search Panel");
    clock.advance(1s);
    click("Open Search Book Panel");
    clock.advance(1s);
    // With a search on record, the recent terms take the place of the start text.
    EXPECT_TRUE(isShowing("Recent Searches") && !isShowing(startScreen))
        << "no line sticks out from under them";
    EXPECT_EQ(field()->text(), "");
    EXPECT_EQ(focusedName(), "Search book");
}

TEST_F(BookSearchTest, APickedHitIsCurrentUntilTheReaderMovesOnOrTheTabChanges)
{
    const QString hit = "A full moon rises.";
    openSearch();
    search("moon");
    EXPECT_EQ(findNamed(hit)->toolTip(), "Go to Page 2, " + hit);
    title->move([&] { click(hit); });
    EXPECT_EQ(title->pageLabel(), "2");
    EXPECT_TRUE(isShowing(hit + " - Current Page"));
    title->goToPage("4");
    // The name has lost its suffix, so the hit is no longer current once the reader is on page 4.
    EXPECT_TRUE(isShowing(hit));

    title->move([&] { click(hit); });
    // This time the reader stays on page 2, and the change of tab alone takes the mark off.
    click("Figures (0)");
    EXPECT_TRUE(isShowing("No figures results found."));
    click("Content (3)");
    EXPECT_TRUE(isShowing(hit));
}

TEST_F(BookSearchTest, AFigureFoundByItsAltTextShowsThatEvenBeforeTheContentsHaveLoaded)
{
    openSearch();
    auto& contents = *title->model.bookViewModel->tableOfContentsViewModel();
    const auto chapters = contents.flattenedItems.value();
    // Makes the contents look as if they were still loading, with the real chapters put aside. The
    // hit then arrives before there is a chapter to file it under.
    contents.isLoading.set(true);
    contents.flattenedItems.set({});
    submit("frond");
    // A search of its own for the same term is awaited, which gives the submitted one time to
    // finish while the chapters are missing.
    await(book->search("frond", LXSearchOptionEnum::Everything));
    contents.flattenedItems.set(chapters);
    contents.isLoading.set(false);
    awaitOutcome();

    // Tabs count from 1. "frond" is in no running text, so the panel opens the figures by itself.
    EXPECT_EQ(selectedTab(), 2);
    EXPECT_EQ(findNamed("Tidal Waves")->accessibleDescription(), "1 result");
    const auto* figure = title->findChild<SearchResultsFigureButton*>();
    // The caption does not contain the term, so it is left out and the alt text is shown.
    EXPECT_EQ(figure->title(), "");
    EXPECT_EQ(figure->accessibleDescription(), "Alt Text: [A frond of kelp]");

    title->move([&] { click(figure->parentWidget()); });
    EXPECT_EQ(title->pageLabel(), "4");
    EXPECT_TRUE(figure->parentWidget()->accessibleName().endsWith(" - Current Page"));
}

TEST_F(BookSearchTest, TheWorkbookTabMixesNotesAndBookmarksInReadingOrder)
{
    // The hits for "moon" serve as ready-made places in reading order: 0 is on page 1, 1 on page 2
    // and 2 on page 3.
    const auto found = await(book->search("moon", LXSearchOptionEnum::Content))->getTextHits().value();
    const auto note = [&](int hit, const QString& text) {
        const auto token = book->createHighlight(found.getTextRange({hit}).value(), "moon").value();
        book->highlights().setNoteText(token, text);
        return token;
    };
    // The last note is made first, so the order of creation cannot pass for the order of reading.
    const LXHighlightToken last = note(2, "Last on tides");
    note(0, "First on tides");
    book->addUserBookmark(found.getBookLocation({1}).value());
    openSearch();
    search("tides");
    // Two notes contain the word, and the bookmark is found by the name of its chapter, which
    // makes three.
    click("Workbook (3)");

    const auto* list = findNamed<BasicTableView>("Workbook results");
    const auto name = [list](int row) { return list->viewAtRow(row)->accessibleName(); };
    EXPECT_TRUE(name(0).endsWith("First on tides") && name(2).endsWith("Last on tides"));
    title->move([&] { click(list->viewAtRow(1)); });
    EXPECT_EQ(name(1), "Tides - Current Page");
    EXPECT_EQ(title->pageLabel(), "2");

    // The open list follows the removal without a new search.
    book->highlights().remove(last);
    EXPECT_TRUE(waitUntil([] { return isShowing("Workbook (2)"); }));
    search("first");
    // Just a note contains "first", so the panel goes to the workbook, the third tab.
    EXPECT_EQ(selectedTab(), 3);
}

TEST_F(BookSearchTest, ABookmarkWithoutAChapterIsFoundAndNamedByItsPage)
{
    // Must outlive the book's use of the file, since the folder is deleted with this object.
    const QTemporaryDir folder;
    book = engine.addDownloadedFile(
        "slides", PdfBuilder().page("1", "Ebb").page("12", "Flow").write(folder.filePath("slides.pdf")));
    // Pages count from 0 here, so 1 is the second page, whose label is 12. The search goes by that
    // label.
    book->addUserBookmark(LXBookLocation(book->id(), formats::Cfi(1)));
    openSearch();
    search("12");
    click("Workbook (1)");
    EXPECT_EQ(findNamed<BasicTableView>("Workbook results")->viewAtRow(0)->accessibleName(), "Page 12");
}

TEST_F(BookSearchTest, ASuggestedEntryIsGoneToWithoutSearching)
{
    openSearch();
    QTest::keyClicks(field(), "tida");
    EXPECT_TRUE(isShowing("Tides, Page 1")); // "ti" at once, and the rest within a second
    // After the delay the whole of "tida" counts, which fits Tidal Waves but no longer Tides.
    clock.advance(1s);
    EXPECT_FALSE(isShowing("Tides, Page 1"));
    EXPECT_EQ(findNamed("Tidal Waves, Page 3")->toolTip(), "Go to Tidal Waves, Page 3");

    title->move([] { click("Tidal Waves, Page 3"); });
    EXPECT_EQ(title->pageLabel(), "3");
    EXPECT_TRUE(isShowing(startScreen));
    // A suggestion is a jump and not a search, so it leaves no recent term.
    EXPECT_TRUE(dependency<UserDataStoreClient>().recentBookSearches(5, *book).isEmpty());
}

TEST_F(BookSearchTest, OnlyTheLastSearchShowsAndTheLastFiveAreRemembered)
{
    openSearch();
    // The second "c" moves that term up and adds no entry. After these the order is moon, c, e, d,
    // b; the later "sand" goes in front and pushes "b" out, as five are kept.
    for (const char* term : {"sand", "b", "c", "d", "e", "c", "moon"})
        submit(term);
    awaitOutcome();
    // The first term has the most hits. Awaiting a search for it gives an outdated answer time to
    // arrive, and it must not replace the three hits for "moon".
    await(book->search("sand", LXSearchOptionEnum::Everything));
    EXPECT_TRUE(isShowing("Content (3)"));

    submit("sand");
    // Escape calls the search off, so its late answer must leave the start text in place.
    pressKey(Qt::Key_Escape);
    await(book->search("sand", LXSearchOptionEnum::Everything));
    drainEvents();
    EXPECT_TRUE(isShowing(startScreen));

    openSearch();
    EXPECT_THAT(
        visibleNames().filter(QRegularExpression("^Search for \\w+$")),
        ElementsAre("Search for sand", "Search for moon", "Search for c", "Search for e", "Search for d"));
}

TEST_F(BookSearchTest, AnyTextIsASafeQueryAndNoMatchLeadsToTheLibrary)
{
    openSearch();
    const int width = field()->width();
    // Quotes, operators and wildcards of a query language, a very long term and a markup tag. Each
    // must come back literally in the message, and the long one must not stretch the field.
    for (const QString& term : QStringList{"\"", "*", "-", "%9", QString(10'000, u'x'), "<b>NEAR("}) {
        search(term);
        EXPECT_TRUE(isShowing("We couldn’t find a match for “" + term + "”")) << term.left(9).toStdString();
        EXPECT_EQ(field()->width(), width);
    }
    click("Go to Library");
    EXPECT_THAT(title->library.calls, ElementsAre("showLibrarySearch <b>NEAR("));

    // A part of an unspaced run of Chinese text, an Arabic word and a quote without its end are
    // each found once. "full moon" is taken as a phrase, or it would give more than the hit on
    // page 2.
    for (const char* term : {"引力", "قمر", "\"full moon"}) {
        search(term);
        EXPECT_TRUE(isShowing("Content (1)")) << term;
    }
}

TEST_F(BookSearchTest, CancellingClearsTheLibrarysSelectedTitle)
{
    openSearch();
    title->library.selectedBookViewModel.set(title->model.bookViewModel);
    title->findChild<SearchBoxViewController*>()->cancelSearch();
    EXPECT_FALSE(title->library.selectedBookViewModel.value());
}

TEST_F(BookSearchTest, AFailedSearchSaysSo)
{
    openSearch();
    // With the book gone from the device the search cannot run. The failure is both announced and
    // shown.
    book->deleteFromDevice();
    search("moon");
    EXPECT_TRUE(heard.last().startsWith("The search failed."));
    EXPECT_TRUE(isShowing(heard.last()));
}

TEST_F(BookSearchTest, AReaderOpenedForAQuerySearchesAndMarksItUntilThePanelCloses)
{
    const auto isMarked = [this] {
        // In this format a pixel is one 32-bit value and rows have no padding, so the image can be
        // read as a single run of width times height pixels. One magenta pixel is enough to count
        // as marked.
        const QImage page = title->view.grab().toImage().convertToFormat(QImage::Format_RGB32);
        const std::span pixels(reinterpret_cast<const QRgb*>(page.constBits()), page.width() * page.height());
        return std::ranges::count(pixels, QColor(Qt::magenta).rgb()) > 0;
    };
    openReader();
    title->view.appearance().setColor(Qt::magenta, LXAppearance::Key::SearchTerm);
    title->host.panels.onOpenBook({.location = title->view.currentLocation(),
                                   .searchQuery = "moon",
                                   .panelType = TrailingPanelType::search});
    awaitOutcome();
    clock.advance(1s);
    // Opened for a query, the reader leaves the focus in the page and not in the search field.
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget())) << "where the hit is";
    EXPECT_EQ(heard.messages.count("Opening the Search Panel"), 1);
    EXPECT_EQ(field()->text(), "moon");
    EXPECT_TRUE(isShowing("Content (3)"));
    EXPECT_TRUE(waitUntil(isMarked));

    // Typing on makes the field differ from the term of the results, which takes the marks off the
    // page. Picking a hit brings them back.
    QTest::keyClicks(field(), "sun");
    clock.advance(1s);
    EXPECT_TRUE(waitUntil(std::not_fn(isMarked)));
    title->move([] { click("A full moon rises."); });
    EXPECT_TRUE(waitUntil(isMarked));

    field()->setFocus();
    QTest::keyClicks(field(), "s");
    clock.advance(1s);
    EXPECT_TRUE(waitUntil(std::not_fn(isMarked)));
    // An empty field counts as no new term, so the marks for the listed results return.
    field()->selectAll();
    pressKey(Qt::Key_Delete);
    EXPECT_TRUE(waitUntil(isMarked)) << "what the results are of";

    EXPECT_EQ(CommandTable::stateOf(Command::ShowSearchPanel, &*title).title, "Close search panel");
    CommandTable::perform(Command::ShowSearchPanel, &*title);
    clock.advance(1s);
    EXPECT_TRUE(waitUntil(std::not_fn(isMarked)));
}

TEST(SearchResultsFigureButtonTest, ItsCaptionStopsAtItsLineLimit)
{
    const QString longText = QString("The living planet ").repeated(40);
    SearchResultsFigureButton figure;
    figure.resize(300, 100);
    EXPECT_EQ(figure.titleHeight(), 80);
    figure.setCaption(longText);
    const int fiveLines = figure.titleHeight();
    // A limit of 0 means none, so the same text grows to more than twice its limited height.
    figure.setCaption(longText, 0);
    EXPECT_GT(figure.titleHeight(), 2 * fiveLines);
}

} // namespace
