#include "formats/pdf/columns/TextColumns.h"

#include "formats/pdf/Wording.h"
#include "formats/pdf/columns/Gutter.h"
#include "formats/pdf/columns/RecognisedColumns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <span>

namespace formats {
namespace {

/// For each line, whether it is mostly words, as those of prose are. Programs that recognise text often read
/// across two columns of tasks, too, whose lines have more numbers.
std::vector<bool> findWorded(const PageLetters& page, const std::vector<PageLine>& lines)
{
    constexpr int fewestLetters = 15;
    const double leastShare = wasScanned(page) ? 0.75 : 0.9;
    std::vector<bool> worded;
    for (const PageLine& line : lines) {
        const auto letters =
            std::ranges::count_if(textOf(page, line), [](QChar each) { return each.isLetter(); });
        worded.push_back(letters >= fewestLetters && letters > leastShare * line.letterCount);
    }
    return worded;
}

/// Two columns whose lines the file has in turns, from the one at `first` on and the next, which stands
/// beside it. Other things look so, too.
class ColumnPair
{
public:
    /// `worded` as the function has it.
    ColumnPair(const PageLetters& page, const std::vector<PageLine>& lines, const std::vector<bool>& worded,
               size_t first)
        : m_page(page), m_lines(lines), m_worded(worded), m_isScanned(wasScanned(page)), m_first(first),
          m_end(first + 2), m_gutter(lines[first], lines[first + 1])
    {
        findEnd();
        for (size_t index = m_first; index < m_end; ++index) {
            if (lines[index].isPlain())
                columnOf(lines[index]).lines.push_back(index);
        }
    }

    size_t first() const { return m_first; }
    size_t end() const { return m_end; }
    bool isOnLeft(const PageLine& line) const { return m_gutter.isRightOf(line); }

    bool areProse()
    {
        constexpr int fewestLevel = 3;
        return m_levelCount >= fewestLevel && isWorded(m_left) && isWorded(m_right) && isProse(m_left)
               && isProse(m_right);
    }

private:
    struct Column
    {
        std::deque<size_t> lines;
        double right = 0; ///< where its longest lines end
    };

    Column& columnOf(const PageLine& line) { return isOnLeft(line) ? m_left : m_right; }

    /// Leaves out what stands below the last two lines that are level.
    void findEnd()
    {
        constexpr double farBack = 1.7; // up the page, in sizes of the type
        double foot = 0;
        size_t last = m_first + 1;
        for (size_t next = m_end; next < m_lines.size(); ++next) {
            const PageLine& line = m_lines[next];
            if (!line.isPlain()) // such as a line's number
                continue;
            if (!m_gutter.isLeftBy(line) || foot - line.foot > farBack * line.size)
                break;
            if (isOnLeft(m_lines[last]) != isOnLeft(line) && areLevel(m_lines[last].box, line.box)) {
                m_end = next + 1;
                ++m_levelCount;
            }
            foot = std::max(foot, line.foot);
            last = next;
        }
    }

    bool isWorded(const Column& column) const
    {
        return 2 * std::ranges::count_if(column.lines, [this](size_t line) { return m_worded[line]; })
               > std::ssize(column.lines);
    }

    /// Whether sentences fill the lines of a column and go on in the next ones. A table's cells end early,
    /// and begin with a capital or a number.
    bool isProse(Column& column) const
    {
        std::vector<double> rights;
        for (const size_t line : column.lines) {
            if (m_worded[line])
                rights.push_back(m_lines[line].box.right());
        }
        column.right = quantile(std::move(rights), 0.9); // some reach too far
        int sentences = 0, ended = 0;
        for (size_t index = 0; index + 1 < column.lines.size(); ++index) {
            const size_t line = column.lines[index], next = column.lines[index + 1];
            const bool isFull = goesOn(column, line, next);
            sentences += isFull && beginsWithinSentence(m_lines[next]) ? 1 : 0;
            ended += !isFull && !endsSentence(textOf(m_page, m_lines[line]).trimmed()) ? 1 : 0;
        }
        return sentences > 2 * ended;
    }

    /// Whether a line had no room for the first word of the next one, which is right below it.
    bool goesOn(const Column& column, size_t line, size_t next) const
    {
        const PageLine& last = m_lines[line];
        const double end = last.box.right() + leastBlank * last.size + firstWordWidth(m_page, m_lines[next]);
        return isRightBelow(m_lines[next], last, m_isScanned) && end > column.right;
    }

    bool beginsWithinSentence(const PageLine& line) const
    {
        const QStringView words = textOf(m_page, line).trimmed();
        const bool hasNoCase = !words.isEmpty() && words.front().category() == QChar::Letter_Other;
        return hasNoCase || goesOnLower(words);
    }

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const std::vector<bool>& m_worded;
    const bool m_isScanned;
    size_t m_first;
    size_t m_end;
    int m_levelCount = 1; ///< how often lines of both columns stand side by side
    Gutter m_gutter;
    Column m_left;
    Column m_right;
};

/// Whether a piece may go on in the `next` one, behind a wide blank. Notes beside the text are set in smaller
/// type.
bool mayGoOnIn(const PageLine& next, const PageLine& piece)
{
    constexpr double widestGap = 3;
    return piece.isPlain() && next.isPlain() && hangsBefore(piece, next, widestGap)
           && isSameSize(piece.size, next.size, true);
}

/// Pieces that follow one another in a line.
struct Stretch
{
    std::span<const PageLine> pieces;
    QRectF box;
};

std::vector<Stretch> stretchesOf(std::span<const PageLine> lines)
{
    std::vector<Stretch> stretches;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        QRectF box = lines[first].box;
        for (end = first + 1; end < lines.size() && mayGoOnIn(lines[end], lines[end - 1]); ++end)
            box |= lines[end].box;
        stretches.push_back({lines.subspan(first, end - first), box});
    }
    return stretches;
}

/// Whether the gap between `start` and `rest` is none between columns: what stands right above and below them
/// covers it.
bool isGapCovered(const std::vector<Stretch>& all, const Stretch& start, const Stretch& rest)
{
    constexpr double widestPitch = 2;
    const PageLine& last = start.pieces.back();
    const QRectF line = start.box | rest.box;
    bool hasAbove = false, hasBelow = false, isCoveredAbove = false, isCoveredBelow = false;
    for (const Stretch& other : all) {
        const PageLine& first = other.pieces.front();
        const double fall = (first.foot - last.foot) / last.size;
        if (!first.isPlain() || first.turns != last.turns || std::abs(fall) < 0.5
            || std::abs(fall) > widestPitch || other.box.right() < line.left()
            || other.box.left() > line.right())
            continue;
        const bool coversGap = other.box.left() < last.box.right() && other.box.right() > rest.box.left();
        (fall < 0 ? hasAbove : hasBelow) = true;
        (fall < 0 ? isCoveredAbove : isCoveredBelow) |= coversGap;
    }
    return (hasAbove || hasBelow) && hasAbove == isCoveredAbove && hasBelow == isCoveredBelow;
}

/// Whether `rest` goes on behind `start` in one line of prose.
bool areOneLine(const std::vector<Stretch>& all, const Stretch& start, const Stretch& rest)
{
    constexpr int fewWords = 4; // the parts of a formula may stand in any order
    const PageLine &last = start.pieces.back(), &next = rest.pieces.front();
    if (next.wordCount <= fewWords || !mayGoOnIn(next, last))
        return false;
    const QRectF gap(last.box.topRight(), next.box.bottomLeft());
    // As a small picture that is made of letters.
    const auto standsBetween = [&](const Stretch& other) { return gap.contains(other.box.center()); };
    return std::ranges::none_of(all, standsBetween) && isGapCovered(all, start, rest);
}

/// Whether a sentence goes on from the end of one column in `line`, at the top of the next one, and not in
/// what the file has there.
bool isTopOfColumn(const PageLetters& page, const PageLine& line, const PageLine& last, const PageLine& next)
{
    constexpr int fewWords = 4; // a formula may have them
    const auto goesOnIn = [&](const PageLine& other) { return goesOnLower(textOf(page, other).trimmed()); };
    return last.isPlain() && next.isPlain() && std::min(last.wordCount, line.wordCount) > fewWords
           && line.turns == next.turns && isInNextColumn(line, last) && shareColumn(line.box, next.box)
           && goesOnIn(line) && !goesOnIn(next);
}

/// Office programs draw boxes of text after all the rest. Puts one at the top of a column before what is
/// below it, if a sentence goes on there from the column before.
void placeTops(const PageLetters& page, std::vector<PageLine>& lines)
{
    for (size_t first = 2; first < lines.size(); ++first) {
        if (!lines[first].isPlain() || lines[first].box.top() > lines[first - 1].box.top())
            continue;
        size_t top = first - 1;
        while (top > 0 && !isTopOfColumn(page, lines[first], lines[top - 1], lines[top]))
            --top;
        if (top == 0)
            continue;
        const QRectF below = lines[top].box;
        const auto isBelow = [&](const PageLine& line) {
            return line.box.center().y() > below.top() || line.box.right() < below.left();
        };
        const auto from = lines.begin() + std::ptrdiff_t(first);
        std::rotate(lines.begin() + std::ptrdiff_t(top), from, std::find_if(from, lines.end(), isBelow));
    }
}

/// Programs that recognise text may take wide blanks for the gap between two columns, and have what stands
/// before those of several lines first. Puts each start before the rest of its line.
void joinTornLines(std::vector<PageLine>& lines)
{
    constexpr std::ptrdiff_t mostBetween = 20;
    std::vector<Stretch> stretches = stretchesOf(lines);
    const std::vector<Stretch> all = stretches;
    bool isTorn = false;
    for (auto start = stretches.end(); start != stretches.begin();) {
        --start;
        const auto end = start + std::min(mostBetween, stretches.end() - start);
        const auto isOtherLine = [&](const Stretch& other) { // and no power or index
            return !areLevel(other.box, start->box)
                   && isSameSize(other.pieces.front().size, start->pieces.back().size, true);
        };
        const auto rest = std::find_if(std::next(start), end,
                                       [&](const Stretch& other) { return areOneLine(all, *start, other); });
        if (rest != end && std::any_of(start, rest, isOtherLine)) {
            std::rotate(start, std::next(start), rest);
            isTorn = true;
        }
    }
    if (!isTorn)
        return;
    std::vector<PageLine> mended;
    for (const Stretch& stretch : stretches)
        mended.insert(mended.end(), stretch.pieces.begin(), stretch.pieces.end());
    lines = std::move(mended);
}

/// Lines of one column that follow one another down the page, from `first` to before `end`.
struct ColumnLines
{
    size_t first = 0;
    size_t end = 0;
    QRectF box;

    size_t count() const { return end - first; }
};

/// `isNext` tells whether a line may follow another one in a column.
std::vector<ColumnLines> columnsOf(const std::vector<PageLine>& lines,
                                   const std::function<bool(const PageLine&, const PageLine&)>& isNext)
{
    std::vector<ColumnLines> columns;
    for (size_t index = 0; index < lines.size(); ++index) {
        const PageLine& line = lines[index];
        const bool goesOn = !columns.empty() && line.isPlain() && line.turns == lines[index - 1].turns
                            && lines[index - 1].isPlain() && shareColumn(line.box, columns.back().box)
                            && isNext(line, lines[index - 1]);
        if (!goesOn)
            columns.push_back({index, index, {}});
        columns.back().end = index + 1;
        columns.back().box |= line.box;
    }
    return columns;
}

/// Whether the column on the left is drawn after that on the right, and their heading after both.
bool areDrawnBackward(const ColumnLines& right, const ColumnLines& left, const std::vector<PageLine>& lines)
{
    constexpr size_t fewestLines = 10;
    constexpr double mostDifference = 0.1;
    const double shared =
        std::min(left.box.bottom(), right.box.bottom()) - std::max(left.box.top(), right.box.top());
    const double width = left.box.width(), size = lines[left.first].size;
    const auto isHeading = [&](const PageLine& line) {
        return line.isPlain() && line.turns == 0 && isLarger(line.size, size)
               && shareColumn(line.box, left.box)
               && line.box.bottom() < std::min(left.box.top(), right.box.top());
    };
    return std::min(left.count(), right.count()) >= fewestLines && lines[left.first].turns == 0
           && left.box.right() < right.box.left()
           && shared > 0.5 * std::min(left.box.height(), right.box.height())
           && std::abs(width - right.box.width()) < mostDifference * width
           && std::any_of(lines.begin() + std::ptrdiff_t(left.end), lines.end(), isHeading);
}

/// Programs that lay out magazines draw a page's boxes in any order. Puts the left one of two columns first
/// if the heading above them comes last.
void putLeftColumnFirst(std::vector<PageLine>& lines)
{
    const std::vector<ColumnLines> columns = columnsOf(
        lines, [](const PageLine& line, const PageLine& last) { return line.foot > last.foot - line.size; });
    for (size_t index = 1; index < columns.size(); ++index) {
        const ColumnLines &right = columns[index - 1], &left = columns[index];
        if (!areDrawnBackward(right, left, lines))
            continue;
        const double top = std::min(left.box.top(), right.box.top());
        const std::span found = std::span(lines).subspan(right.first);
        std::ranges::rotate(found.first(left.end - right.first),
                            found.begin() + std::ptrdiff_t(right.count()));
        stableSort(found, {}, [=](const PageLine& line) { return line.box.bottom() > top; });
        return;
    }
}

/// Programs that lay out pages may draw the captions of figures side by side in any order. Puts each before
/// those on its right.
void sortCaptions(const PageLetters& page, std::vector<PageLine>& lines)
{
    // And no formula, list of names or rest of a sentence.
    const auto isCaption = [&](const ColumnLines& block) {
        const PageLine& line = lines[block.first];
        return block.count() > 1 && line.wordCount > 1 && line.turns == 0
               && firstSign(textOf(page, line)).isUpper();
    };
    std::vector<ColumnLines> blocks =
        columnsOf(lines, [](const PageLine& line, const PageLine& last) { return isRightBelow(line, last); });
    for (auto block = blocks.begin(); block != blocks.end(); ++block) {
        const PageLine& first = lines[block->first];
        const auto isOnRight = [&](const ColumnLines& other) {
            const PageLine& right = lines[other.first];
            return isCaption(other) && isSameSize(first.size, right.size) && areLevel(first.box, right.box)
                   && other.box.left() - block->box.right() > widestBlank * first.size;
        };
        auto place = block;
        while (isCaption(*block) && place != blocks.begin() && isOnRight(*std::prev(place)))
            --place;
        std::rotate(place, block, std::next(block));
    }
    std::vector<PageLine> sorted;
    for (const ColumnLines& block : blocks)
        sorted.insert(sorted.end(), lines.begin() + std::ptrdiff_t(block.first),
                      lines.begin() + std::ptrdiff_t(block.end));
    lines = std::move(sorted);
}

/// Some files draw two columns of prose level by level, such as a text and its translation. Puts the `lines`
/// of each column together.
void partColumns(const PageLetters& page, std::vector<PageLine>& lines)
{
    std::vector<bool> worded = findWorded(page, lines);
    for (size_t first = 0; first + 1 < lines.size(); ++first) {
        const PageLine &line = lines[first], &next = lines[first + 1];
        if (!line.isPlain() || !next.isPlain() || !(worded[first] || worded[first + 1])
            || Gutter(line, next).isEmpty() || !areLevel(line.box, next.box))
            continue;
        ColumnPair columns(page, lines, worded, first);
        if (!columns.areProse())
            continue;
        const std::span found = std::span(lines).subspan(columns.first(), columns.end() - columns.first());
        stableSort(found, {}, [&](const PageLine& each) { return !columns.isOnLeft(each); });
        worded = findWorded(page, lines);
    }
}

} // namespace

void sortColumns(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr size_t mostLines = 2000; // the work may grow with their square
    if (lines.size() > mostLines)
        return;
    placeTops(page, lines);
    joinTornLines(lines);
    partColumns(page, lines);
    if (wasScanned(page))
        partRecognisedColumns(lines);
    putLeftColumnFirst(lines);
    sortCaptions(page, lines);
}

} // namespace formats
