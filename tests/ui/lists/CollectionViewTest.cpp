/*
 * Tests a grid of cards that creates and reuses its items as they come into sight. Cards supplies
 * counts and names, Card records focus and actions, and a layout object decides where the items
 * go. The fixture's show() joins these in a window 490 wide, alone or inside a page that scrolls.
 * Changing the counts has no effect until reloadData() is called. An index path is written with
 * the item first and the section second, while card names put the section first.
 */
#include "support/Waiting.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/StackViewController.h"
#include "ui/lists/CollectionSource.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/lists/LXCollectionViewItem.h"
#include "ui/lists/PagedItemsFlowLayout.h"
#include "ui/support/Driving.h"

#include <QBoxLayout>
#include <QGraphicsOpacityEffect>
#include <QScrollBar>
#include <gtest/gtest.h>

namespace {

struct Card : LXCollectionViewItem
{
    void setFocused(bool on) override { looksFocused = on; }
    // The count is at least 1 after the increment, so this returns true.
    bool performAction() override { return ++actions; }

    BasicButton* menuButton = new BasicButton("Menu", this);
    bool looksFocused = false;
    int actions = 0;
};

/// Names each card by its section and item, as in "0.8".
struct Cards : CollectionSource
{
    int numberOfSections() const override { return int(counts.size()); }
    int numberOfItems(int section) const override { return counts[section]; }
    // The card gets its name in configureItem() and not here, because one card serves several
    // paths while the view scrolls.
    LXCollectionViewItem* makeItem() override { return ++made, new Card; }
    void configureItem(LXCollectionViewItem& item, IndexPath path) override
    {
        item.setAccessibleName(QString("%1.%2").arg(path.section).arg(path.item));
    }

    QList<int> counts;
    int made = 0;
};

// The tests work with a step of 110 from card to card, which is 100 plus a gap of 10. Four cards
// take 430 and a fifth would need 540, so 490 holds four in a row.
constexpr CollectionFlowLayout::Metrics metrics{.itemSize = {100, 100}};

class Collection : public testing::Test
{
protected:
    /// Four cards to a row, between two buttons.
    void show(QList<int> counts, CollectionFlowLayout* layout = new CollectionFlowLayout(metrics),
              StackViewController* page = nullptr)
    {
        // The counts must be in place before the view is given its data source below.
        cards.counts = std::move(counts);
        auto* column = new QVBoxLayout(&window);
        column->setContentsMargins({});
        column->addWidget(new BasicButton("Before"));
        view = new LXCollectionView(layout);
        // The pointer is used as a yes or no: inside a page the view takes its full height and
        // leaves the scrolling to the page.
        view->setGrowsToFit(page);
        view->setDataSource(&cards);
        if (page)
            page->addItem(view);
        column->addWidget(page ? static_cast<QWidget*>(page) : view);
        column->addWidget(new BasicButton("After"));
        window.resize(490, 330);
        showAndActivate(window);
    }

    Card* card(int item) const { return static_cast<Card*>(view->itemAt({item, 0})); }

    void startAt(IndexPath path)
    {
        // Selecting comes first, because the next call focuses the selected card and falls back to
        // the first one.
        view->selectAndScroll(path);
        view->focusCurrentOrFirst();
    }

    // Declared before the window, so the source outlives the view that points to it.
    Cards cards;
    QWidget window;
    LXCollectionView* view = nullptr;
};

} // namespace

TEST_F(Collection, KeysMoveByCardRowAndSection)
{
    struct Move
    {
        QList<int> counts;
        IndexPath from;
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        const char* to;
    };
    const Qt::KeyboardModifiers shift = Qt::ShiftModifier;
    // Ten cards lie as 0 to 3, 4 to 7 and 8 to 9. Down from 1 gives 5. Down from 8, in the last
    // row, goes to the last card, and Up from 2, in the first row, to card 0. In the cases with
    // three sections, moves pass over the empty middle one.
    const QList<Move> moves{
        {{10}, {0}, Qt::Key_Right, {}, "0.1"},        {{10}, {4}, Qt::Key_Left, {}, "0.3"},
        {{10}, {3}, Qt::Key_Tab, {}, "0.4"},          {{10}, {3}, Qt::Key_Backtab, shift, "0.2"},
        {{10}, {1}, Qt::Key_Down, {}, "0.5"},         {{10}, {8}, Qt::Key_Down, {}, "0.9"},
        {{10}, {9}, Qt::Key_Down, {}, "0.9"},         {{10}, {0}, Qt::Key_Down, shift, "0.8"},
        {{10}, {2}, Qt::Key_Up, {}, "0.0"},           {{10}, {0}, Qt::Key_Up, {}, "0.0"},
        {{10}, {9}, Qt::Key_Tab, {}, "After"},        {{10}, {0}, Qt::Key_Left, {}, "Before"},
        {{3, 0, 6}, {2}, Qt::Key_Right, {}, "2.0"},   {{3, 0, 6}, {0, 2}, Qt::Key_Left, {}, "0.2"},
        {{3, 0, 6}, {1}, Qt::Key_Down, shift, "2.0"}, {{3, 0, 6}, {5, 2}, Qt::Key_Up, shift, "0.0"},
    };
    show({});
    for (const Move& move : moves) {
        cards.counts = move.counts;
        view->reloadData();
        startAt(move.from);
        pressKey(move.key, move.modifiers);
        // The reference points into the list itself, so the subtraction gives the position of the
        // failing case.
        EXPECT_EQ(focusedName(), move.to) << "move " << &move - moves.constData();
    }
}

TEST_F(Collection, IsOneTabStopWhoseCardsActAndShowTheirFocus)
{
    show({2});
    QList<bool> exits;
    QObject::connect(view, &LXCollectionView::unhandledTab, [&](bool forward) { exits << forward; });
    findNamed("Before")->setFocus();
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(card(0)->looksFocused);
    pressKey(Qt::Key_Return);
    pressKey(Qt::Key_Space);
    EXPECT_EQ(card(0)->actions, 2);

    // Focus on a control inside a card counts as focus on that card, and the highlight moves
    // along.
    card(1)->menuButton->setFocus();
    EXPECT_FALSE(card(0)->looksFocused);
    EXPECT_TRUE(card(1)->looksFocused);
    pressKey(Qt::Key_Tab);
    // Card 1 is the last one, so this Tab leaves the view. The signal reports true for forwards,
    // and the selection is cleared.
    EXPECT_EQ(exits, QList{true});
    EXPECT_FALSE(card(1)->looksFocused);
    EXPECT_FALSE(view->selectedIndexPath());
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(card(1)->looksFocused);
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Before");
}

TEST_F(Collection, MakesOnlyTheCardsInSightAndKeepsTheFocusedOne)
{
    show({2000});
    startAt({1});
    for (QScrollBar* bar = view->verticalScrollBar(); bar->value() < bar->maximum();)
        bar->setValue(bar->value() + 333);
    EXPECT_TRUE(isShowing("0.1999"));
    EXPECT_LE(cards.made, 21);
    EXPECT_EQ(focusedName(), "0.1");

    startAt({1500});
    cards.counts = {3};
    view->reloadData();
    // Card 1500 no longer exists, so the focus goes to the last card that does, and the view
    // returns to the top.
    EXPECT_EQ(focusedName(), "0.2");
    EXPECT_EQ(card(0)->pos(), QPoint());
}

TEST_F(Collection, InAPageThatScrollsItStillMakesOnlyTheCardsInSight)
{
    auto* page = new StackViewController;
    show({2000}, new CollectionFlowLayout(metrics), page);
    drainEvents();
    // 2000 cards make 500 rows of 110, less the gap after the last: 54990. With a view this tall
    // its own size no longer tells which cards are in sight.
    EXPECT_EQ(view->height(), 500 * 110 - 10);

    startAt({1000});
    EXPECT_FALSE(card(1001)->visibleRegion().isEmpty());
    EXPECT_LE(cards.made, 21);
}

TEST_F(Collection, APagedRowScrollsByItsWidthFadesCutCardsAndMirrors)
{
    auto* layout = new PagedItemsFlowLayout(metrics);
    show({12}, layout);
    // Card 4 runs from 440 to 540, so half of it lies beyond the width of 490.
    EXPECT_DOUBLE_EQ(qobject_cast<QGraphicsOpacityEffect*>(card(4)->graphicsEffect())->opacity(), 0.5);
    EXPECT_FALSE(layout->hasPreviousPage());

    layout->scrollToNextPage();
    // One page is the view's full width: 550 - 490 = 60. The twelve cards are 1310 wide, so the
    // next page stops at 820 and not at 980.
    EXPECT_EQ(card(5)->x(), 5 * 110 - 490);
    layout->scrollToNextPage();
    EXPECT_FALSE(layout->hasNextPage());

    window.setLayoutDirection(Qt::RightToLeft);
    // At the end of the row card 11 touches the right edge, at 390 to 490. Mirrored, it has to
    // touch the left one.
    EXPECT_EQ(card(11)->x(), 0);
}
