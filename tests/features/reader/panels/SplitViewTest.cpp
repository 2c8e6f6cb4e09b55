/*
 * Checks the split view that holds the page between the contents on one side and a details panel
 * or the margin notes on the other. `open` builds a fresh view on the shared `state`, so the next
 * view reads what the last one saved. Panels slide on the manual clock: a test reads `span` in
 * mid-slide or calls `settle` to reach the end. The expected positions add up across the window,
 * with 3 pixels for a divider.
 */
#include "features/reader/panels/PanelSizer.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QPushButton>
#include <QTest>
#include <gtest/gtest.h>

namespace {

class SplitViewTest : public testing::Test
{
protected:
    void open(int width, Qt::LayoutDirection direction = Qt::LeftToRight)
    {
        // The old view saves its widths as it is destroyed. Assigning over it would build the new
        // view first, which would then read stale widths.
        split.reset();
        split = std::make_unique<SplitviewViewController>(state);
        split->setLayoutDirection(direction);
        page = new QPushButton("page");
        contents = new QPushButton("contents");
        search = new QPushButton("search", split.get());
        search->hide();
        split->presentCenter(page);
        split->setIndexPanel(contents, "Contents", true);
        split->resize(width, 400);
        showAndActivate(*split);
    }

    void attachMargin() { split->attachGutter(margin = new QPushButton("margin")); }
    void settle() { time.advance(SplitviewViewController::resizeDuration); }

    void openSearch()
    {
        split->showDetailsPanel(search, "Search");
        settle();
    }

    /// Where what can be seen of the widget begins, and its width.
    std::pair<int, int> span(const QWidget* widget) const
    {
        // A sliding panel is partly clipped, so its own geometry would not tell how much of it is
        // on screen.
        const QRect seen = widget->visibleRegion().boundingRect();
        return seen.isEmpty() ? std::pair(0, 0)
                              : std::pair(widget->mapTo(split.get(), seen.topLeft()).x(), seen.width());
    }

    void drag(const QString& title, int offset)
    {
        auto* sizer = findNamed<PanelSizer>(title);
        // Positions are fixed in the window before the press, because the divider moves during the
        // drag and points relative to it would shift.
        const QPoint start = sizer->mapTo(split.get(), sizer->rect().center());
        QTest::mousePress(split->windowHandle(), Qt::LeftButton, {}, start);
        QTest::mouseMove(split->windowHandle(), start + QPoint(offset / 2, 0));
        QTest::mouseMove(split->windowHandle(), start + QPoint(offset, 0));
        QTest::mouseRelease(split->windowHandle(), Qt::LeftButton, {}, start + QPoint(offset, 0));
    }

    static void sendKey(QEvent::Type type, Qt::Key key, bool repeating)
    {
        QKeyEvent event(type, key, {}, {}, repeating);
        QApplication::sendEvent(QApplication::focusWidget(), &event);
    }

    TestEngine engine;
    ManualScheduler time;
    AnnouncementRecorder announced;
    BookState state{"tides"};
    // Declared after `state` and `time`, so it is destroyed before them and can still save its
    // widths.
    std::unique_ptr<SplitviewViewController> split;
    QWidget* page = nullptr;
    QWidget* contents = nullptr;
    QWidget* search = nullptr;
    QWidget* margin = nullptr;
};

TEST_F(SplitViewTest, TheContentsSlideOutAndLeaveThePageAllTheRoom)
{
    open(1200);
    EXPECT_EQ(span(contents), std::pair(0, 434));
    EXPECT_EQ(span(page), std::pair(437, 763));
    EXPECT_TRUE(isShowing("Contents Panel"));
    EXPECT_FALSE(isShowing("Margin notes toggle"));

    contents->setFocus();
    const Job closing = split->setIndexPanelVisible(false);
    // About halfway, so about half of 434 shows. The contents slide at full width instead of being
    // squeezed, and the page takes its final width at the start.
    time.advance(160ms);
    EXPECT_NEAR(span(contents).second, 217, 20);
    EXPECT_EQ(contents->width(), 434);
    EXPECT_EQ(page->width(), 1200) << "the text reflows once";
    EXPECT_TRUE(closing.isRunning());

    settle();
    EXPECT_FALSE(closing.isRunning());
    EXPECT_FALSE(contents->isVisible());
    EXPECT_EQ(span(page), std::pair(0, 1200));
    EXPECT_EQ(focusedName(), "page");
    EXPECT_EQ(announced.messages, QStringList{"Closed Panel"});
}

TEST_F(SplitViewTest, AChangeOfMindTakesOverFromTheRunningAnimation)
{
    open(1200);
    const Job closing = split->setIndexPanelVisible(false);
    time.advance(100ms);
    split->setIndexPanelVisible(true);
    settle();
    EXPECT_FALSE(closing.isRunning());
    EXPECT_EQ(span(contents), std::pair(0, 434));
    EXPECT_EQ(announced.messages, QStringList{"Opening the Contents Panel"});

    // The view is destroyed in mid-slide, and `settle` then runs whatever is still scheduled,
    // which must not touch it.
    split->showDetailsPanel(search, "Search");
    split.reset();
    settle();
}

TEST_F(SplitViewTest, ASideThatOnlyNarrowsStaysOpenMeanwhile)
{
    open(1000);
    split->showDetailsPanel(search, "Search");
    time.advance(280ms);
    // Both sides end at 347, since 1000 less 300 for the page and 6 for the dividers leaves 694.
    // The contents must not dip below that on their way from 434.
    EXPECT_GE(span(contents).second, 347);
    settle();
    EXPECT_EQ(span(contents), std::pair(0, 347));
    EXPECT_EQ(span(search), std::pair(653, 347));
}

TEST_F(SplitViewTest, OneSideGivesWayWhenBothCannotFit)
{
    // One pixel short of the 948 that two open panels need, so the side opened last stays and the
    // other closes.
    open(947);
    openSearch();
    EXPECT_EQ(split->indexPanelVisible.value(), false);
    EXPECT_TRUE(search->isVisible());

    split->setIndexPanelVisible(true);
    settle();
    EXPECT_FALSE(split->detailsPanelVisible.value());
    EXPECT_FALSE(search->isVisible());
    EXPECT_TRUE(contents->isVisible());

    split->resize(1300, 400);
    openSearch();
    EXPECT_TRUE(contents->isVisible());
    split->resize(900, 400);
    EXPECT_FALSE(contents->isVisible());
    EXPECT_EQ(span(search), std::pair(466, 434));

    split->resize(720, 400); // a screen at twice the text size
    EXPECT_EQ(span(search), std::pair(420, 300));
    split->setIndexPanelVisible(true);
    settle();
    EXPECT_EQ(span(contents), std::pair(0, 300));
    EXPECT_EQ(span(page), std::pair(303, 417));
}

TEST_F(SplitViewTest, AWindowThatWasNarrowForAWhileChangesNothing)
{
    open(1300);
    openSearch();
    split->resize(700, 400);
    EXPECT_FALSE(contents->isVisible());
    EXPECT_TRUE(split->indexPanelAwaitsRoom());
    EXPECT_EQ(span(search).second, 300);
    // The view keeps the wanted widths apart from the squeezed ones, so the contents return and
    // 434 is saved, not the 300 that was shown for a while.
    split->resize(1300, 400);
    EXPECT_EQ(span(contents), std::pair(0, 434));
    EXPECT_EQ(span(search).second, 434);
    split->savePanelWidths();
    EXPECT_EQ(state.panelWidth(), 434);

    split->resize(700, 400);
    // The panel is already out of sight here; the call cancels its wait for room, so widening does
    // not bring it back.
    split->setIndexPanelVisible(false);
    split->resize(1300, 400);
    EXPECT_FALSE(contents->isVisible()) << "closed by the student meanwhile";
}

TEST_F(SplitViewTest, DraggedWidthsAreSavedAtIntervalsAndOnClosing)
{
    open(1200);
    openSearch();
    // This asks for 634, but 434 for the search, 342 for the page and 6 for the dividers leave 418
    // of 1200.
    drag("Contents", 200);
    EXPECT_EQ(contents->width(), 418);
    drag("Search", 400);
    EXPECT_EQ(span(search), std::pair(900, 300));
    EXPECT_EQ(state.tocWidth(), 434);
    time.advance(SplitviewViewController::saveInterval);
    EXPECT_EQ(state.tocWidth(), 418);

    // No interval passes after this drag, so the 478 reaches the next view only because the old
    // one saves on closing.
    drag("Contents", 60);
    open(1200);
    openSearch();
    EXPECT_EQ(contents->width(), 478);
    EXPECT_EQ(search->width(), 300);
}

TEST_F(SplitViewTest, AHeldArrowKeyMovesADividerEverFaster)
{
    open(1400);
    openSearch();
    contents->setFocus();
    QStringList stops;
    for (int i = 0; i < 5; ++i) {
        pressKey(Qt::Key_Tab);
        stops << focusedName();
    }
    EXPECT_EQ(stops, (QStringList{"Contents", "page", "Search", "search", "contents"}));

    pressKey(Qt::Key_Tab);
    EXPECT_EQ(split->grab().toImage().pixelColor(435, 10), QColor("#0093C4"));
    sendKey(QEvent::KeyPress, Qt::Key_Right, false);
    // The step doubles with each interval, by 1, 2 and 4 from 434, and the release adds 1 to make
    // 442. A tap, press and release together, moves the divider by 1.
    for (const int width : {435, 437, 441}) {
        sendKey(QEvent::KeyPress, Qt::Key_Right, true);
        EXPECT_EQ(contents->width(), width);
        time.advance(PanelSizer::accelerationInterval);
    }
    sendKey(QEvent::KeyRelease, Qt::Key_Right, false);
    EXPECT_EQ(contents->width(), 442);
    pressKey(Qt::Key_Left);
    EXPECT_EQ(contents->width(), 441);
}

TEST_F(SplitViewTest, RightToLeftMirrorsTheSidesAndTheirDividers)
{
    state.setPanelWidth(300);
    open(1400, Qt::RightToLeft);
    openSearch();
    EXPECT_EQ(span(contents), std::pair(966, 434));

    findNamed<PanelSizer>("Contents")->setFocus();
    // The contents are on the right here, so moving their divider to the right narrows them. The
    // same direction widens the search on the left, from 300 to 350.
    pressKey(Qt::Key_Right);
    EXPECT_EQ(contents->width(), 433);
    drag("Search", 50);
    EXPECT_EQ(span(search), std::pair(0, 350));
}

TEST_F(SplitViewTest, TheMarginTogglesBetweenAStripAndAPanel)
{
    open(1400);
    attachMargin();
    // The second `false` skips the slide, so the positions hold at once. With the margin attached
    // the closed contents side keeps a strip too, so the page starts at 85 + 3 = 88.
    split->setIndexPanelVisible(false, false);
    EXPECT_EQ(span(margin), std::pair(1315, 85));
    EXPECT_EQ(span(page), std::pair(88, 1224));
    QWidget* toggle = findNamed("Margin notes toggle");
    EXPECT_EQ(toggle->toolTip(), "Margin notes, Collapsed, click to expand");

    click(toggle);
    settle();
    EXPECT_EQ(span(margin), std::pair(966, 434));
    EXPECT_EQ(toggle->toolTip(), "Margin notes, Expanded, click to collapse");
    EXPECT_TRUE(state.gutterExpanded());

    page->setFocus();
    split->toggleGutterExpanded();
    time.advance(1s);
    EXPECT_EQ(span(margin), std::pair(1315, 85));
    EXPECT_TRUE(toggle->hasFocus());
    EXPECT_FALSE(state.gutterExpanded());
}

TEST_F(SplitViewTest, TheMarginComesBackAsItWasWhenAPanelCloses)
{
    for (const bool expanded : {false, true}) {
        state.setGutterExpanded(expanded);
        open(1400);
        attachMargin();
        openSearch();
        EXPECT_FALSE(margin->isVisible());
        EXPECT_FALSE(isShowing("Margin notes toggle"));

        split->showDetailsPanel(nullptr);
        settle();
        EXPECT_FALSE(search->isVisible());
        EXPECT_EQ(span(margin).second, expanded ? 434 : 85);
        // The margin counts as a visible details panel when it is expanded, not when it is a
        // strip.
        EXPECT_EQ(split->detailsPanelVisible.value(), expanded);
        EXPECT_TRUE(isShowing("Margin notes Panel"));
    }
}

TEST_F(SplitViewTest, TheMarginWaitsForASavedPanelAndCollapsesForTheContents)
{
    state.setOpenPanel(TrailingPanelType::workbook);
    open(900);
    attachMargin();
    EXPECT_FALSE(margin->isVisible());

    split->showGutter(true);
    time.advance(1s);
    EXPECT_EQ(span(margin).second, 434);
    EXPECT_EQ(focusedName(), "Margin notes toggle");

    // In 900 the contents and an expanded margin do not both fit, so the margin shrinks to its
    // strip and the state records it as collapsed.
    split->setIndexPanelVisible(true);
    settle();
    EXPECT_EQ(span(margin).second, 85);
    EXPECT_FALSE(state.gutterExpanded());
}

} // namespace
