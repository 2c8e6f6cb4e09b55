#include "formats/pdf/TableCells.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/WordGlosses.h"
#include "formats/pdf/Wording.h"
#include "platform/StableSort.h"

#include <QRegularExpression>

#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <span>
#include <utility>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// What parts two columns, in units of the type's size.
constexpr double leastGutter = 0.3;
/// Lines in a cell of a table's head. A column of prose has more.
constexpr size_t mostInHead = 4;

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

/// The first of the lines that stand below one another beside `next`, and end right before it.
size_t topOfCellBefore(const std::vector<PageLine>& lines, size_t next)
{
    const PageLine& line = lines[next];
    size_t first = next - 1;
    while (first > 0 && lines[first - 1].isPlain() && isRightBelow(lines[first], lines[first - 1])
           && shareColumn(lines[first].box, lines[first - 1].box)
           && lines[first - 1].box.bottom() > line.box.top() + line.size / 3)
        --first;
    return next - first > mostInHead ? next - 1 : first;
}

/// The first piece of the line in `cell` that ends with `last`. A justified one may have blanks as wide as
/// gaps.
size_t startOfLine(const std::vector<PageLine>& lines, const Cell& cell, size_t last)
{
    size_t first = last;
    while (first > cell.first && areLevel(lines[first - 1].box, lines[last].box))
        --first;
    return first;
}

/// Whether that line had no room for the word that begins the next one.
bool isFull(const PageLetters& page, const std::vector<PageLine>& lines, const Cell& cell, size_t last,
            double cellWidth)
{
    const double width = lines[last].box.right() - lines[startOfLine(lines, cell, last)].box.left();
    return width + firstWordWidth(page, lines[last + 1]) + leastBlank * lines[last].size > cellWidth;
}

/// Lines that follow one another as those of a table do: down a cell, on to the next one on its right, and
/// back to the left below all of them. Other things do so, too.
class Grid
{
public:
    Grid(const std::vector<PageLine>& lines, size_t first) : m_lines(lines), m_first(first), m_end(first) {}

    const std::vector<Row>& rows() const { return m_rows; }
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
        std::vector<Row> rows;
        for (size_t index = 0; index < m_rows.size(); ++index) {
            const std::span<const Cell> row = m_rows[index];
            if (row.size() > 1
                && (standLevel(row, index == 0) || (spansRows(index) && standLevel(row.subspan(1), false))))
                rows.push_back(m_rows[index]);
        }
        m_rows = std::move(rows);
    }

private:
    double top(const Cell& cell) const { return m_lines[cell.first].foot; }
    double foot(const Cell& cell) const { return m_lines[cell.end - 1].foot; }
    double middle(const Cell& cell) const { return (top(cell) + foot(cell)) / 2; }

    /// Whether cells begin at the same height, or have their middle there. Those of a head may also end
    /// there.
    bool standLevel(std::span<const Cell> cells, bool isFirst) const
    {
        const auto areLevel = [&](double (Grid::*height)(const Cell&) const) {
            const auto heightOf = [&](const Cell& cell) { return (this->*height)(cell); };
            const auto [least, most] = std::ranges::minmax(cells | std::views::transform(heightOf));
            return most - least < m_lines[cells.front().first].size / 2;
        };
        const auto isShort = [](const Cell& cell) { return cell.end - cell.first <= mostInHead; };
        return areLevel(&Grid::top) || areLevel(&Grid::middle)
               || (isFirst && std::ranges::all_of(cells, isShort) && areLevel(&Grid::foot));
    }

    /// Whether the first cell of a row stands beside the middle of that row and the next ones, which have
    /// none there.
    bool spansRows(size_t index) const
    {
        const Cell& cell = m_rows[index].front();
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
        const Row& row = m_rows[m_rows.size() - 2];
        const size_t first = m_rows.back().front().column, last = row.back().column;
        const auto isBeside = [&](const Cell& cell) {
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
    static bool goesOn(const Row& row, const PageLine& line, const PageLine& previous)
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
        const Cell cell{index, index + 1, size_t(next - m_columns.begin()) - 1, line.box};
        if (!m_rows.empty()) {
            Row& row = m_rows.back();
            Cell& last = row.back();
            if (cell.column == last.column && goesOn(row, line, m_lines[index - 1])) {
                last.box |= line.box;
                last.end = index + 1;
                return true;
            }
            const auto isAbove = [&](const Cell& other) {
                return other.box.bottom() < line.box.top() + line.size / 3;
            };
            if (cell.column > last.column && !std::ranges::all_of(row, isAbove)) {
                row.push_back(cell);
                return true;
            }
            if (!std::ranges::all_of(
                    row, [&](const Cell& other) { return other.column < cell.column || isAbove(other); }))
                return false;
        }
        m_rows.push_back({cell});
        return true;
    }

    const std::vector<PageLine>& m_lines;
    const size_t m_first;
    size_t m_end;
    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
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
        const std::vector<Row>& rows = grid.rows();
        const bool hasTwoColumns = grid.columns().size() == 2;
        const auto shareWord = [this](const Row& row, const Row& next) {
            return goesOnWithinWord(row, next);
        };
        if (rows.size() < (hasTwoColumns ? 3 : 2)
            || std::ranges::adjacent_find(rows, shareWord) != rows.end())
            return false;
        size_t cells = 0, worded = 0;
        size_t programs = 0, notes = 0; // rows
        int filled = 0, ended = 0;      // lines with another one below in their cell
        for (const Row& row : rows) {
            programs += isProgram(row) ? 1 : 0;
            notes += isNote(row) ? 1 : 0;
            cells += row.size();
            for (const Cell& cell : row) {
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
        const bool isFormula = 2 * worded <= cells && !hasHead(grid) && !isListOfSymbols(rows);
        const bool isListing = 2 * programs >= rows.size();
        if (isFormula || isListing || 2 * notes >= rows.size())
            return false;
        const bool fillsLines = filled > ended || (filled + ended == 0 && isRegular(grid));
        return fillsLines && !(hasTwoColumns && hasMargin(grid)) && !isBesideText(grid)
               && !isStretchedText(rows);
    }

private:
    /// Whether a word is broken between the rows, as in prose with notes beside it.
    bool goesOnWithinWord(const Row& row, const Row& next) const
    {
        return std::ranges::any_of(row, [&](const Cell& cell) {
            const auto below = std::ranges::find(next, cell.column, &Cell::column);
            const PageLine& last = m_lines[cell.end - 1];
            return below != next.end() && last.wordCount > 2 && endsWithinWord(textOf(m_page, last))
                   && textOf(m_page, m_lines[below->first]).trimmed().front().isLower();
        });
    }

    /// Whether the rows are justified lines of a narrow text, and no list of prices.
    bool isStretchedText(const std::vector<Row>& rows) const
    {
        const auto isStretched = [this](const Row& row) {
            const PageLine &first = m_lines[row.front().first], &last = m_lines[row.back().end - 1];
            return areLevel(first.box, last.box) && fillsNarrowText(m_lines, first.box | last.box);
        };
        return std::ranges::all_of(rows, isStretched)
               && std::ranges::any_of(rows, [this](const Row& row) { return hasWord(row.back()); });
    }

    /// Whether what stands beside the text is in other type, and no line parts it from that.
    bool isNote(const Row& row) const
    {
        const PageLine &first = m_lines[row.front().first], &last = m_lines[row.back().first];
        return !isSameSize(first.size, last.size) && !hasWallBetween(m_page, first.box, last.box);
    }

    bool isProgram(const Row& row) const
    {
        return std::ranges::all_of(row, [&](const Cell& cell) {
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
        const size_t centred = hasHead(grid) ? grid.columns().size() : 0;
        return (grid.rows().size() > 2 || isOfNumbers(grid.rows().back()))
               && 10 * aligned > 9 * (count - centred) && 3 * full < 2 * count
               && 5 * count > 4 * grid.rows().size() * grid.columns().size();
    }

    bool hasWord(const Cell& cell) const
    {
        static const QRegularExpression word(R"(\p{L}{3}|[\x{2E80}-\x{FFFF}])",
                                             QRegularExpression::UseUnicodePropertiesOption);
        const auto first = m_lines.begin() + std::ptrdiff_t(cell.first);
        return std::any_of(first, first + std::ptrdiff_t(cell.end - cell.first), [&](const PageLine& line) {
            return word.match(textOf(m_page, line).toString()).hasMatch();
        });
    }

    bool isOfNumbers(const Row& row) const
    {
        return 2 * std::ranges::count_if(row, [this](const Cell& cell) { return hasWord(cell); })
               < std::ssize(row);
    }

    /// Whether the first row has a word for each column, above numbers or signs.
    bool hasHead(const Grid& grid) const
    {
        const Row& head = grid.rows().front();
        return head.size() > 2 && head.size() == grid.columns().size()
               && std::ranges::all_of(head, [this](const Cell& cell) { return hasWord(cell); });
    }

    /// Whether each row says what a letter stands for. Items and entries of contents have a mark or number.
    bool isListOfSymbols(const std::vector<Row>& rows) const
    {
        const auto isSymbol = [this](const Row& row) {
            const QString sign = textOf(m_page, m_lines[row.front().first]).trimmed().toString();
            return sign.front().isLetter() && !beginsItem(sign + u' ');
        };
        return std::ranges::all_of(rows, [this](const Row& row) { return hasWord(row[1]); })
               && 2 * std::ranges::count_if(rows, isSymbol) > std::ssize(rows);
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
            std::vector<Row> found;
            int withCells = 0, others = 0; // bands
            bool isText = false, isListed = false;
            const std::vector<size_t> all =
                bands.empty() ? std::vector<size_t>() : linesIn(bands.front() | bands.back());
            for (const QRectF& band : bands) {
                sortRow(band);
                const std::vector<Row> rows = rowsIn(band, all);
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
            for (const Row& row : found) {
                ++m_rowCount;
                for (const Cell& cell : row) {
                    for (size_t index = cell.first; index < cell.end; ++index)
                        m_lines[index].cell = {m_rowCount, int(cell.column)};
                }
            }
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
    std::vector<Row> rowsIn(const QRectF& band, const std::vector<size_t>& all) const
    {
        const std::vector<size_t> lines = linesIn(band);
        const auto returns = [&](size_t line, size_t next) {
            return isBelow(next, line) && m_lines[next].box.left() < m_lines[line].box.left()
                   && !goesOn({line, line + 1, 0, m_lines[line].box}, next);
        };
        const bool hasRows = std::ranges::adjacent_find(lines, returns) != lines.end();
        std::vector<Row> rows;
        for (const size_t index : lines) {
            const QRectF& box = m_lines[index].box;
            const auto isAbove = [&](const Cell& cell) { return isBelow(index, cell.end - 1); };
            if (!rows.empty())
                joinStretched(rows.back(), index, all);
            if (rows.empty()) {
                rows.emplace_back();
            } else if (Cell& last = rows.back().back();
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
    void joinStretched(Row& row, size_t next, const std::vector<size_t>& all) const
    {
        constexpr double slack = 1;
        const auto first = std::ranges::find_if(row, [&](const Cell& cell) {
            return std::abs(cell.box.left() - m_lines[next].box.left()) < slack;
        });
        const auto isApart = [this](const Cell& cell, const Cell& other) {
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
                   && box.right() > std::next(first)->box.left()
                   && (line == next || standsBehind(line, first->box.left(), all));
        };
        if (std::ranges::any_of(all, goesBack)
            || (first != row.begin() && std::ranges::any_of(all, coversGap))) {
            first->end = next;
            first->box |= row.back().box;
            row.erase(std::next(first), row.end());
        }
    }

    /// Whether another line ends before `left`, on the level of this one.
    bool standsBehind(size_t line, double left, const std::vector<size_t>& all) const
    {
        return std::ranges::any_of(
            all, [&](size_t other) { return isLevel(other, line) && m_lines[other].box.right() < left; });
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
    bool goesOn(const Cell& cell, size_t line) const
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
    bool spansRows(const Cell& first, size_t line) const
    {
        const QRectF& box = m_lines[line].box;
        const double top = first.box.center().y(), bottom = box.center().y();
        return hasRuleBetween(top, bottom, first.box.center().x())
               && !hasRuleBetween(top, bottom, box.center().x());
    }

    bool isNextItem(const Cell& cell, size_t line) const
    {
        const QRectF& box = m_lines[line].box;
        return isBelow(line, cell.end - 1) && shareColumn(cell.box, box)
               && beginsItem(textOf(m_page, m_lines[line]).trimmed());
    }

    /// Whether nothing of the text is drawn amid a row. A head that comes again on each page is none of it.
    bool isDrawnWhole(const Row& row) const
    {
        const size_t first = row.front().first;
        const auto drawn = std::span(m_lines).subspan(first, row.back().end - first);
        return size_t(std::ranges::count(drawn, Kind::Text, &PageLine::kind)) == lineCount(row);
    }

    static size_t lineCount(const Row& row)
    {
        size_t count = 0;
        for (const Cell& cell : row)
            count += cell.end - cell.first;
        return count;
    }

    /// Whether most lines stand beside others.
    static bool standBeside(const std::vector<Row>& rows)
    {
        size_t beside = 0, alone = 0;
        for (const Row& row : rows)
            (row.size() > 1 ? beside : alone) += lineCount(row);
        return beside > 2 * alone;
    }

    /// Whether rows are drawn one after the other. Programs are read line by line, and text in two columns
    /// has more of them.
    bool mayBeCells(const std::vector<Row>& rows) const
    {
        constexpr size_t mostLines = 5;
        constexpr double leastPitch = 0.8; // parts of a formula stand closer
        size_t lines = 0, cells = 0, programs = 0;
        for (const Row& row : rows) {
            const size_t first = row.front().first;
            if (isBesideOther(first) || !isDrawnWhole(row))
                return false;
            if (row.size() == 1)
                continue;
            cells += row.size();
            for (const Cell& cell : row) {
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
                    if (index + 1 == cell.end) {
                        if (textOf(m_page, line).endsWith(brokenWord))
                            return false; // a stretched blank was taken for a gap
                        continue;
                    }
                    const PageLine& next = m_lines[index + 1];
                    const double pitch = std::abs(next.foot - line.foot) / line.size;
                    if (pitch > 1. / 3 && pitch < leastPitch)
                        return false;
                }
            }
        }
        return lines <= mostLines * cells && 2 * programs <= lines;
    }

    static size_t cellCount(const std::vector<Row>& rows)
    {
        size_t count = 0;
        for (const Row& row : rows)
            count += row.size();
        return count;
    }

    /// Whether most lines end before they fill their cell, as those of addresses and poems, which are read
    /// one by one.
    bool endsLines(const std::vector<Row>& rows) const
    {
        int filled = 0, ended = 0;
        for (const Cell& cell : rows | std::views::join) {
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
    static bool hasColumns(const std::vector<Row>& rows)
    {
        const auto hasCells = [](const Row& row) { return row.size() > 1; };
        const auto hasGapAt = [](double x) {
            return [x](const Row& row) {
                return row.front().box.right() < x && row.back().box.left() > x
                       && std::ranges::none_of(row, [x](const Cell& cell) {
                              return cell.box.left() <= x && cell.box.right() >= x;
                          });
            };
        };
        const auto count = std::ranges::count_if(rows, hasCells);
        return count > 1 && std::ranges::any_of(rows | std::views::filter(hasCells), [&](const Row& row) {
                   const double gap = (row[0].box.right() + row[1].box.left()) / 2;
                   return 3 * std::ranges::count_if(rows, hasGapAt(gap)) >= 2 * count;
               });
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    const std::vector<double> m_widths; ///< as typewriterWidths() has them
    int m_rowCount;
};

/// What stands level on a page that a spreadsheet printed, from the left.
using SheetRow = std::vector<const PageLine*>;

/// Takes pieces out of `rest` so long as they follow one another from the left and from the top.
void takeRows(std::span<const PageLine>& rest, std::vector<SheetRow>& rows)
{
    for (; !rest.empty(); rest = rest.subspan(1)) {
        const QRectF& box = rest.front().box;
        const QRectF last = rows.empty() ? QRectF() : rows.back().back()->box;
        const bool isInRow = !rows.empty() && areLevel(last, box);
        const bool isBelow = rows.empty() || box.top() > last.center().y();
        if (isInRow ? box.left() < last.right() : !isBelow)
            return;
        if (!isInRow)
            rows.emplace_back();
        rows.back().push_back(&rest.front());
    }
}

/// Puts the lines of a cell into the row that they stand in, or between two rows. Returns whether there was
/// room for them.
bool putInRow(std::span<const PageLine> cell, std::vector<SheetRow>& rows)
{
    QRectF box;
    for (const PageLine& line : cell)
        box |= line.box;
    const auto isBeside = [&](const PageLine* other) { return areLevel(other->box, box); };
    const auto isLevel = [&](const SheetRow& row) { return std::ranges::any_of(row, isBeside); };
    const auto isBelow = [&](const SheetRow& row) { return row.front()->box.top() > box.center().y(); };
    const auto covers = [&](const PageLine* other) {
        return isBeside(other) && other->box.left() < box.right() && other->box.right() > box.left();
    };
    auto row = std::ranges::find_if(rows, isLevel);
    if (row == rows.end()) {
        const auto next = std::ranges::find_if(rows, isBelow);
        if (next == rows.end())
            return false;
        row = rows.emplace(next);
    } else if (std::any_of(std::next(row), rows.end(), isLevel) || std::ranges::any_of(*row, covers)) {
        return false;
    }
    auto next =
        std::ranges::find_if(*row, [&](const PageLine* other) { return other->box.left() > box.left(); });
    for (const PageLine& line : cell)
        next = std::next(row->insert(next, &line));
    return true;
}

/// Spreadsheets draw the cells that have several lines after all others, and perhaps the page's foot before
/// them. Puts both where they stand.
void sortSheet(std::vector<PageLine>& lines)
{
    const auto first = std::ranges::find(lines, Kind::Text, &PageLine::kind);
    std::span<const PageLine> rest(first, lines.end());
    const auto isTurned = [&](const PageLine& line) { return line.turns != first->turns; };
    std::vector<SheetRow> rows;
    takeRows(rest, rows);
    if (rest.empty() || std::any_of(first, lines.end(), isTurned))
        return;
    const auto isAboveFoot = [&](const PageLine& line) {
        return line.box.bottom() < rows.back().front()->box.top();
    };
    if (std::ranges::all_of(rest, isAboveFoot)) {
        const SheetRow foot = std::move(rows.back());
        rows.pop_back();
        takeRows(rest, rows);
        rows.push_back(foot);
    }
    const size_t next = lines.size() - rest.size();
    if (!rest.empty() && topOfCellBefore(lines, next) + 1 < next)
        return; // other programs draw one after the other
    while (!rest.empty()) {
        size_t count = 1;
        while (count < rest.size() && isRightBelow(rest[count], rest[count - 1])
               && shareColumn(rest[count].box, rest.front().box))
            ++count;
        if (count == 1 || !putInRow(rest.first(count), rows))
            return;
        rest = rest.subspan(count);
    }
    const auto hasCells = [](const SheetRow& row) { return row.size() > 1; };
    if (2 * std::ranges::count_if(rows, hasCells) <= std::ssize(rows))
        return;
    std::vector<PageLine> sorted;
    for (const PageLine* line : rows | std::views::join)
        sorted.push_back(*line);
    std::ranges::move(sorted, first);
}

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
            if (row > 0 && m_lines[row - 1].isInTable() && last.cell.column > m_lines[row].cell.column)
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
        return line.kind == Kind::Text && std::ranges::none_of(m_lines, isBeside)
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
    const TableJudge judge(page, lines, habits, edges);
    int rowCount = RuledTables(page, lines, habits, markGlosses(page, lines)).mark();
    for (size_t next = 1; next < lines.size(); ++next) {
        const PageLine &line = lines[next], &previous = lines[next - 1];
        if (previous.isInTable() || line.isInTable() || line.box.top() > previous.box.bottom()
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
        for (const Row& row : grid.rows()) {
            ++rowCount;
            for (const Cell& cell : row) {
                for (size_t index = cell.first; index < cell.end; ++index)
                    lines[index].cell = {rowCount, int(cell.column)};
            }
        }
    }
    EmptyRows(page, lines, rowCount).mark();
}

} // namespace formats
