#include "formats/pdf/columns/RecognisedColumns.h"

#include "formats/pdf/columns/Gutter.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

namespace formats {
namespace {

/// Whether `line` begins a column to the right of the one that `last` ends.
bool beginsNextColumn(const PageLine& line, const PageLine& last)
{
    return line.isPlain() && last.isPlain() && line.turns == last.turns
           && line.box.left() - last.box.right() > widestBlank * line.size
           && line.box.bottom() < last.box.top();
}

/// The leftmost line of the column that begins at `top`, maybe with a short one far to the right.
const PageLine& leftmostFrom(const std::vector<PageLine>& lines, size_t top)
{
    const auto first = lines.begin() + std::ptrdiff_t(top);
    const double left = std::prev(first)->box.right();
    const auto endsColumn = [=](const PageLine& line, const PageLine& next) {
        return next.box.left() < left || next.box.bottom() < line.box.top();
    };
    const auto last = std::adjacent_find(first, lines.end(), endsColumn);
    const auto end = last == lines.end() ? last : std::next(last);
    return *std::min_element(first, end, [](const PageLine& one, const PageLine& other) {
        return one.box.left() < other.box.left();
    });
}

/// The lines of two columns, which follow one another in the file, though not all in their order.
class ColumnsBeside
{
public:
    /// Around the line at `top`, which begins the right column, and the one before, which is on the left.
    ColumnsBeside(const std::vector<PageLine>& lines, size_t top)
        : m_lines(lines), m_first(top - 1), m_end(top + 1),
          m_gutter(lines[top - 1], leftmostFrom(lines, top), leastRoom), m_left(lines[top - 1].box),
          m_right(lines[top].box)
    {
        while (m_first > 0 && takesIn(m_lines[m_first - 1], m_lines[m_first]))
            --m_first;
        takeInJoinedLine();
        while (m_end < m_lines.size() && takesIn(m_lines[m_end], m_lines[m_end - 1]))
            ++m_end;
    }

    size_t first() const { return m_first; }
    size_t count() const { return m_end - m_first; }
    bool isOnLeft(const PageLine& line) const { return m_gutter.isRightOf(line); }

private:
    static constexpr double leastRoom = 0.5; // since columns may have been scanned askew

    /// Takes in a line that goes on in the column of its `neighbour`, or stands beside the other one.
    bool takesIn(const PageLine& line, const PageLine& neighbour)
    {
        if (!line.isPlain())
            return true;
        if (!m_gutter.isLeftBy(line))
            return false;
        const bool isLeft = isOnLeft(line), isBelow = &line > &neighbour;
        const QRectF& other = isLeft ? m_right : m_left;
        const double middle = line.box.center().y();
        const bool isBeside = middle > other.top() && middle < other.bottom();
        // What stands below both columns may begin on the left, too.
        const bool goesOn =
            isLeft == isOnLeft(neighbour) && (!isLeft || !isBelow || isRightBelow(line, neighbour, true));
        if (isBeside || goesOn)
            (isLeft ? m_left : m_right) |= line.box;
        return isBeside || goesOn;
    }

    /// The first lines of both columns, if they were taken for one.
    void takeInJoinedLine()
    {
        constexpr double farthest = 1.3; // as a heading from its text, in sizes of its type
        bool hasLeft = false, hasRight = false;
        size_t first = m_first;
        for (; first > 0 && areLevel(m_lines[first - 1].box, m_lines[m_first - 1].box); --first) {
            const PageLine& piece = m_lines[first - 1];
            if (!piece.isPlain() || !m_gutter.isLeftBy(piece))
                return;
            const QRectF& column = isOnLeft(piece) ? m_left : m_right;
            if (column.top() - piece.box.bottom() > farthest * piece.size)
                return;
            (isOnLeft(piece) ? hasLeft : hasRight) = true;
        }
        if (hasLeft && hasRight)
            m_first = first;
    }

    const std::vector<PageLine>& m_lines;
    size_t m_first;
    size_t m_end;
    Gutter m_gutter;
    QRectF m_left;
    QRectF m_right;
};

/// Where short headings stand above both columns: there is nothing beside them, and both columns go on below,
/// side by side.
std::vector<double> headingsAbove(const std::vector<const PageLine*>& left,
                                  const std::vector<const PageLine*>& right)
{
    constexpr double leastSize = 1.1, leastGap = 1, mostUneven = 0.3; // in sizes of the text's type
    constexpr double shorter = 2.5; // likewise, as one of the columns above may be than the other
    std::vector<double> tops;
    for (size_t index = 1; index < left.size(); ++index) {
        const PageLine &last = *left[index - 1], &heading = *left[index];
        const auto isBelow = [&](const PageLine* line) { return line->box.top() > heading.box.bottom(); };
        const auto text = std::find_if(left.begin() + std::ptrdiff_t(index), left.end(), isBelow);
        const double size = text == left.end() ? heading.size : (*text)->size;
        if (heading.size < leastSize * size || heading.box.top() - last.box.bottom() < leastGap * size)
            continue;
        const auto beside = std::ranges::find_if(right, isBelow);
        if (beside == right.begin() || beside == right.end() || (*beside)->size > leastSize * size)
            continue;
        const double above = (*std::prev(beside))->box.bottom();
        if (above < heading.box.top() && last.box.bottom() - above < shorter * size
            && std::abs((*beside)->foot - (*text)->foot) < mostUneven * size)
            tops.push_back(heading.box.top());
    }
    return tops;
}

} // namespace

void partRecognisedColumns(std::vector<PageLine>& lines)
{
    for (size_t top = 1; top < lines.size(); ++top) {
        if (!beginsNextColumn(lines[top], lines[top - 1]))
            continue;
        const ColumnsBeside columns(lines, top);
        const std::span found = std::span(lines).subspan(columns.first(), columns.count());
        std::vector<const PageLine*> left, right;
        for (const PageLine& line : found) {
            if (line.isPlain())
                (columns.isOnLeft(line) ? left : right).push_back(&line);
        }
        const std::vector<double> headings = headingsAbove(left, right);
        stableSort(found, {}, [&](const PageLine& line) {
            const auto isAbove = [&](double heading) { return heading < line.box.center().y(); };
            return std::pair(std::ranges::count_if(headings, isAbove), !columns.isOnLeft(line));
        });
    }
}

} // namespace formats
