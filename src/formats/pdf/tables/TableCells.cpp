#include "formats/pdf/tables/TableCells.h"

#include "formats/pdf/tables/RuledTables.h"
#include "formats/pdf/tables/SpreadsheetOrder.h"
#include "formats/pdf/tables/UnruledTables.h"
#include "formats/pdf/tables/WordGlosses.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

/// Finds the rows that have only their first cell, as where readings are still to be written in. They are as
/// far apart as the rows above them, and have a number, too: words may be the rest of the cell above.
class EmptyRows
{
public:
    EmptyRows(const PageLetters& page, std::vector<PageLine>& lines, int rowCount)
        : m_page(page), m_lines(lines), m_rowCount(rowCount)
    {}

    void mark()
    {
        for (size_t end = 1; end < m_lines.size(); ++end) {
            const PageLine& last = m_lines[end - 1];
            if (!last.isInTable() || last.cell.row == m_lines[end].cell.row)
                continue;
            const size_t row = startOfRow(end - 1);
            if (row > 0 && m_lines[row - 1].isInTable())
                markBelow(row, end);
        }
        std::map<int, int> numbers; // which tell what rows follow one another
        for (PageLine& line : m_lines) {
            if (line.isInTable())
                line.cell.row = numbers.try_emplace(line.cell.row, int(numbers.size()) + 1).first->second;
        }
    }

private:
    size_t startOfRow(size_t last) const
    {
        size_t first = last;
        while (first > 0 && m_lines[first - 1].cell.row == m_lines[last].cell.row)
            --first;
        return first;
    }

    /// Marks those that follow a row, which goes from `row` to `end`.
    void markBelow(size_t row, size_t end)
    {
        constexpr double slack = 1;
        const PageLine& first = m_lines[row];
        if (!hasNumber(first))
            return;
        const double pitch = first.foot - m_lines[startOfRow(row - 1)].foot;
        const auto second = std::ranges::find_if(
            std::span(m_lines).subspan(row), [&](const PageLine& line) { return line.cell != first.cell; });
        double foot = first.foot + pitch;
        for (size_t next = end; next < m_lines.size(); ++next, foot += pitch) {
            PageLine& line = m_lines[next];
            if (std::abs(line.foot - foot) > slack || !hasNumber(line) || !shareColumn(line.box, first.box)
                || line.box.right() > second->box.left() || !isAlone(line, m_lines[end - 1].box.right()))
                return;
            line.cell = {++m_rowCount, first.cell.column};
        }
    }

    /// Whether a line has nothing beside it up to `right`, and is no part of a row that has more.
    bool isAlone(const PageLine& line, double right) const
    {
        const auto isBeside = [&](const PageLine& other) {
            return areLevel(other.box, line.box) && other.box.left() > line.box.right()
                   && other.box.left() < right;
        };
        const auto isInRow = [&](const PageLine& other) {
            return line.isInTable() && other.cell.row == line.cell.row && other.cell != line.cell;
        };
        return line.kind == PageLine::Kind::Text && std::ranges::none_of(m_lines, isBeside)
               && std::ranges::none_of(m_lines, isInRow);
    }

    bool hasNumber(const PageLine& line) const
    {
        return std::ranges::any_of(textOf(m_page, line), [](QChar each) { return each.isDigit(); });
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    int m_rowCount;
};

} // namespace

void markCells(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
               const TextEdges& edges)
{
    constexpr size_t mostLines = 2000; // the work may grow with their square
    if (lines.size() > mostLines)
        return;
    sortSheet(lines);
    int rowCount = markGlosses(page, lines);
    rowCount = markRuledTables(page, lines, habits, rowCount);
    rowCount = markUnruledTables(page, lines, habits, edges, rowCount);
    EmptyRows(page, lines, rowCount).mark();
}

} // namespace formats
