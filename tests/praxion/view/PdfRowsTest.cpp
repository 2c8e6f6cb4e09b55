/*
 * Groups the boxes of a page's text into rows and checks which row a point belongs to, which one
 * follows below it, and how many rows there are. Rectangles go in as plain coordinates in stored
 * order, and the results are row indexes, so the order of a list decides the numbers expected
 * after it.
 */
#include "praxion/view/pdf/PdfRows.h"

#include <gtest/gtest.h>

namespace {

/// A line of text at 10 points, whose top is at `y`.
QRectF line(double left, double right, double y)
{
    return {QPointF(left, y), QPointF(right, y + 8)};
}

// No two of these boxes share a row, so a row's number is its place in the list. The pointer at
// (40, 104) is nearer to the turned line, which ends at x 30, than to the text at 72, but means
// the text.
TEST(PdfRows, APointerMeansTheLineOfItsColumn)
{
    const PdfRows rows({line(72, 290, 100),
                        line(72, 290, 112),
                        line(72, 120, 124),
                        line(72, 290, 136),
                        line(310, 530, 100),
                        line(310, 530, 112),
                        line(310, 340, 124),
                        {20, 80, 10, 90}});
    const auto expectRow = [&](int row, QPointF point) {
        EXPECT_EQ(rows.rowAt(point), row) << point.x() << ", " << point.y();
    };
    expectRow(0, {40, 104});
    expectRow(2, {280, 126}); // past the end of a short last line, and not quite level
    expectRow(6, {520, 130});
    expectRow(3, {150, 160});
    expectRow(5, {310, 116});
    expectRow(7, {24, 130}); // turned by 90 degrees, in the margin
    // Being level depends on height and not on distance: row 2 spans 124 to 132, so y 128 is level
    // with it even at x 500, and 118 is not.
    EXPECT_TRUE(rows.isLevel(2, {500, 128}));
    EXPECT_FALSE(rows.isLevel(2, {500, 118}));
}

// The initial is 20 high and reaches down beside the second line, at 112 to 120, without joining
// it to the first. In the third row, the accent at 124.5 sits above a letter that starts at 126.
TEST(PdfRows, ALineIsOneRowWithItsScriptsAccentsAndLargeInitial)
{
    const QRectF initial(72, 100, 20, 20);
    const PdfRows rows({initial,
                        line(94, 200, 100),
                        {201, 98, 4, 4},
                        {206, 106, 3, 3},
                        line(212, 290, 100),
                        line(94, 290, 112),
                        {72, 126, 6, 4},
                        {73, 124.5, 4, 1},
                        line(80, 150, 124)});
    ASSERT_EQ(rows.size(), 3);
    EXPECT_EQ(rows.rowAt({200, 115}), 1);
    // A point past the row's end is drawn back to its right edge at the same height.
    EXPECT_EQ(rows.at(0).nearest({500, 104}), QPointF(290, 104));
}

// The brackets reach from 309 to 339, close to the text that ends at 308 and starts again at 345.
// The 8 boxes between those two lines make up one row, the number at the far right included.
TEST(PdfRows, ADisplayedFormulaIsOneRowAndTheTextAroundItIsNot)
{
    const PdfRows rows({line(317, 562, 300),
                        {330, 316, 14, 7}, // a fraction
                        {332, 330, 10, 7},
                        {348, 325, 7, 2},
                        {358, 309, 5, 30}, // a bracket
                        {365, 318, 14, 14},
                        {368, 334, 8, 4}, // a limit
                        {382, 309, 5, 30},
                        {552, 324, 10, 10}, // its number
                        line(317, 562, 345)});
    ASSERT_EQ(rows.size(), 3);
    EXPECT_EQ(rows.at(1).runs.size(), 8);
}

// The neighbour starts at 449, only 19 past the end of the first line and at the same height, but
// must not be joined to it.
TEST(PdfRows, ACellOfTwoLinesStaysApartFromItsNeighbour)
{
    const PdfRows rows({line(351, 430, 151), line(361, 412, 163), line(449, 531, 151), line(351, 426, 175)});
    EXPECT_EQ(rows.size(), 4);
}

// Some pieces are wider than high, so their own shape does not show that they are turned. They
// belong to the tall boxes above and below them.
TEST(PdfRows, ATurnedLineIsOneRowWithItsShortPieces)
{
    const PdfRows rows({{27, 42, 6, 42}, {26, 85, 2, 1}, {28, 89, 5, 2}, {29, 92, 1, 4}, {27, 97, 6, 30}});
    EXPECT_EQ(rows.size(), 1);
}

// Turned lines are told apart by x: 77, 111 and 127 to 128 make three rows, whatever the gaps
// along y, and the running head is the fourth.
TEST(PdfRows, ATableThatIsTurnedKeepsItsLinesApart)
{
    const PdfRows rows({line(50, 350, 45), // the running head
                        {77, 554, 6, 33},
                        {77, 193, 9, 360},
                        {111, 608, 5, 60},
                        {111, 482, 5, 70},
                        {111, 99, 5, 174},
                        {128, 428, 7, 185},
                        {127, 420, 3, 2},
                        {128, 187, 7, 121}});
    EXPECT_EQ(rows.size(), 4);
}

// Only rows of the pointer's column that start below it count. At y 90 the right column's line at
// 94 is nearer, but x 0 leads to the left one at 100. The page's number comes first in the list
// and is reached last; under it there is nothing.
TEST(PdfRows, ReadingGoesOnAtTheFirstLineBelowAndNotAtThePagesFoot)
{
    const PdfRows rows({line(300, 306, 700), // the page's number
                        line(72, 290, 100), line(72, 290, 112), line(310, 530, 94), line(310, 530, 106)});
    EXPECT_EQ(rows.rowBelow({0, 90}), 1);
    EXPECT_EQ(rows.rowBelow({0, 105}), 2);
    EXPECT_EQ(rows.rowBelow({300, 105}), 4);
    EXPECT_EQ(rows.rowBelow({0, 650}), 0);
    EXPECT_EQ(rows.rowBelow({0, 720}), std::nullopt);
}

} // namespace
