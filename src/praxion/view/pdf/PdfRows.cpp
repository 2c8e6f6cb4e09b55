#include "praxion/view/pdf/PdfRows.h"

#include <algorithm>
#include <numeric>

namespace {

double gapTo(double place, double start, double end)
{
    return std::max({start - place, place - end, 0.0});
}

QRectF transposed(const QRectF& box)
{
    return {box.y(), box.x(), box.height(), box.width()};
}

/// Raised and lowered signs continue a line too, and accents, which only touch it. What goes back to the
/// line's start, as the second line beside a large initial does, begins another.
bool continuesAcross(const QRectF& row, const QRectF& run)
{
    const auto [smaller, larger] = std::minmax({row.height(), run.height()});
    const double slack = 3 * smaller + larger;
    const double overlap = std::min(row.bottom(), run.bottom()) - std::max(row.top(), run.top());
    const double leastOverlap = smaller < larger / 2 ? -larger / 4 : smaller / 4;
    return overlap > leastOverlap && (run.left() > row.right() - slack || run.center().x() < row.left());
}

bool continues(const QRectF& row, const QRectF& run)
{
    if (PdfRows::isUpright(row) && PdfRows::isUpright(run))
        return continuesAcross(transposed(row), transposed(run));
    const bool isBesideTurned = PdfRows::isUpright(run) && run.height() > 4 * row.height();
    return !isBesideTurned && continuesAcross(row, run);
}

/// A large initial would otherwise reach into the next line.
QRectF boxWithoutInitial(const QList<QRectF>& runs)
{
    constexpr double tallest = 1.75;
    QRectF others;
    for (const QRectF& run : runs.sliced(1))
        others |= run;
    const bool isInitial =
        others.width() > 2 * runs.first().width() && runs.first().height() > tallest * others.height();
    return isInitial ? others : others | runs.first();
}

} // namespace

PdfRows::PdfRows(const std::vector<QRectF>& runs)
{
    for (const QRectF& run : runs) {
        if (run.isEmpty())
            continue;
        if (m_rows.isEmpty() || !continues(m_rows.last().box, run))
            m_rows.append(Row());
        m_rows.last().box |= run;
        m_rows.last().runs.append(run);
    }
    for (Row& row : m_rows)
        row.box = boxWithoutInitial(row.runs);
}

QPointF PdfRows::Row::nearest(QPointF point) const
{
    const bool isAcross = !isUpright(box);
    const QRectF run = std::ranges::min(runs, {}, [&](const QRectF& each) {
        const double across = gapTo(point.x(), each.left(), each.right());
        const double down = gapTo(point.y(), each.top(), each.bottom());
        return isAcross ? std::pair(across, down) : std::pair(down, across);
    });
    return !isAcross ? QPointF(run.center().x(), std::clamp(point.y(), run.top(), run.bottom()))
                     : QPointF(std::clamp(point.x(), run.left(), run.right()), run.center().y());
}

int PdfRows::rowAt(QPointF point) const
{
    QList<int> rows(m_rows.size());
    std::iota(rows.begin(), rows.end(), 0);
    return std::ranges::min(rows, {}, [&](int row) { return distance(row, point); });
}

bool PdfRows::isLevel(int row, QPointF point) const
{
    constexpr double slack = 0.25; // which fills the space between lines
    const QRectF& box = m_rows.at(row).box;
    return isUpright(box) ? gapTo(point.x(), box.left(), box.right()) <= slack * box.width()
                          : gapTo(point.y(), box.top(), box.bottom()) <= slack * box.height();
}

/// A step out of the row's column weighs more than one past the row's end, and one off the line more still.
double PdfRows::distance(int row, QPointF point) const
{
    constexpr double offLineWeight = 4;
    constexpr double pastEndWeight = 0.05;
    const QRectF& box = m_rows.at(row).box;
    const double across = gapTo(point.x(), box.left(), box.right());
    const double down = gapTo(point.y(), box.top(), box.bottom());
    if (isUpright(box))
        return across * offLineWeight + down;
    const QRectF column = columnAround(row);
    return down * offLineWeight + gapTo(point.x(), column.left(), column.right()) + across * pastEndWeight;
}

/// With the lines right above and below it that it shares a column with.
QRectF PdfRows::columnAround(int row) const
{
    constexpr int reach = 2;
    const QRectF& own = m_rows.at(row).box;
    const double near = 2 * own.height();
    QRectF column = own;
    for (const int step : {-1, 1}) {
        for (int other = row + step; other >= 0 && other < m_rows.size() && std::abs(other - row) <= reach;
             other += step) {
            const QRectF& box = m_rows.at(other).box;
            if (isUpright(box) || !column.adjusted(0, -near, 0, near).intersects(box))
                break;
            column |= box;
        }
    }
    return column;
}
