#include "formats/pdf/TableCells.h"

#include "formats/pdf/Paragraphs.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/UprightLetters.h"

#include <QRegularExpression>

#include <algorithm>
#include <set>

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

/// Lines that follow one another, all in one column.
struct Cell
{
    size_t first = 0;
    size_t end = 0;
    size_t column = 0;
    QRectF box;
};

using Row = std::vector<Cell>;

bool isRightBelow(const PrintedLine& line, const PrintedLine& previous)
{
    constexpr double widestPitch = 1.7;
    const double pitch = line.foot - previous.foot;
    return pitch > 0 && pitch < widestPitch * std::max(line.size, previous.size)
           && isSameSize(line.size, previous.size);
}

double bottomOf(const Row& row)
{
    const auto bottom = [](const Cell& cell) { return cell.box.bottom(); };
    return bottom(*std::ranges::max_element(row, {}, bottom));
}

/// Lines that follow one another as those of a table do: down a cell, on to the next one on its right, and
/// back to the left below all of them. Other things do so, too.
class Grid
{
public:
    Grid(const PageLetters& page, const std::vector<PrintedLine>& lines, size_t first)
        : m_page(page), m_lines(lines), m_first(first), m_end(first)
    {}

    const std::vector<Row>& rows() const { return m_rows; }
    const std::vector<Column>& columns() const { return m_columns; }

    /// Takes in the next line, if there is one that goes on in the same way.
    bool add()
    {
        if (m_end == m_lines.size())
            return false;
        const PrintedLine& line = m_lines[m_end];
        if (line.kind != Kind::Text || line.turns != m_lines[m_first].turns
            || isEntryOfContents(textOf(m_page, line).trimmed()))
            return false;
        std::vector<Column> columns = columnsWith(line);
        if (columns.empty())
            return false;
        columns.swap(m_columns);
        std::vector<Row> rows;
        size_t next = m_end;
        if (columns.size() != m_columns.size()) {
            rows.swap(m_rows);
            next = m_first;
        }
        while (next <= m_end && place(next))
            ++next;
        if (next > m_end) {
            ++m_end;
            return true;
        }
        columns.swap(m_columns);
        if (!rows.empty())
            rows.swap(m_rows);
        return false;
    }

    /// Leaves only the rows that have several cells, side by side.
    void finish()
    {
        const auto isBesideNext = [&](const Row& row) {
            const double next = m_end < m_lines.size() ? m_lines[m_end].box.center().y() : bottomOf(row);
            return next < bottomOf(row) && next > row.front().box.top();
        };
        if (!m_rows.empty() && isBesideNext(m_rows.back()))
            m_rows.pop_back();
        std::vector<Row> rows;
        for (Row& row : m_rows) {
            if (row.size() > 1 && align(row, rows.empty()))
                rows.push_back(std::move(row));
        }
        m_rows = std::move(rows);
    }

private:
    /// A blank that is stretched looks like a gap between two columns, until another line covers it. Empty if
    /// `line` lies across columns.
    std::vector<Column> columnsWith(const PrintedLine& line) const
    {
        const double gutter = leastGutter * line.size, widestStretched = 1.5 * line.size;
        Column own{line.box.left(), line.box.right()};
        std::vector<Column> columns;
        const Column* covered = nullptr;
        bool isAcross = false, hasGutter = false;
        for (const Column& column : m_columns) {
            if (column.left > own.right + gutter || column.right < own.left - gutter) {
                columns.push_back(column);
                continue;
            }
            own = {std::min(own.left, column.left), std::max(own.right, column.right),
                   own.lineCount + column.lineCount};
            if (column.lineCount > 1) {
                isAcross |= covered != nullptr;
                hasGutter |= covered && column.left - covered->right > widestStretched;
                covered = &column;
            }
        }
        if (hasGutter || (isAcross && columns.empty()))
            return {};
        columns.insert(std::ranges::upper_bound(columns, own.left, {}, &Column::left), own);
        return columns;
    }

    /// Whether the line has a place in a cell, after all that are placed so far.
    bool place(size_t index)
    {
        const PrintedLine& line = m_lines[index];
        const auto next = std::ranges::upper_bound(m_columns, line.box.center().x(), {}, &Column::left);
        const Cell cell{index, index + 1, size_t(next - m_columns.begin()) - 1, line.box};
        const auto isBelow = [&](const Row& row) {
            return std::ranges::all_of(row, [&](const Cell& other) {
                return other.column < cell.column || other.box.bottom() < line.box.top() + line.size / 3;
            });
        };
        if (!m_rows.empty()) {
            Row& row = m_rows.back();
            Cell& last = row.back();
            const PrintedLine& previous = m_lines[last.end - 1];
            if (cell.column == last.column
                && (areLevel(previous.box, line.box) || isRightBelow(line, previous))) {
                last.box |= line.box;
                last.end = index + 1;
                return true;
            }
            if (cell.column > last.column && line.box.top() < bottomOf(row)) {
                if (m_rows.size() > 1 && !isBelow(m_rows[m_rows.size() - 2]))
                    return false;
                row.push_back(cell);
                return true;
            }
            if (!isBelow(row))
                return false;
        }
        m_rows.push_back({cell});
        return true;
    }

    /// Whether the cells begin at the same height, or have their middle there; those of a table's head may
    /// end there. What stands right above the first one is no part of it.
    bool align(Row& row, bool isHead) const
    {
        const auto top = [&](const Cell& cell) { return m_lines[cell.first].foot; };
        const auto bottom = [&](const Cell& cell) { return m_lines[cell.end - 1].foot; };
        const auto middle = [&](const Cell& cell) { return (top(cell) + bottom(cell)) / 2; };
        const double slack = m_lines[row.front().first].size / 2;
        const auto areEqual = [&](const auto& height) {
            const auto [least, most] = std::ranges::minmax_element(row, {}, height);
            return height(*most) - height(*least) < slack;
        };
        if (areEqual(top) || areEqual(middle))
            return true;
        constexpr size_t mostInHead = 3;
        Cell& first = row.front();
        const QStringView words = textOf(m_page, m_lines[first.first]).trimmed();
        if (isHead && areEqual(bottom) && first.end - first.first <= mostInHead && !words.isEmpty()
            && words.front().isUpper() && fontOf(first.first) == fontOf(first.end - 1))
            return true;
        while (first.end - first.first > 1 && top(first) < top(row[1]) - slack)
            ++first.first;
        return areEqual(top);
    }

    int fontOf(size_t index) const { return m_page.letters[m_lines[index].stretches.front().start].font; }

    const PageLetters& m_page;
    const std::vector<PrintedLine>& m_lines;
    const size_t m_first;
    size_t m_end;
    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
};

/// Tells tables from what else stands in a grid: formulas, programs, lists, and notes in the margin.
class TableJudge
{
public:
    TableJudge(const PageLetters& page, const std::vector<PrintedLine>& lines, const PdfHabits& habits)
        : m_page(page), m_lines(lines), m_bodySize(habits.bodySize)
    {
        for (size_t font = 0; font < page.fonts.size(); ++font) {
            if (habits.programFonts.contains(page.fonts[font]))
                m_typewriters.insert(int(font));
        }
    }

    bool isTable(const Grid& grid) const
    {
        const std::vector<Row>& rows = grid.rows();
        const bool hasTwoColumns = grid.columns().size() == 2;
        if (rows.size() < (hasTwoColumns ? 3 : 2))
            return false;
        constexpr size_t longestCommand = 2; // in lines
        size_t cells = 0, worded = 0;
        size_t programs = 0, marked = 0, notes = 0; // rows
        int filled = 0, ended = 0;                  // lines with another one below in their cell
        for (const Row& row : rows) {
            programs += isProgram(row) ? 1 : 0;
            marked += hasWord(row.front()) ? 0 : 1;
            notes += isSameSize(m_lines[row.front().first].size, m_lines[row.back().first].size) ? 0 : 1;
            cells += row.size();
            for (const Cell& cell : row) {
                worded += hasWord(cell) ? 1 : 0;
                for (size_t index = cell.first; index + 1 < cell.end; ++index) {
                    if (areLevel(m_lines[index].box, m_lines[index + 1].box) || m_lines[index].wordCount < 2)
                        continue;
                    (isFull(index, grid.columns()[cell.column]) ? filled : ended) += 1;
                }
                if (cell.end - cell.first > longestCommand && isTyped(cell.first)
                    && isTyped(cell.first + longestCommand))
                    return false;
            }
        }
        const bool isFormula = 2 * worded <= cells;
        const bool isListing = 2 * programs >= rows.size();
        const bool isList = hasTwoColumns && 2 * marked > rows.size();
        if (isFormula || isListing || isList || 2 * notes >= rows.size())
            return false;
        const bool fillsLines = filled > ended || (filled + ended == 0 && isRegular(grid));
        return fillsLines && !(hasTwoColumns && hasMargin(grid));
    }

    /// A program that stands within a cell's text keeps its lines.
    bool isProgramWithin(const Cell& cell, const Column& column, size_t index) const
    {
        const auto isBeside = [&](size_t other) {
            return other >= cell.first && other < cell.end
                   && areLevel(m_lines[other].box, m_lines[index].box);
        };
        return isTyped(index) && !isTyped(cell.first) && !isBeside(index - 1) && !isBeside(index + 1)
               && !isFull(index - 1, column);
    }

private:
    /// Its lines may have remarks beside them.
    bool isProgram(const Row& row) const
    {
        static const QRegularExpression remark(R"(^\s*(//|/\*|#|%|--|;|\(\*))");
        return std::ranges::none_of(row, [&](const Cell& cell) {
            return hasWord(cell) && !isTyped(cell.first)
                   && !(isTyped(row.front().first)
                        && remark.match(textOf(m_page, m_lines[cell.first]).toString()).hasMatch());
        });
    }

    /// In a typewriter's font, as a program is.
    bool isTyped(size_t index) const
    {
        int count = 0;
        for (const Stretch& stretch : m_lines[index].stretches) {
            for (int at = stretch.start; at < stretch.end; ++at)
                count += m_typewriters.contains(m_page.letters[at].font) ? 1 : 0;
        }
        return count > 0.9 * m_lines[index].letterCount;
    }

    /// Whether each row has all columns, and most cells begin or end where others of their column do, without
    /// filling it.
    bool isRegular(const Grid& grid) const
    {
        constexpr double slack = 1, almostFull = 0.85;
        size_t aligned = 0, full = 0, count = 0;
        for (size_t column = 0; column < grid.columns().size(); ++column) {
            std::vector<double> lefts, rights;
            const double width = grid.columns()[column].right - grid.columns()[column].left;
            for (const Row& row : grid.rows()) {
                if (const auto cell = std::ranges::find(row, column, &Cell::column); cell != row.end()) {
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
        return grid.rows().size() > 2 && 10 * aligned > 9 * count && 3 * full < 2 * count
               && 5 * count > 4 * grid.rows().size() * grid.columns().size();
    }

    bool hasWord(const Cell& cell) const
    {
        static const QRegularExpression word(R"(\p{L}{3}|[\x{2E80}-\x{FFFF}])",
                                             QRegularExpression::UseUnicodePropertiesOption);
        const auto first = m_lines.begin() + std::ptrdiff_t(cell.first);
        return std::any_of(
            first, first + std::ptrdiff_t(cell.end - cell.first),
            [&](const PrintedLine& line) { return word.match(textOf(m_page, line).toString()).hasMatch(); });
    }

    /// Whether there was no room for the word that begins the next line.
    bool isFull(size_t index, const Column& column) const
    {
        const double next = firstWordWidth(m_page, m_lines[index + 1]) + leastBlank * m_lines[index].size;
        return m_lines[index].box.width() + next > column.right - column.left;
    }

    /// Whether the page's other text keeps to one of the columns. Then the other one is its margin.
    bool hasMargin(const Grid& grid) const
    {
        constexpr int leastWords = 2;
        constexpr double largestText = 1.06;
        std::set<size_t> own;
        for (const Row& row : grid.rows()) {
            for (size_t index = row.front().first; index < row.back().end; ++index)
                own.insert(index);
        }
        return std::ranges::any_of(grid.columns(), [&](const Column& column) {
            int inside = 0, outside = 0;
            for (size_t index = 0; index < m_lines.size(); ++index) {
                const PrintedLine& line = m_lines[index];
                if (line.kind != Kind::Text || line.wordCount < leastWords
                    || line.size > largestText * m_bodySize || own.contains(index))
                    continue;
                const bool isInside =
                    line.box.left() > column.left - line.size && line.box.right() < column.right + line.size;
                (isInside ? inside : outside) += 1;
            }
            return inside > std::max(outside, 1);
        });
    }

    const PageLetters& m_page;
    const std::vector<PrintedLine>& m_lines;
    const double m_bodySize;
    std::set<int> m_typewriters;
};

} // namespace

void markCells(const PageLetters& page, std::vector<PrintedLine>& lines, const PdfHabits& habits)
{
    constexpr size_t mostLines = 2000; // the work may grow with their square
    if (lines.size() > mostLines)
        return;
    const TableJudge judge(page, lines, habits);
    int rowCount = 0;
    for (size_t next = 1; next < lines.size(); ++next) {
        const PrintedLine& line = lines[next];
        const auto isOnLeft = [&](const PrintedLine& other) {
            return other.kind == Kind::Text && other.turns == line.turns && !other.isInTable()
                   && other.box.right() < line.box.left() - leastGutter * line.size;
        };
        size_t first = next - 1;
        if (line.kind != Kind::Text || !isOnLeft(lines[first]) || line.box.top() > lines[first].box.bottom())
            continue;
        while (first > 0 && isOnLeft(lines[first - 1]) && isRightBelow(lines[first], lines[first - 1]))
            --first;
        Grid grid(page, lines, first);
        while (grid.add())
            continue;
        grid.finish();
        if (grid.rows().size() > 1)
            next = std::max(next, grid.rows().back().back().end - 1);
        if (!judge.isTable(grid))
            continue;
        for (const Row& row : grid.rows()) {
            ++rowCount;
            for (const Cell& cell : row) {
                for (size_t index = cell.first; index < cell.end; ++index) {
                    if (judge.isProgramWithin(cell, grid.columns()[cell.column], index))
                        continue;
                    lines[index].cell = {rowCount, int(cell.column)};
                }
            }
        }
    }
}

} // namespace formats
