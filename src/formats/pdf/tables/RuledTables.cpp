#include "formats/pdf/tables/RuledTables.h"

#include "formats/pdf/Wording.h"
#include "formats/pdf/tables/TableRow.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <span>
#include <utility>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// Finds tables by the rules that are drawn from one side of them to the other, above their head and below it
/// and their last row. Each row then goes from left to right, and the next one begins below it on the left.
class RuledTables
{
public:
    /// `rowCount` says how many rows were found before.
    RuledTables(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits, int rowCount)
        : m_page(page), m_lines(lines), m_widths(typewriterWidths(page, habits)), m_rowCount(rowCount)
    {}

    /// Returns how many there are then.
    int mark()
    {
        for (const std::vector<QRectF>& bands : tables()) {
            std::vector<TableRow> found;
            int withCells = 0, others = 0; // bands
            bool isText = false, isListed = false;
            const std::vector<size_t> all =
                bands.empty() ? std::vector<size_t>() : linesIn(bands.front() | bands.back());
            for (const QRectF& band : bands) {
                sortRow(band);
                const std::vector<TableRow> rows = rowsIn(band, all);
                isText |= !mayBeCells(rows);
                isListed |= endsLines(rows);
                if (standBeside(rows)) {
                    found.insert(found.end(), rows.begin(), rows.end());
                    ++withCells;
                } else if (!rows.empty()) {
                    ++others;
                }
            }
            // With more than two columns, reading line by line would tear the rows apart.
            isListed = isListed && cellCount(found) <= 2 * found.size();
            if (isText || isListed || withCells < std::max(others, 2) || !hasColumns(found))
                continue;
            for (const TableRow& row : found)
                markRow(m_lines, row, ++m_rowCount);
        }
        return m_rowCount;
    }

private:
    /// Office programs draw a rule for each cell.
    std::vector<QRectF> joinedRules() const
    {
        constexpr double slack = 1.5;
        std::vector<QRectF> rules;
        for (QRectF rule : m_page.rules) {
            const auto touches = [&](const QRectF& other) {
                return std::abs(other.top() - rule.top()) < slack && other.left() < rule.right() + slack
                       && other.right() > rule.left() - slack;
            };
            for (auto other = rules.begin(); other != rules.end();) {
                const bool isPart = touches(*other);
                rule = isPart ? rule.united(*other) : rule;
                other = isPart ? rules.erase(other) : std::next(other);
            }
            rules.push_back(rule);
        }
        std::ranges::sort(rules, {}, &QRectF::top);
        return rules;
    }

    /// What lies between rules that begin and end together, from the top down.
    std::vector<std::vector<QRectF>> tables() const
    {
        constexpr double slack = 2, leastHeight = 4;
        std::vector<std::vector<QRectF>> all;
        std::vector<QRectF> last; // the lowest rule of each table
        for (const QRectF& rule : joinedRules()) {
            const auto isAbove = [&](const QRectF& other) {
                return std::abs(other.left() - rule.left()) < slack
                       && std::abs(other.right() - rule.right()) < slack;
            };
            const auto above = std::ranges::find_if(last, isAbove);
            if (above == last.end()) {
                last.push_back(rule);
                all.emplace_back();
                continue;
            }
            if (rule.top() - above->top() > leastHeight)
                all[size_t(above - last.begin())].emplace_back(above->bottomLeft(), rule.topRight());
            *above = rule;
        }
        return all;
    }

    std::vector<size_t> linesIn(const QRectF& band) const
    {
        std::vector<size_t> lines;
        for (size_t index = 0; index < m_lines.size(); ++index) {
            if (m_lines[index].isPlain() && m_lines[index].turns == 0
                && band.contains(m_lines[index].box.center()))
                lines.push_back(index);
        }
        return lines;
    }

    /// Some programs draw a cell after its neighbour on the right, or amid that one's lines. Puts each one's
    /// lines together, and the cells in order.
    void sortRow(const QRectF& band)
    {
        const std::vector<size_t> found = linesIn(band);
        const auto isDrawnLate = [this](size_t last, size_t line) {
            return !isLower(line, last) && hasWallBetween(m_page, m_lines[line].box, m_lines[last].box);
        };
        if (std::ranges::adjacent_find(found, isDrawnLate) == found.end()
            || found.back() - found.front() >= found.size())
            return;
        std::span lines = std::span(m_lines).subspan(found.front(), found.size());
        const auto columnOf = [this](const PageLine& line) { return wallBefore(line.box.center()); };
        std::set<double> columns;
        size_t stretches = 0; // of lines in one of them
        for (double last = -1; const PageLine& line : lines) {
            const double column = columnOf(line);
            columns.insert(column);
            stretches += column == std::exchange(last, column) ? 0 : 1;
        }
        if (stretches < 2 * columns.size()) // or else there are several rows
            stableSort(lines, {}, columnOf);
    }

    /// The nearest line between columns on the left of a place; 0 if there is none.
    double wallBefore(QPointF place) const
    {
        double nearest = 0;
        for (const QRectF& wall : m_page.walls) {
            if (wall.top() < place.y() && wall.bottom() > place.y() && wall.right() < place.x())
                nearest = std::max(nearest, wall.right());
        }
        return nearest;
    }

    /// `all` are the lines of the table.
    std::vector<TableRow> rowsIn(const QRectF& band, const std::vector<size_t>& all) const
    {
        const std::vector<size_t> lines = linesIn(band);
        const auto returns = [&](size_t line, size_t next) {
            return isBelow(next, line) && m_lines[next].box.left() < m_lines[line].box.left();
        };
        const bool hasRows = std::ranges::adjacent_find(lines, returns) != lines.end();
        std::vector<TableRow> rows;
        for (const size_t index : lines) {
            const QRectF& box = m_lines[index].box;
            const auto isAbove = [&](const TableCell& cell) { return isBelow(index, cell.end - 1); };
            if (!rows.empty())
                joinStretched(rows.back(), index, all);
            if (rows.empty()) {
                rows.emplace_back();
            } else if (TableCell& last = rows.back().back();
                       goesOn(last, index) && !(hasRows && rows.back().size() == 1 && beginsCells(index))
                       && !isNextItem(last, index)) {
                last.end = index + 1;
                last.box |= box;
                continue;
            } else if ((isLower(index, last.end - 1) && box.left() < last.box.left())
                       || isNextItem(last, index)
                       || (std::ranges::all_of(rows.back(), isAbove) && !spansRows(last, index))) {
                rows.emplace_back();
            }
            rows.back().push_back({index, index + 1, rows.back().size(), box});
        }
        return rows;
    }

    /// Makes one cell of the words of a justified line, if the next one begins below the first of them. `all`
    /// are the table's lines.
    void joinStretched(TableRow& row, size_t next, const std::vector<size_t>& all) const
    {
        constexpr double slack = 1;
        const auto first = std::ranges::find_if(row, [&](const TableCell& cell) {
            return std::abs(cell.box.left() - m_lines[next].box.left()) < slack;
        });
        const auto isApart = [this](const TableCell& cell, const TableCell& other) {
            return cell.end != other.first || !isLevel(cell.end - 1, other.end - 1);
        };
        if (first == row.end() || std::next(first) == row.end() || !isBelow(next, next - 1)
            || !isRightBelow(m_lines[next], m_lines[next - 1])
            || std::adjacent_find(first, row.end(), isApart) != row.end())
            return;
        // Then the file goes back up to the row's next cell, or the column has no such gap elsewhere.
        const auto goesBack = [&](size_t line) { return line > next && !isLower(line, first->first); };
        const auto coversGap = [&](size_t line) {
            const QRectF& box = m_lines[line].box;
            return box.left() > first->box.left() - slack && box.left() < first->box.right()
                   && box.right() > std::next(first)->box.left();
        };
        if (std::ranges::any_of(all, goesBack)
            || (first != row.begin() && std::ranges::any_of(all, coversGap))) {
            first->end = next;
            first->box |= row.back().box;
            row.erase(std::next(first), row.end());
        }
    }

    bool isLevel(size_t one, size_t other) const
    {
        return std::abs(m_lines[one].foot - m_lines[other].foot) < m_lines[one].size / 3;
    }

    bool isLower(size_t line, size_t other) const
    {
        return m_lines[line].foot > m_lines[other].foot && !isLevel(line, other);
    }

    bool isBelow(size_t line, size_t other) const
    {
        return m_lines[line].foot > m_lines[other].foot && !areLevel(m_lines[line].box, m_lines[other].box);
    }

    /// Whether a cell goes on in a line: below it, or behind a stretched blank.
    bool goesOn(const TableCell& cell, size_t line) const
    {
        const PageLine &last = m_lines[cell.end - 1], &next = m_lines[line];
        const double middle = next.box.center().x();
        if (cell.end != line || hasWallBetween(m_page, last.box, next.box))
            return false;
        const double gap = next.box.left() - last.box.right(); // a formula's parts are less far apart
        if (areLevel(last.box, next.box) && std::abs(gap) < widestBlank * last.size)
            return true;
        return isLevel(line, cell.end - 1)
                   ? middle > cell.box.left() && middle < cell.box.right()
                   : shareColumn(cell.box, next.box) && isRightBelow(next, last)
                         && !hasRuleBetween(last.box.center().y(), next.box.center().y(), middle);
    }

    bool hasRuleBetween(double top, double bottom, double x) const
    {
        return std::ranges::any_of(m_page.rules, [&](const QRectF& rule) {
            return rule.top() > top && rule.top() < bottom && rule.left() < x && rule.right() > x;
        });
    }

    /// Whether a line is the first of several cells that stand level, and below a title. What looks like the
    /// gap between two is a stretched blank if the next line covers it.
    bool beginsCells(size_t line) const
    {
        const size_t next = line + 1;
        if (next == m_lines.size() || !isLevel(line, next)
            || m_lines[next].box.left() < m_lines[line].box.right())
            return false;
        size_t below = next;
        while (below < m_lines.size() && !isBelow(below, line))
            ++below;
        return below == m_lines.size() || m_lines[below].box.right() < m_lines[next].box.left()
               || m_lines[below].box.left() > m_lines[line].box.right();
    }

    /// Whether a cell stands in the middle of several rows, of which `first` is in the uppermost.
    bool spansRows(const TableCell& first, size_t line) const
    {
        const QRectF& box = m_lines[line].box;
        const double top = first.box.center().y(), bottom = box.center().y();
        return hasRuleBetween(top, bottom, first.box.center().x())
               && !hasRuleBetween(top, bottom, box.center().x());
    }

    bool isNextItem(const TableCell& cell, size_t line) const
    {
        const QRectF& box = m_lines[line].box;
        return isBelow(line, cell.end - 1) && shareColumn(cell.box, box)
               && beginsItem(textOf(m_page, m_lines[line]).trimmed());
    }

    /// Whether nothing of the text is drawn amid a row. A head that comes again on each page is none of it.
    bool isDrawnWhole(const TableRow& row) const
    {
        const size_t first = row.front().first;
        const auto drawn = std::span(m_lines).subspan(first, row.back().end - first);
        return size_t(std::ranges::count(drawn, Kind::Text, &PageLine::kind)) == lineCount(row);
    }

    static size_t lineCount(const TableRow& row)
    {
        size_t count = 0;
        for (const TableCell& cell : row)
            count += cell.end - cell.first;
        return count;
    }

    /// Whether most lines stand beside others.
    static bool standBeside(const std::vector<TableRow>& rows)
    {
        size_t beside = 0, alone = 0;
        for (const TableRow& row : rows)
            (row.size() > 1 ? beside : alone) += lineCount(row);
        return beside > 2 * alone;
    }

    /// Whether rows are drawn one after the other. Programs are read line by line, and text in two columns
    /// has more of them.
    bool mayBeCells(const std::vector<TableRow>& rows) const
    {
        constexpr size_t mostLines = 5;
        constexpr double leastPitch = 0.8; // parts of a formula stand closer
        size_t lines = 0, cells = 0, programs = 0;
        for (const TableRow& row : rows) {
            const size_t first = row.front().first;
            if (isBesideOther(first) || !isDrawnWhole(row))
                return false;
            if (row.size() == 1)
                continue;
            cells += row.size();
            for (const TableCell& cell : row) {
                const size_t count = cell.end - cell.first;
                for (size_t index = cell.first; index < cell.end; ++index) {
                    const PageLine& line = m_lines[index];
                    if (std::ranges::any_of(textOf(m_page, line), runsLeftward))
                        return false;
                    const bool isProgram = typewrittenShare(m_page, line, m_widths) > 0.9;
                    programs += isProgram ? 1 : 0;
                    lines += index + 1 == cell.end || !isLevel(index, index + 1) ? 1 : 0;
                    if (isProgram && count > 1)
                        return false;
                    if (index + 1 == cell.end)
                        continue;
                    const PageLine& next = m_lines[index + 1];
                    const double pitch = std::abs(next.foot - line.foot) / line.size;
                    if (pitch > 1. / 3 && pitch < leastPitch)
                        return false;
                }
            }
        }
        return lines <= mostLines * cells && 2 * programs <= lines;
    }

    static size_t cellCount(const std::vector<TableRow>& rows)
    {
        size_t count = 0;
        for (const TableRow& row : rows)
            count += row.size();
        return count;
    }

    /// Whether most lines end before they fill their cell, as those of addresses and poems, which are read
    /// one by one.
    bool endsLines(const std::vector<TableRow>& rows) const
    {
        int filled = 0, ended = 0;
        for (const TableCell& cell : rows | std::views::join) {
            for (size_t line = cell.first; cell.end - cell.first > 2 && line + 1 < cell.end; ++line) {
                if (!isLevel(line, line + 1))
                    (isFull(m_page, m_lines, cell, line, cell.box.width()) ? filled : ended) += 1;
            }
        }
        return ended > 0 && ended >= filled;
    }

    /// Whether a row begins on the left of its rules.
    bool isBesideOther(size_t first) const
    {
        constexpr double widestGutter = 10;
        return first > 0
               && hangsBefore(m_lines[topOfCellBefore(m_lines, first)], m_lines[first], widestGutter);
    }

    /// Whether most rows have a gap at the same place, unlike the lines of a text.
    static bool hasColumns(const std::vector<TableRow>& rows)
    {
        const auto hasCells = [](const TableRow& row) { return row.size() > 1; };
        const auto hasGapAt = [](double x) {
            return [x](const TableRow& row) {
                return row.front().box.right() < x && row.back().box.left() > x
                       && std::ranges::none_of(row, [x](const TableCell& cell) {
                              return cell.box.left() <= x && cell.box.right() >= x;
                          });
            };
        };
        const auto count = std::ranges::count_if(rows, hasCells);
        return count > 1
               && std::ranges::any_of(rows | std::views::filter(hasCells), [&](const TableRow& row) {
                      const double gap = (row[0].box.right() + row[1].box.left()) / 2;
                      return 3 * std::ranges::count_if(rows, hasGapAt(gap)) >= 2 * count;
                  });
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    const std::vector<double> m_widths; ///< as typewriterWidths() has them
    int m_rowCount;
};

} // namespace

int markRuledTables(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                    int rowCount)
{
    return RuledTables(page, lines, habits, rowCount).mark();
}

} // namespace formats
