#include "features/reader/ReaderFixture.h"

#include <QApplication>

namespace {

using ReaderTabOrderTest = ReaderFixture;

// A web view moves to the end of its window's focus chain as it loads.
TEST_F(ReaderTabOrderTest, ThePageLiesBetweenTheContentsAndTheNavigationBar)
{
    open(addTitle());
    findNamed("Add Bookmark")->setFocus();
    drainEvents();
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(view().isAncestorOf(QApplication::focusWidget())) << focusedName().toStdString();

    findNamed("More Options")->setFocus();
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Book cover for Tides");
}

} // namespace
