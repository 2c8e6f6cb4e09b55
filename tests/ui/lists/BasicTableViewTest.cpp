/*
 * Tests a list that makes row widgets on demand from plain values. The fixture sets it between two
 * buttons in a window of fixed size and gives it two functions: one turns a value into a key, the
 * other builds its row. Tests feed it values through updateContent(), drive it with keys, pointer
 * or scroll bar, and look at focus, selection, positions and the number of rows made. Changes can
 * take effect through posted events, so many checks come after drainEvents().
 */
#include "ui/lists/BasicTableView.h"

#include "core/Colors.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/buttons/BasicButton.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Driving.h"

#include <QHBoxLayout>
#include <QLineEdit>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

#include <numeric>

class Table : public testing::Test
{
protected:
    Table()
    {
        auto* column = new QVBoxLayout(&m_window);
        column->addWidget(new BasicButton("Before"));
        column->addWidget(m_table);
        column->addWidget(new BasicButton("After"));
        // The text made from a number is the key by which the list recognises an item after an
        // update. The row builder ignores its first argument.
        m_table->configure<int>([](int number) { return QString::number(number); },
                                [this](int, int number) { return makeRow(number); });
        m_window.setFixedSize(300, 400);
        showAndActivate(m_window);
        findNamed("Before")->setFocus();
    }

    /// Odd rows are higher; a negative number makes a row without controls.
    BasicTableCellView* makeRow(int number)
    {
        ++m_rowsMade;
        auto* cell = new BasicTableCellView;
        // Even numbers give 50 and odd ones 70, -1 included, since -1 % 2 is -1 and so counts as
        // true. Row 2 thus starts at 50 + 70 = 120.
        cell->setFixedHeight(number % 2 ? 70 : 50);
        // The number is captured by value, so m_pressed records which item was pressed whatever
        // row it has by then.
        QObject::connect(cell, &BasicView::pressed, [this, number] { m_pressed << number; });
        if (number < 0)
            return cell;
        auto* row = new QHBoxLayout(cell);
        const QList<QWidget*> controls{new BasicButton(QString("Open %1").arg(number)),
                                       new BasicButton(QString("Remove %1").arg(number))};
        for (QWidget* control : controls)
            row->addWidget(control);
        // These are the controls that the keyboard reaches. A row that returned earlier has none
        // and can be pressed only as a whole.
        cell->setItemsResponders(controls);
        return cell;
    }

    void fill(int count)
    {
        std::vector<int> numbers(count);
        std::iota(numbers.begin(), numbers.end(), 0);
        m_table->updateContent(numbers);
        drainEvents();
    }

    // Declared before the window, so the clock exists when the widgets are built and is still
    // there while they are destroyed.
    ManualScheduler m_clock;
    int m_rowsMade = 0;
    QList<int> m_pressed;
    QWidget m_window;
    BasicTableView* m_table = new BasicTableView;
};

TEST_F(Table, TheRowUnderAPointerThatRestsIsAnotherOneAfterScrolling)
{
    fill(20);
    const auto isHovered = [this](int row) { return m_table->viewAtRow(row)->isHovered(); };
    const QPoint pointer = m_table->mapTo(&m_window, QPoint(4, 20));
    // The real cursor is moved as well as the event sent, so the list finds the same place
    // whichever of the two it consults.
    QCursor::setPos(m_window.mapToGlobal(pointer));
    QTest::mouseMove(m_window.windowHandle(), pointer);
    ASSERT_TRUE(isHovered(0));

    // The pointer stays at height 20, which is now 60 in the content and so in row 1 (50 to 120).
    // The last 10 of row 0 remain in sight, so its view can still be asked.
    m_table->verticalScrollBar()->setValue(40); // a row is 50 high
    drainEvents();
    EXPECT_FALSE(isHovered(0));
    EXPECT_TRUE(isHovered(1));
}

TEST_F(Table, MakesOnlyTheRowsInSightAndKeepsTheFocusedOne)
{
    fill(10'000);
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_End);
    drainEvents();
    EXPECT_EQ(focusedName(), "Open 9999");
    // The full 70 must be visible, so End has to bring the whole last row into sight and not just
    // its top.
    EXPECT_EQ(m_table->viewAtRow(9999)->visibleRegion().boundingRect().height(), 70);

    m_table->verticalScrollBar()->setValue(0);
    drainEvents();
    EXPECT_EQ(focusedName(), "Open 9999");
    // Exact, although the list came back from the far end without having measured the rows
    // between.
    EXPECT_EQ(m_table->viewAtRow(2)->y(), 120);
    EXPECT_LT(m_rowsMade, 30);
    // findChildren() returns the rows in child order. The focused row, kept far below the others,
    // must therefore also come last among the children.
    const auto stacked = m_table->findChildren<BasicTableCellView*>();
    EXPECT_TRUE(std::ranges::is_sorted(stacked, {}, &QWidget::y)) << "screen readers follow this order";
    EXPECT_LT(m_table->findChildren<BasicTableCellView*>().size(), 10);
}

TEST_F(Table, RowsThatAHiddenListMakesArePaintedOnceItShows)
{
    fill(20);
    Shadow{.color = Colors::black20, .radius = 4}.applyTo(findNamed("Before"));
    // Out of the layout, the list keeps the sizes given to it below. It remains a child of the
    // window.
    m_table->parentWidget()->layout()->removeWidget(m_table);
    m_table->hide();
    m_table->resize(280, 100);
    drainEvents();
    // Growing from 100 to 300 while hidden calls for more rows that cannot be painted yet. Rows 0
    // to 4 are 290 high together, so the loop below looks at rows that fit.
    m_table->resize(280, 300);
    m_window.grab();
    m_table->show();
    drainEvents();
    for (int row = 0; row < 5; ++row)
        EXPECT_TRUE(m_table->viewAtRow(row)->updatesEnabled()) << row;
}

TEST_F(Table, ArrowsChangeRowsAndTabPassesThroughOneRow)
{
    fill(3);
    // Tab returns to the control that last had the focus in the row: "Remove 1" after leaving
    // forwards, "Open 1" after leaving backwards. Up in the first row changes nothing.
    const std::pair<Qt::Key, QString> steps[] = {
        {Qt::Key_Tab, "Open 0"},    {Qt::Key_Up, "Open 0"},      {Qt::Key_Down, "Open 1"},
        {Qt::Key_Tab, "Remove 1"},  {Qt::Key_Tab, "After"},      {Qt::Key_Tab, "Before"},
        {Qt::Key_Tab, "Remove 1"},  {Qt::Key_Backtab, "Open 1"}, {Qt::Key_Backtab, "Before"},
        {Qt::Key_Backtab, "After"}, {Qt::Key_Backtab, "Open 1"},
    };
    for (const auto& [key, focused] : steps) {
        pressKey(key);
        // An assertion, because each step starts where the one before it ended.
        ASSERT_EQ(focusedName(), focused);
    }
    for (BasicTableCellView* cell : m_table->findChildren<BasicTableCellView*>())
        EXPECT_EQ(cell->isSelected.value(), cell == m_table->viewAtRow(1));
}

TEST_F(Table, SkipsALeadingRowWithoutControlsWhichCanStillBePressed)
{
    m_table->updateContent(QList{-1, 4});
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Open 4");
    pressKey(Qt::Key_Up);
    // Up has selected the row without controls, so Return presses the row itself and -1 is
    // recorded first.
    pressKey(Qt::Key_Return);
    click(m_table->viewAtRow(1));
    EXPECT_EQ(m_pressed, (QList{-1, 4}));
    EXPECT_EQ(m_table->selectedRow(), 1);
    EXPECT_EQ(m_table->indexOfItem(4), 1);
    // The text equals the key of 4 but has another type than the items, so it must not match.
    EXPECT_EQ(m_table->indexOfItem(QString("4")), -1);
}

TEST_F(Table, AnUpdateKeepsTheSelectionTheScrollPlaceAndADraftThatIsOutOfSight)
{
    using Deck = std::pair<QString, QString>;
    // The first string is the key and the second is content. A deck that moves or is renamed is
    // still the same item.
    m_table->configure<Deck>(&Deck::first, [](int, const Deck& deck) {
        auto* cell = new BasicTableCellView;
        QWidget* control = deck.first == "3" ? static_cast<QWidget*>(new QLineEdit) : new BasicButton("Open");
        control->setAccessibleName(deck.second);
        (new QHBoxLayout(cell))->addWidget(control);
        cell->setItemsResponders({control});
        return cell;
    });
    QList<Deck> decks;
    for (int i = 0; i < 200; ++i)
        decks << Deck{QString::number(i), QString("Deck %1").arg(i)};
    m_table->updateContent(decks);
    // The guarded pointers here and below turn null if the list deletes the widgets, which the
    // test asserts against later.
    const QPointer field = findNamed<QLineEdit>("Deck 3");
    QTest::keyClicks(field, "draft");
    const QPointer selected = m_table->selectRow(100);
    const int place = selected->y();

    decks[3].second = "Changed elsewhere";
    decks[99].second = "Renamed";
    // Everything moves down by one: deck 100 to row 101, the draft's deck to row 4. The selected
    // row must still stay at the same height on screen, so the scroll value has to grow by the new
    // row.
    decks.prepend({"new", "New deck"});
    m_table->updateContent(decks);
    drainEvents();

    EXPECT_EQ(m_table->selectedRow(), 101);
    EXPECT_EQ(focusedName(), "Deck 100");
    ASSERT_TRUE(selected && field);
    EXPECT_EQ(selected->y(), place);
    EXPECT_TRUE(isShowing("Renamed"));
    // Rebuilding this row for its new name would have thrown away the typed text.
    EXPECT_EQ(field->text(), "draft");

    // Hiding the field ends the editing, after which the row may be rebuilt with the new name.
    field->hide();
    m_table->scrollToRow(4);
    EXPECT_TRUE(isShowing("Changed elsewhere")) << "the change waited for the editor to close";
}

TEST_F(Table, ARowMayEmptyTheListWhichKeepsTheFocusAndReportsItsHeightTwice)
{
    fill(2);
    EXPECT_EQ(m_table->fittingHeight(), 120);
    QSignalSpy heights(m_table, &BasicTableView::resized);
    // The handler empties the list while the pressed button inside it is still sending its signal,
    // so the list must not destroy that row at once.
    QObject::connect(findNamed<BasicButton>("Open 0"), &BasicButton::pressed,
                     [this] { m_table->updateContent(QList<int>()); });
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Space);
    m_clock.advance(1s);

    // Both reports carry 0, the height of the empty list.
    EXPECT_EQ(heights, (QList<QVariantList>{{0}, {0}}));
    EXPECT_EQ(m_table->selectedRow(), -1);
    EXPECT_TRUE(m_table->hasFocus());
    EXPECT_EQ(m_table->selectRow(0), nullptr);
}
