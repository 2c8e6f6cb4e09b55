#include "praxion/view/pdf/PdfRows.h"

#include <algorithm>
#include <limits>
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

double overlapDown(const QRectF& one, const QRectF& other)
{
    return std::min(one.bottom(), other.bottom()) - std::max(one.top(), other.top());
}

/// Raised and lowered signs continue a line too, and accents, which only touch it. What goes back to the
/// line's start, as the second line beside a large initial does, begins another.
bool continuesAcross(const QRectF& row, const QRectF& run)
{
    const auto [smaller, larger] = std::minmax({row.height(), run.height()});
    const double overlap = overlapDown(row, run);
    if (run.center().x() < row.left())
        return overlap > smaller / 4;
    if (run.left() > row.right() && overlap > 0)
        return true;
    const double leastOverlap = smaller < larger / 2 ? -std::min(larger / 4, smaller) : smaller / 4;
    return overlap > leastOverlap && run.left() > row.right() - 3 * smaller - larger;
}

/// A single letter doesn't tell whether it is turned, nor does a bracket.
bool continues(const QRectF& row, const QRectF& run)
{
    if (PdfRows::isUpright(row) && run.width() < 2 * row.width()
        && continuesAcross(transposed(row), transposed(run)))
        return true;
    constexpr double tallestSign = 60;
    const bool isRowTurned = PdfRows::isUpright(row) && row.height() > tallestSign;
    const bool isRunTurned = PdfRows::isUpright(run) && run.height() > 4 * row.height();
    return !isRowTurned && !isRunTurned && continuesAcross(row, run);
}

/// Level, and closer than two columns are: a long numerator may stand between a row and `other`, as part of
/// all that came `since`.
bool areBeside(const QRectF& row, const QRectF& other, const QRectF& since)
{
    if (PdfRows::isUpright(row) != PdfRows::isUpright(other))
        return false;
    if (PdfRows::isUpright(row))
        return areBeside(transposed(row), transposed(other), transposed(since));
    const double reach = (row.height() + other.height()) / 2;
    const QRectF& next = since.left() > row.right() ? since : other;
    return overlapDown(row, other) > std::min(row.height(), other.height()) / 4
           && row.left() - reach < next.right() && next.left() - reach < row.right();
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
        m_rows.last().append({run});
        joinStacked();
    }
}

/// A formula is read down its fractions and limits before it goes on beside them.
void PdfRows::joinStacked()
{
    constexpr int mostParts = 4;
    const int last = size() - 1;
    int first = last;
    QRectF since = m_rows.last().box;
    for (int row = last - 1; row >= 0 && row > last - mostParts; --row) {
        if (areBeside(m_rows.at(row).box, m_rows.last().box, since))
            first = row;
        since |= m_rows.at(row).box;
    }
    for (int row = first + 1; row <= last; ++row)
        m_rows[first].append(m_rows.at(row).runs);
    m_rows.resize(first + 1);
}

void PdfRows::Row::append(const QList<QRectF>& more)
{
    runs += more;
    box = boxWithoutInitial(runs);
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

std::optional<int> PdfRows::rowBelow(QPointF corner) const
{
    constexpr double reach = 3; // in lines
    const auto isBelow = [corner](const Row& row) {
        return row.box.top() >= corner.y() && row.box.right() > corner.x();
    };
    double lowest = std::numeric_limits<double>::infinity();
    for (const Row& row : m_rows) {
        if (isBelow(row))
            lowest = std::min(lowest, row.box.top() + reach * row.box.height());
    }
    const auto found =
        std::ranges::find_if(m_rows, [&](const Row& row) { return isBelow(row) && row.box.top() <= lowest; });
    return found == m_rows.end() ? std::nullopt : std::optional(int(found - m_rows.begin()));
}

bool PdfRows::isLevel(int row, QPointF point) const
{
    constexpr double slack = 0.25; // which fills the space between lines
    const QRectF& box = m_rows.at(row).box;
    return isUpright(box) ? gapTo(point.x(), box.left(), box.right()) <= slack * box.width()
                          : gapTo(point.y(), box.top(), box.bottom()) <= slack * box.height();
}

QList<int> PdfRows::indented() const
{
    constexpr double deepest = 4; // in heights of a line
    const auto isFurtherIn = [](const QRectF& row, const QRectF& neighbour) {
        const double indent = (row.left() - neighbour.left()) / row.height();
        return indent > 0.5 && indent < deepest
               && gapTo(neighbour.center().y(), row.top(), row.bottom()) < 2 * row.height();
    };
    QList<int> found;
    for (int row = 1; row + 1 < size(); ++row) {
        const QRectF& box = m_rows.at(row).box;
        if (isFurtherIn(box, m_rows.at(row - 1).box) && isFurtherIn(box, m_rows.at(row + 1).box))
            found.append(row);
    }
    return found;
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
