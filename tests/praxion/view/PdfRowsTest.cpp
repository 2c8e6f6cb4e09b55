#include "praxion/view/pdf/PdfRows.h"

#include <gtest/gtest.h>

namespace {

/// A line of text at 10 points, whose top is at `y`.
QRectF line(double left, double right, double y)
{
    return {QPointF(left, y), QPointF(right, y + 8)};
}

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
    EXPECT_TRUE(rows.isLevel(2, {500, 128}));
    EXPECT_FALSE(rows.isLevel(2, {500, 118}));
}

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
    EXPECT_EQ(rows.at(0).nearest({500, 104}), QPointF(290, 104));
}

} // namespace
