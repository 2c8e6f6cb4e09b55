/*
 * Sends Tab, Backtab and Escape through an opened reader and checks where the focus lands. The
 * tests share the plain reader fixture and compare either the focused widget's name or whether it
 * lies inside the page view. The page loads in its own time and can take the focus, so several
 * checks first drain events or wait.
 */
#include "features/reader/window/ReaderFixture.h"
#include "ui/popups/TipBar.h"

#include <QApplication>
#include <QLineEdit>
#include <QStackedWidget>

namespace {

using ReaderTabOrderTest = ReaderFixture;

// A web view moves to the end of its window's focus chain as it loads.
TEST_F(ReaderTabOrderTest, ThePageLiesBetweenTheContentsAndTheNavigationBar)
{
    open(addTitle());
    drainEvents();
    findNamed("Add Bookmark")->setFocus(); // the page would take it back if no key followed
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(focusedName(), "Margin notes toggle");
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(view().isAncestorOf(QApplication::focusWidget())) << focusedName().toStdString();

    findNamed("More Options")->setFocus();
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "More book options"); // past a cover that leads nowhere
}

TEST_F(ReaderTabOrderTest, EscapeLeadsBackToTheTextAndLeavesThePanelsOpen)
{
    open(addTitle());
    drainEvents();
    for (const char* name : {"Add Bookmark", "More book options", "Open Search Book Panel", "Search book"}) {
        // The field exists once its panel is open, and Escape on the button in the round before
        // has not opened it. The comparison goes through QString because two char pointers would
        // be compared by address.
        if (name == QString("Search book"))
            click("Open Search Book Panel");
        findNamed(name)->setFocus();
        pressKey(Qt::Key_Escape);
        EXPECT_TRUE(view().isAncestorOf(QApplication::focusWidget())) << name;
    }
    EXPECT_TRUE(isShowing("More book options") && isShowing("Search book"));

    const auto reachesWindow = [] { // once the page is there
        QKeyEvent next(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QApplication::sendEvent(QApplication::focusWidget(), &next);
        // Qt offers a key event to each parent in turn until one accepts it, so an unaccepted
        // Escape has passed the page and its parents up to the window.
        return !next.isAccepted();
    };
    EXPECT_TRUE(waitUntil(reachesWindow)) << "which may be in full screen";
}

TEST_F(ReaderTabOrderTest, EscapeClosesATipOnTheWayBackToTheText)
{
    open(addTitle());
    const auto isShowingTip = [] { return isShowing("Welcome to the reader"); };
    const auto isInText = [this] { return view().isAncestorOf(QApplication::focusWidget()); };
    ASSERT_TRUE(waitUntil(isShowingTip));

    findNamed("Add Bookmark")->setFocus();
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier); // the page would take the focus back if no key followed
    ASSERT_FALSE(isInText());
    // One Escape does both: it returns to the text and closes the tip.
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(isInText());
    EXPECT_FALSE(isShowingTip());

    click("Open Search Book Panel");
    // With text in the field, Escape is spent on the search, so the tip must stay. An empty field
    // would not show the difference.
    findNamed<QLineEdit>("Search book")->setText("tide");
    findNamed("Search book")->setFocus();
    TipBar::nearest(&view())->showTip({.title = "Another"});
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(isShowing("Another")) << "it cleared the search";
}

TEST_F(ReaderTabOrderTest, TabStopsAtWhatAnEmptyListSays)
{
    open(addTitle());
    click("Open Workbook Panel");
    click("Flashcards");
    findNamed("Add New Deck")->setFocus();
    pressKey(Qt::Key_Tab);
    // With no decks there is no row to stop at, so the explanatory text takes the focus and can be
    // read out.
    EXPECT_TRUE(focusedName().startsWith("Create a new deck")) << focusedName().toStdString();
}

TEST_F(ReaderTabOrderTest, ATitleThatOpenedBehindAnotherTabComesForwardWithItsPageFocused)
{
    QStackedWidget tabs;
    tabs.addWidget(new QLineEdit);
    // The stack takes ownership. As a local it is destroyed, reader included, before the fixture's
    // members that populate is given.
    auto* behind = new BookViewController;
    tabs.addWidget(behind);
    tabs.resize(1200, 700);
    showAndActivate(tabs);
    behind->populate({windows, user, library, configuration, libraryView}, addPdf());
    ASSERT_TRUE(waitUntil([&] { return behind->readerViewModel() != nullptr; }));
    // Loading behind must not take the focus from the tab in front.
    EXPECT_TRUE(tabs.currentWidget()->hasFocus());

    // Changing the tab is enough; no key or click follows before the page has the focus.
    tabs.setCurrentWidget(behind);
    EXPECT_TRUE(behind->readerViewModel()->navigationProtocol.isAncestorOf(QApplication::focusWidget()))
        << focusedName().toStdString();
}

} // namespace
