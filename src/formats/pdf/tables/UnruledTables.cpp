#include "formats/pdf/tables/UnruledTables.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/tables/TableRow.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>
#include <span>
#include <utility>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// What parts two columns, in units of the type's size.
constexpr double leastGutter = 0.3;

struct Column
{
    double left = 0;
    double right = 0;
    int lineCount = 1;
};

/// Lines that follow one another as those of a table do: down a cell, on to the next one on its right, and
/// back to the left below all of them. Other things do so, too.
class Grid
{
public:
    Grid(const std::vector<PageLine>& lines, size_t first) : m_lines(lines), m_first(first), m_end(first) {}

    const std::vector<TableRow>& rows() const { return m_rows; }
    const std::vector<Column>& columns() const { return m_columns; }

    /// Takes in the next line, if there is one that goes on in the same way.
    bool add()
    {
        if (m_end == m_lines.size() || !m_lines[m_end].isPlain()
            || m_lines[m_end].turns != m_lines[m_first].turns)
            return false;
        const Grid before = *this;
        m_columns = columnsWith(m_lines[m_end]);
        // With other columns, each line may be in another cell.
        const bool isNew = m_columns.size() != before.m_columns.size();
        bool fits = !m_columns.empty() && placeFrom(isNew ? m_first : m_end);
        if (fits && joinStretched(m_lines[m_end]))
            fits = placeFrom(m_first);
        if (fits) {
            ++m_end;
        } else {
            m_columns = before.m_columns;
            m_rows = before.m_rows;
        }
        return fits;
    }

    /// Leaves only the rows that have several cells, which stand level. The first may belong to the next
    /// rows, too.
    void finish()
    {
        std::vector<TableRow> rows;
        for (size_t index = 0; index < m_rows.size(); ++index) {
            const std::span<const TableCell> row = m_rows[index];
            if (row.size() > 1
                && (standLevel(row, index == 0) || (spansRows(index) && standLevel(row.subspan(1), false))))
                rows.push_back(m_rows[index]);
        }
        m_rows = std::move(rows);
    }

private:
    double top(const TableCell& cell) const { return m_lines[cell.first].foot; }
    double foot(const TableCell& cell) const { return m_lines[cell.end - 1].foot; }
    double middle(const TableCell& cell) const { return (top(cell) + foot(cell)) / 2; }

    /// Whether cells begin at the same height, or have their middle there. Those of a head may also end
    /// there.
    bool standLevel(std::span<const TableCell> cells, bool isFirst) const
    {
        const auto areLevel = [&](double (Grid::*height)(const TableCell&) const) {
            const auto heightOf = [&](const TableCell& cell) { return (this->*height)(cell); };
            const auto [least, most] = std::ranges::minmax(cells | std::views::transform(heightOf));
            return most - least < m_lines[cells.front().first].size / 2;
        };
        const auto isShort = [](const TableCell& cell) { return cell.end - cell.first <= mostInHead; };
        return areLevel(&Grid::top) || areLevel(&Grid::middle)
               || (isFirst && std::ranges::all_of(cells, isShort) && areLevel(&Grid::foot));
    }

    /// Whether the first cell of a row stands beside the middle of that row and the next ones, which have
    /// none there.
    bool spansRows(size_t index) const
    {
        const TableCell& cell = m_rows[index].front();
        size_t last = index;
        while (last + 1 < m_rows.size() && m_rows[last + 1].front().column > cell.column)
            ++last;
        const double center = (top(m_rows[index].back()) + foot(m_rows[last].back())) / 2;
        return last > index && m_rows[index].size() > 2
               && std::abs(middle(cell) - center) < m_lines[cell.first].size / 2;
    }

    /// A blank that is stretched looks like a gap between two columns, until another line covers it. Empty if
    /// `line` lies across columns, as a heading does. The cells of a row may just reach beside those of
    /// others.
    std::vector<Column> columnsWith(const PageLine& line) const
    {
        const double gutter = leastGutter * line.size;
        Column own{line.box.left(), line.box.right()};
        std::vector<Column> columns;
        int covered = 0; // with several lines
        for (const Column& column : m_columns) {
            if (column.left > own.right + gutter || column.right < own.left - gutter) {
                columns.push_back(column);
                continue;
            }
            own = {std::min(own.left, column.left), std::max(own.right, column.right),
                   own.lineCount + column.lineCount};
            covered += column.lineCount > 1 ? 1 : 0;
        }
        const auto beginsRow = [&] { return !areLevel(m_lines[m_end - 1].box, line.box); };
        if (covered > 1 && (columns.empty() || beginsRow()))
            return {};
        columns.insert(std::ranges::upper_bound(columns, own.left, {}, &Column::left), own);
        return columns;
    }

    /// Makes one column of those that the words of a justified line seem to have, if what was taken for the
    /// next row is the rest of their cell: behind it, `line` goes on beside them.
    bool joinStretched(const PageLine& line)
    {
        if (m_rows.size() < 2 || m_rows.back().size() != 2)
            return false;
        const TableRow& row = m_rows[m_rows.size() - 2];
        const size_t first = m_rows.back().front().column, last = row.back().column;
        const auto isBeside = [&](const TableCell& cell) {
            return cell.column < first || areLevel(m_lines[cell.first].box, line.box);
        };
        if (first >= last || last >= m_rows.back().back().column || !std::ranges::all_of(row, isBeside))
            return false;
        const auto begin = m_columns.begin() + std::ptrdiff_t(first),
                   end = m_columns.begin() + std::ptrdiff_t(last);
        begin->right = end->right;
        m_columns.erase(std::next(begin), std::next(end));
        return true;
    }

    /// Whether that line and those after it have places in cells.
    bool placeFrom(size_t first)
    {
        if (first == m_first)
            m_rows.clear();
        for (size_t index = first; index <= m_end; ++index) {
            if (!place(index))
                return false;
        }
        return true;
    }

    /// Whether the last cell of a row does. Words in other type may make a line seem a little larger.
    static bool goesOn(const TableRow& row, const PageLine& line, const PageLine& previous)
    {
        constexpr double slack = 0.1;
        const bool isLittle = std::abs(line.size - previous.size) < slack * previous.size;
        return areLevel(previous.box, line.box) || isRightBelow(line, previous, row.size() > 1 && isLittle);
    }

    /// Whether the line has a place in a cell, after all that are placed so far.
    bool place(size_t index)
    {
        const PageLine& line = m_lines[index];
        const auto next = std::ranges::upper_bound(m_columns, line.box.center().x(), {}, &Column::left);
        const TableCell cell{index, index + 1, size_t(next - m_columns.begin()) - 1, line.box};
        if (!m_rows.empty()) {
            TableRow& row = m_rows.back();
            TableCell& last = row.back();
            if (cell.column == last.column && goesOn(row, line, m_lines[index - 1])) {
                last.box |= line.box;
                last.end = index + 1;
                return true;
            }
            const auto isAbove = [&](const TableCell& other) {
                return other.box.bottom() < line.box.top() + line.size / 3;
            };
            if (cell.column > last.column && !std::ranges::all_of(row, isAbove)) {
                row.push_back(cell);
                return true;
            }
            if (!std::ranges::all_of(row, [&](const TableCell& other) {
                    return other.column < cell.column || isAbove(other);
                }))
                return false;
        }
        m_rows.push_back({cell});
        return true;
    }

    const std::vector<PageLine>& m_lines;
    const size_t m_first;
    size_t m_end;
    std::vector<Column> m_columns;
    std::vector<TableRow> m_rows;
};

/// Tells tables from what else stands in a grid: formulas, programs, and notes in the margin.
class TableJudge
{
public:
    TableJudge(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits,
               const TextEdges& edges)
        : m_page(page), m_lines(lines), m_bodySize(habits.bodySize), m_widths(typewriterWidths(page, habits)),
          m_edges(edges)
    {}

    bool isTable(const Grid& grid) const
    {
        const std::vector<TableRow>& rows = grid.rows();
        const bool hasTwoColumns = grid.columns().size() == 2;
        const auto shareWord = [this](const TableRow& row, const TableRow& next) {
            return goesOnWithinWord(row, next);
        };
        if (rows.size() < (hasTwoColumns ? 3 : 2)
            || std::ranges::adjacent_find(rows, shareWord) != rows.end())
            return false;
        size_t cells = 0, worded = 0;
        size_t programs = 0, notes = 0; // rows
        int filled = 0, ended = 0;      // lines with another one below in their cell
        for (const TableRow& row : rows) {
            programs += isProgram(row) ? 1 : 0;
            notes += isNote(row) ? 1 : 0;
            cells += row.size();
            for (const TableCell& cell : row) {
                const Column& column = grid.columns()[cell.column];
                worded += hasWord(cell) ? 1 : 0;
                for (size_t index = cell.first; index + 1 < cell.end; ++index) {
                    const bool isWord =
                        m_lines[index].wordCount <= 1 && startOfLine(m_lines, cell, index) == index;
                    if (isWord || areLevel(m_lines[index].box, m_lines[index + 1].box))
                        continue;
                    (isFull(m_page, m_lines, cell, index, column.right - column.left) ? filled : ended) += 1;
                }
            }
        }
        const bool isFormula = 2 * worded <= cells && !hasHead(grid);
        const bool isListing = 2 * programs >= rows.size();
        if (isFormula || isListing || 2 * notes >= rows.size())
            return false;
        const bool fillsLines = filled > ended || (filled + ended == 0 && isRegular(grid));
        return fillsLines && !(hasTwoColumns && hasMargin(grid)) && !isBesideText(grid)
               && !isStretchedText(rows);
    }

private:
    /// Whether a word is broken between the rows, as in prose with notes beside it.
    bool goesOnWithinWord(const TableRow& row, const TableRow& next) const
    {
        return std::ranges::any_of(row, [&](const TableCell& cell) {
            const auto below = std::ranges::find(next, cell.column, &TableCell::column);
            const PageLine& last = m_lines[cell.end - 1];
            return below != next.end() && last.wordCount > 2 && endsWithinWord(textOf(m_page, last));
        });
    }

    /// Whether the rows are justified lines of a narrow text, and no list of prices.
    bool isStretchedText(const std::vector<TableRow>& rows) const
    {
        const auto isStretched = [this](const TableRow& row) {
            const PageLine &first = m_lines[row.front().first], &last = m_lines[row.back().end - 1];
            return areLevel(first.box, last.box) && fillsNarrowText(m_lines, first.box | last.box);
        };
        return std::ranges::all_of(rows, isStretched)
               && std::ranges::any_of(rows, [this](const TableRow& row) { return hasWord(row.back()); });
    }

    /// Whether what stands beside the text is in other type, and no line parts it from that.
    bool isNote(const TableRow& row) const
    {
        const PageLine &first = m_lines[row.front().first], &last = m_lines[row.back().first];
        return !isSameSize(first.size, last.size) && !hasWallBetween(m_page, first.box, last.box);
    }

    bool isProgram(const TableRow& row) const
    {
        return std::ranges::all_of(row, [&](const TableCell& cell) {
            return typewrittenShare(m_page, m_lines[cell.first], m_widths) > 0.9 || !hasWord(cell);
        });
    }

    /// Whether each row has all columns, and most cells begin or end where others of their column do, without
    /// filling it. The words of a head may be centred. Two rows may also be lines of prose with stretched
    /// blanks.
    bool isRegular(const Grid& grid) const
    {
        constexpr double slack = 1, almostFull = 0.85;
        size_t aligned = 0, full = 0, count = 0;
        for (size_t column = 0; column < grid.columns().size(); ++column) {
            std::vector<double> lefts, rights;
            const double width = grid.columns()[column].right - grid.columns()[column].left;
            for (const TableRow& row : grid.rows()) {
                if (const auto cell = std::ranges::find(row, column, &TableCell::column); cell != row.end()) {
                    lefts.push_back(cell->box.left());
                    rights.push_back(cell->box.right());
                    full += cell->box.width() > almostFull * width ? 1 : 0;
                }
            }
            const auto level = [&](std::vector<double>& edges) {
                std::ranges::sort(edges);
                const auto isLevel = [&](double edge) {
                    return std::abs(edge - edges[edges.size() / 2]) < slack;
                };
                return edges.empty() ? 0 : size_t(std::ranges::count_if(edges, isLevel));
            };
            count += lefts.size();
            aligned += std::max(level(lefts), level(rights));
        }
        const size_t centred = hasHead(grid) ? grid.columns().size() : 0;
        return (grid.rows().size() > 2 || isOfNumbers(grid.rows().back()))
               && 10 * aligned > 9 * (count - centred) && 3 * full < 2 * count
               && 5 * count > 4 * grid.rows().size() * grid.columns().size();
    }

    bool hasWord(const TableCell& cell) const
    {
        static const QRegularExpression word(R"(\p{L}{3}|[\x{2E80}-\x{FFFF}])",
                                             QRegularExpression::UseUnicodePropertiesOption);
        const auto first = m_lines.begin() + std::ptrdiff_t(cell.first);
        return std::any_of(first, first + std::ptrdiff_t(cell.end - cell.first), [&](const PageLine& line) {
            return word.match(textOf(m_page, line).toString()).hasMatch();
        });
    }

    bool isOfNumbers(const TableRow& row) const
    {
        return 2 * std::ranges::count_if(row, [this](const TableCell& cell) { return hasWord(cell); })
               < std::ssize(row);
    }

    /// Whether the first row has a word for each column, above numbers or signs.
    bool hasHead(const Grid& grid) const
    {
        const TableRow& head = grid.rows().front();
        return head.size() > 2 && head.size() == grid.columns().size()
               && std::ranges::all_of(head, [this](const TableCell& cell) { return hasWord(cell); });
    }

    /// Whether the page's other text keeps to one of the columns. Then the other one is its margin.
    bool hasMargin(const Grid& grid) const
    {
        constexpr int leastWords = 2;
        return std::ranges::any_of(grid.columns(), [&](const Column& column) {
            int inside = 0, outside = 0;
            for (size_t index = 0; index < m_lines.size(); ++index) {
                const PageLine& line = m_lines[index];
                if (line.kind != Kind::Text || line.wordCount < leastWords || isLarger(line.size, m_bodySize)
                    || (index >= grid.rows().front().front().first && index < grid.rows().back().back().end))
                    continue;
                const bool isInside =
                    line.box.left() > column.left - line.size && line.box.right() < column.right + line.size;
                (isInside ? inside : outside) += 1;
            }
            return inside > std::max(outside, 1);
        });
    }

    /// Whether all columns lie beyond the text's edges, or one of two does, and the other is the text.
    bool isBesideText(const Grid& grid) const
    {
        constexpr double least = 0.6;
        const auto isBeyond = [&](const Column& column) {
            return column.right < m_edges.left || column.left > m_edges.right;
        };
        const auto isText = [&](const Column& column) {
            return column.left > m_edges.left - 1 && column.right < m_edges.right + 1
                   && column.right - column.left > least * (m_edges.right - m_edges.left);
        };
        const std::vector<Column>& columns = grid.columns();
        return m_lines[grid.rows().front().front().first].turns == 0
               && (std::ranges::all_of(columns, isBeyond)
                   || (columns.size() == 2 && std::ranges::any_of(columns, isBeyond)
                       && std::ranges::any_of(columns, isText)));
    }

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const double m_bodySize;
    const std::vector<double> m_widths; ///< as typewriterWidths() has them
    const TextEdges m_edges;
};

} // namespace

int markUnruledTables(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                      const TextEdges& edges, int rowCount)
{
    const TableJudge judge(page, lines, habits, edges);
    for (size_t next = 1; next < lines.size(); ++next) {
        const PageLine &line = lines[next], &previous = lines[next - 1];
        if (previous.isInTable() || line.box.top() > previous.box.bottom()
            || previous.box.right() > line.box.left() - leastGutter * line.size)
            continue;
        Grid grid(lines, topOfCellBefore(lines, next));
        while (grid.add())
            continue;
        grid.finish();
        if (grid.rows().size() > 1)
            next = std::max(next, grid.rows().back().back().end - 1);
        if (!judge.isTable(grid))
            continue;
        for (const TableRow& row : grid.rows())
            markRow(lines, row, ++rowCount);
    }
    return rowCount;
}

} // namespace formats
