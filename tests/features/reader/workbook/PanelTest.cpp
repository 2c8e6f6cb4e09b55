/*
 * Covers the workbook panel as a whole and its bookmarks tab: opening and closing, where the focus
 * goes, titles without highlights or bookmarks, and how bookmark rows are named, marked and
 * deleted. The tests replace the fixture's book where they need another kind of title, and do so
 * before the workbook is opened. Bookmarks are made through the tab's button, which asks first,
 * through the host's signal, which does not, or directly on the book.
 */
#include "WorkbookFixture.h"
#include "core/support/AnalyticsRecorder.h"
#include "fixtures/PdfBuilder.h"

#include <QTemporaryDir>

namespace {

using WorkbookPanelTest = WorkbookFixture;
using WorkbookBookmarksTest = WorkbookFixture;

// Holds an ampersand and tags that have to be shown literally in row and button names.
const QString chapter = "Tides & <b>Waves</b>";

TEST_F(WorkbookPanelTest, OpensOnTheHighlightsAndClosesAgain)
{
    openReader();
    EXPECT_EQ(CommandTable::stateOf(Command::ShowWorkbookPanel, &*title).title, "Show workbook panel");
    click("Open Workbook Panel");
    settle();
    EXPECT_TRUE(heard.messages.contains("Opening the Workbook Panel"));
    EXPECT_TRUE(isShowing("Tab bar, 3 tabs"));
    EXPECT_TRUE(isShowing("Create your first highlight"));
    EXPECT_FALSE(isShowing("Filter by highlighter"));
    // Opening by the button puts the focus on Close, and closing returns it to the button that
    // opened the panel.
    EXPECT_EQ(focusedName(), "Close Workbook Panel");
    EXPECT_EQ(CommandTable::stateOf(Command::ShowWorkbookPanel, &*title).title, "Close workbook panel");
    saveSnapshots(*title, "workbook-empty");

    // Starts empty, so the comparison also fails if the signal never comes.
    std::optional<PreferencesTab::Id> wanted;
    QObject::connect(&title->host, &ReaderHost::preferencesWanted, [&](auto tab) { wanted = tab; });
    click("Study Tip");
    EXPECT_EQ(wanted, PreferencesTab::Id::Highlighters);

    click("Close Workbook Panel");
    settle();
    EXPECT_FALSE(isShowing("Tab bar, 3 tabs"));
    EXPECT_EQ(focusedName(), "Open Workbook Panel");
}

TEST_F(WorkbookPanelTest, AFeatureThatOpensItsTabKeepsTheSayOverTheFocus)
{
    openWorkbook(WorkbookTab::Flashcards);
    EXPECT_TRUE(isShowing("My Decks"));
    // Opened for a given tab, the panel must not pull the focus to its Close button as it does
    // after a click.
    EXPECT_NE(focusedName(), "Close Workbook Panel");
}

TEST_F(WorkbookPanelTest, ASideLoadedTitleHasNeitherHighlightsNorBookmarks)
{
    book = engine.sideLoad("own.epub", tallPagedTitle());
    openWorkbook();
    EXPECT_TRUE(isShowing("Highlights and notes are unavailable for this book."));
    // The panel can still be brought up by other means, as here, though its command is disabled
    // for such a title.
    EXPECT_FALSE(CommandTable::stateOf(Command::ShowWorkbookPanel, &*title).enabled);
    saveSnapshots(*title, "workbook-unavailable");

    click("Bookmarks");
    EXPECT_TRUE(isShowing("Bookmarks are unavailable for this book."));
    EXPECT_FALSE(isShowing("Add Bookmark"));
}

TEST_F(WorkbookBookmarksTest, APageIsBookmarkedOnceAndOnlyAfterTheQuestion)
{
    openWorkbook(WorkbookTab::Bookmarks);
    title->goToPage("2");
    EXPECT_TRUE(isShowing("Quickly jump back to your most important pages!"));
    saveSnapshots(*title, "workbook-no-bookmarks");

    click("Add Bookmark");
    // Cancelling the question must leave nothing behind.
    click("Cancel");
    EXPECT_TRUE(book->userBookmarks().tokens().isEmpty());

    click("Add Bookmark");
    // The dialog's button has the same name as the one in the tab, so the click is limited to the
    // dialog's window.
    click("Add Bookmark", findNamed("Add bookmark to page 2")->window());
    EXPECT_TRUE(isShowing("Go to Page 2, " + chapter));

    // The second attempt is answered with a message, and the question does not come up again.
    click("Add Bookmark");
    EXPECT_TRUE(isShowing("Bookmark already exists."));
    EXPECT_FALSE(isShowing("Add bookmark to page 2"));
}

TEST_F(WorkbookBookmarksTest, ARowIsMarkedFromItsPressUntilTheTabOrThePlaceChanges)
{
    const AnalyticsRecorder analytics;
    openWorkbook(WorkbookTab::Bookmarks);
    for (const char* page : {"4", "2", "A-1"}) {
        title->goToPage(page);
        emit title->host.bookmarkWanted();
    }
    const auto goTo = [this](const QString& page) {
        // Rows are found by the start of their name, as the chapter follows the page. A row that
        // is marked reads "Currently on" instead and would not match.
        title->move([&] { click(visibleNames().filter("Go to Page " + page).value(0)); });
        settle();
        return title->pageLabel();
    };

    EXPECT_EQ(goTo("2"), "2");
    EXPECT_EQ(goTo("4"), "4");
    EXPECT_EQ(visibleNames().filter("Currently on"), QStringList{"Currently on Page 4, Neap Tides"});
    // Index 1 is the second press, the one for page 4; the event names the title and not the page.
    EXPECT_EQ(analytics.sent(AnalyticsEvent::bookmark_select).value(1), (QVariantMap{{"lxbid", "tides"}}));
    saveSnapshots(*title, "workbook-bookmarks");

    // A move that did not come from a row clears the mark.
    title->goToPage("5");
    EXPECT_TRUE(visibleNames().filter("Currently on").isEmpty());

    goTo("2");
    // The page is still the one the row leads to, but leaving the tab is enough to drop the mark.
    click("Flashcards");
    click("Bookmarks");
    EXPECT_TRUE(visibleNames().filter("Currently on").isEmpty());
}

TEST_F(WorkbookBookmarksTest, WithoutPageNumbersTheFirstWordsTellOneFromAnother)
{
    // Both chapters are called "A" and there are no page labels, so the first words are all that
    // can distinguish the rows.
    book = engine.addDownloadedTitle(
        "seas", EpubBuilder().chapter("A", "<p>Salt water</p>").chapter("A", "<p>Fresh water</p>"));
    openWorkbook(WorkbookTab::Bookmarks);
    for (const int chapter : {0, 1})
        book->addUserBookmark(LXBookLocation(book->id(), formats::Cfi(chapter)));
    // The words are fetched after the rows are made, so the names need a wait.
    EXPECT_TRUE(
        waitUntil([] { return isShowing("Go to A: Salt water") && isShowing("Go to A: Fresh water"); }));
    saveSnapshots(*title, "workbook-bookmarks-without-pages");
}

TEST_F(WorkbookBookmarksTest, WithoutChaptersThePageAloneNamesARow)
{
    const QTemporaryDir folder;
    book = engine.addDownloadedFile(
        "slides", PdfBuilder().page("1", "Ebb").page("2", "Flow").write(folder.filePath("slides.pdf")));
    openWorkbook(WorkbookTab::Bookmarks);
    // Counts from zero, so 1 is the second page.
    book->addUserBookmark(LXBookLocation(book->id(), formats::Cfi(1)));
    EXPECT_TRUE(waitUntil([] { return isShowing("Go to Page 2"); }));
    // The delete button shows on the focused row, and with no chapter to name it reads just
    // "Delete bookmark".
    findNamed("Go to Page 2")->setFocus();
    EXPECT_TRUE(isShowing("Delete bookmark"));
}

TEST_F(WorkbookBookmarksTest, DeletingSelectsTheRowThatTakesItsPlace)
{
    openWorkbook(WorkbookTab::Bookmarks);
    for (const char* page : {"ii", "2", "A-1"}) {
        title->goToPage(page);
        emit title->host.bookmarkWanted();
    }
    // Expects a row to have the focus: Tab goes to its delete button and Space presses it. The
    // question opens on Cancel, so deleting takes a deliberate click. Returns the name that has
    // the focus after the question.
    const auto deleteFocused = [this] {
        pressKey(Qt::Key_Tab);
        pressKey(Qt::Key_Space);
        EXPECT_EQ(focusedName(), "Cancel");
        click("Delete");
        showAndActivate(*title);
        return focusedName();
    };
    EXPECT_FALSE(isShowing("Delete Preface bookmark"));
    title->move([] { click("Go to Page 2, " + chapter); });

    execute("PRAGMA query_only = ON");
    // The removal fails on a read-only database, so the row remains with the focus on its delete
    // button.
    EXPECT_EQ(deleteFocused(), "Delete " + chapter + " bookmark");
    EXPECT_TRUE(isShowing("The bookmark could not be removed."));
    execute("PRAGMA query_only = OFF");
    // Goes back from the delete button to the row, which is where deleteFocused has to start.
    pressKey(Qt::Key_Backtab);

    // The rows stand in book order, ii, 2, A-1. Deleting 2 selects A-1 below it, deleting A-1
    // leaves nothing below and selects ii, and after the last one the focus goes to the Add
    // button.
    EXPECT_EQ(deleteFocused(), "Go to Page A-1, Appendix");
    EXPECT_EQ(deleteFocused(), "Go to Page ii, Preface");
    EXPECT_EQ(deleteFocused(), "Add Bookmark");
    EXPECT_TRUE(isShowing("Glossary terms"));
}

} // namespace
