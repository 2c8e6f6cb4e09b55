/*
 * Drives an outline of 1000 chapters with three sections each, by keyboard, mouse and scroll bar,
 * on a clock that the tests advance by hand. The fixture fills the model, puts the outline between
 * two buttons and builds the row widgets through makeRow(). Tests then compare the focused
 * control, the selected row and the row positions. Row numbers count visible rows, so they shift
 * as chapters unfold.
 */
#include "ui/lists/BasicOutlineView.h"

#include "ui/buttons/BasicButton.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/ControlTest.h"

#include <QScrollBar>
#include <QStandardItemModel>

namespace {

constexpr int rowHeight = 48; // not the outline's estimate

class Outline : public ControlTest
{
protected:
    void SetUp() override
    {
        ControlTest::SetUp();
        // Unfolded, a chapter takes four rows: chapter n is at row 4n and its section s at 4n + 1
        // + s. Section 999.2 is therefore row 3996 + 3 = 3999, the last of 4000.
        for (int chapter = 0; chapter < 1000; ++chapter) {
            auto* item = new QStandardItem(QString("Chapter %1").arg(chapter));
            for (int section = 0; section < 3; ++section)
                item->appendRow(new QStandardItem(QString("Section %1.%2").arg(chapter).arg(section)));
            model.appendRow(item);
        }
        before = add<BasicButton>("Before");
        outline = add<BasicOutlineView>();
        add<BasicButton>("After");
        outline->setModel(&model, [this](const QModelIndex& item) { return makeRow(item); });
        // The focus starts just before the outline, so the first Tab of a test enters it.
        before->setFocus();
    }

    // The index is persistent because the toggle handler keeps it for as long as the row lives; a
    // plain QModelIndex could go stale when the model changes.
    BasicTableCellView* makeRow(const QPersistentModelIndex& item)
    {
        auto* row = new BasicTableCellView;
        auto* disclosure = new DisclosureButton;
        auto* title = new BasicButton(item.data().toString());
        auto* layout = new QHBoxLayout(row);
        layout->addWidget(disclosure);
        layout->addWidget(title);
        row->setFixedHeight(rowHeight);
        row->setItemsResponders({disclosure, title});
        disclosure->setAccessibleName("Toggle " + item.data().toString());
        // Sections have no children, so their toggle is hidden and the title is the control that
        // takes the focus. That is why tests expect "Section 999.2" there but "Toggle Chapter 0"
        // for a chapter.
        disclosure->setVisible(model.hasChildren(item));
        QObject::connect(disclosure, &BasicButton::pressed, row, [this, item] { outline->toggleItem(item); });
        return row;
    }

    QString press(Qt::Key key)
    {
        pressKey(key);
        return focusedName();
    }

    QStandardItemModel model;
    BasicButton* before = nullptr;
    BasicOutlineView* outline = nullptr;
};

TEST_F(Outline, TabEntersAtTheSelectedRowGoesThroughItsControlsAndLeaves)
{
    EXPECT_EQ(press(Qt::Key_Tab), "Toggle Chapter 0");
    EXPECT_EQ(outline->selectedRow(), 0);
    EXPECT_EQ(press(Qt::Key_Down), "Toggle Chapter 1");
    EXPECT_FALSE(outline->viewAtRow(0)->isSelected.value());
    EXPECT_TRUE(outline->viewAtRow(1)->isSelected.value());
    EXPECT_EQ(press(Qt::Key_Tab), "Chapter 1");
    EXPECT_EQ(press(Qt::Key_Tab), "After");
    EXPECT_EQ(press(Qt::Key_Tab), "Before");
    // Coming back enters at the first control of the selected row, not at the title from which Tab
    // left it.
    EXPECT_EQ(press(Qt::Key_Tab), "Toggle Chapter 1");
    EXPECT_EQ(press(Qt::Key_Backtab), "Before");
}

TEST_F(Outline, MakesOnlyTheRowsInSightAndReachesTheLastOne)
{
    outline->expandAll();
    EXPECT_EQ(outline->rowCount(), 4000);
    EXPECT_FALSE(outline->selectRow(4000));
    press(Qt::Key_Tab);
    EXPECT_EQ(press(Qt::Key_End), "Section 999.2");
    EXPECT_EQ(outline->viewAtRow(3999)->geometry().bottom(), outline->viewport()->rect().bottom());
    // The two extra rows allow for one cut off at the top edge and one at the bottom.
    EXPECT_LE(outline->findChildren<BasicTableCellView*>().size(), outline->height() / rowHeight + 2);

    const int page = outline->viewport()->height() / rowHeight;
    press(Qt::Key_PageUp);
    EXPECT_NEAR(outline->selectedRow(), 3999 - page, 1);
    press(Qt::Key_PageDown);
    // The first Page Down may already reach the end; the second has to stop at the last row.
    EXPECT_EQ(press(Qt::Key_PageDown), "Section 999.2");

    // Row 3999 is now far out of sight, yet it must keep its widget, or the focus would be lost
    // with it.
    outline->verticalScrollBar()->setValue(0);
    drainEvents();
    EXPECT_EQ(focusedName(), "Section 999.2");
}

TEST_F(Outline, ExpandingTakesHalfASecondTurnsTheChevronAndKeepsTheRowInPlace)
{
    outline->verticalScrollBar()->setValue(20);
    const int top = outline->viewAtRow(1)->y();
    auto* chevron = findNamed<DisclosureButton>("Toggle Chapter 1");
    // Measures the space between chapter 1 and chapter 2: 0 when folded, 3 * 48 = 144 when
    // unfolded. The row is looked up anew at each call, since the outline may have replaced it.
    const auto gapBelow = [&] { return findNamed("Chapter 2")->parentWidget()->y() - top - rowHeight; };

    // A double click has to count as one toggle. If both presses toggled, the chapter would end up
    // folded again.
    doubleClick(chevron);
    scheduler.advance(256ms);
    EXPECT_NEAR(chevron->angle(), 90, 10);
    EXPECT_NEAR(gapBelow(), 1.5 * rowHeight, 16);
    // 256 + 244 makes the full 500 ms, so the end values must be exact here, while the halfway
    // ones have a tolerance.
    scheduler.advance(244ms);
    EXPECT_EQ(chevron->angle(), 180);
    EXPECT_EQ(gapBelow(), 3 * rowHeight);
    EXPECT_EQ(outline->viewAtRow(1)->y(), top);

    const Job collapse = outline->toggleItem(model.index(1, 0));
    scheduler.advance(499ms);
    EXPECT_TRUE(collapse.isRunning());
    scheduler.advance(1ms);
    EXPECT_FALSE(collapse.isRunning());
    EXPECT_FALSE(chevron->isOn());
    EXPECT_EQ(chevron->angle(), 0);
    EXPECT_EQ(gapBelow(), 0);
}

TEST_F(Outline, FocusSurvivesAReloadAndPassesToTheChapterThatFoldsOverIt)
{
    outline->expand(model.index(0, 0));
    outline->selectRow(2);
    // Row 2 is Section 0.1, the child at index 1. Its title was fixed when makeRow() built it, so
    // the new text needs a new row, and the focus has to move over to that.
    model.item(0)->child(1)->setText("Renamed");
    drainEvents();
    EXPECT_EQ(focusedName(), "Renamed");

    outline->collapseAll();
    EXPECT_EQ(focusedName(), "Toggle Chapter 0");
}

TEST_F(Outline, TheModelMayBeEmptiedDuringAnAnimation)
{
    outline->selectRow(0);
    outline->expandAnimated(model.index(0, 0));
    scheduler.advance(100ms);
    // Rows and indexes vanish 100 ms into the animation. The second that follows runs past its
    // planned end, so a step that still used them would show up here.
    model.clear();
    scheduler.advance(1s);
    EXPECT_EQ(outline->selectedRow(), -1);
    EXPECT_TRUE(outline->findChildren<BasicTableCellView*>().isEmpty());
    EXPECT_EQ(press(Qt::Key_Tab), "After");
}

} // namespace
