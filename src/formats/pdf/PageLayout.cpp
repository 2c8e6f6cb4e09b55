#include "formats/pdf/PageLayout.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Hyphens.h"
#include "formats/pdf/LineKinds.h"
#include "formats/pdf/Paragraphs.h"
#include "formats/pdf/SquareLetters.h"
#include "formats/pdf/TableCells.h"
#include "formats/pdf/UprightLetters.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <map>
#include <optional>

namespace formats {
namespace {

using Kind = PageLine::Kind;

bool isAbove(const PrintedLine& line, const PrintedLine& other)
{
    return areLevel(line.box, other.box) ? line.box.left() < other.box.left()
                                         : line.box.center().y() < other.box.center().y();
}

/// Qt Pdf sorts what stands side by side on the page from left to right. If that is turned, its lines run
/// from the last to the first, or their parts do.
void undoSorting(std::vector<PrintedLine>& pieces, const QString& text)
{
    const auto isSorted = [&](const PrintedLine& piece, const PrintedLine& next) {
        const bool isChinese = fillsSquare(text[next.stretches.front().start].unicode()); // or Japanese
        if (piece.turns != next.turns || isChinese)
            return false;
        return next.turns == 1   ? next.foot < piece.foot - piece.size / 2 && shareColumn(next.box, piece.box)
               : next.turns == 2 ? next.box.right() < piece.box.center().x() && areLevel(next.box, piece.box)
                                 : false;
    };
    for (auto first = pieces.begin(); first != pieces.end();) {
        const auto last = std::adjacent_find(first, pieces.end(), std::not_fn(isSorted));
        const auto end = last == pieces.end() ? last : std::next(last);
        std::reverse(first, end);
        first = end;
    }
}

/// Where lines run leftward, the numbers of an entry of the contents may come before its words.
void sortEntries(std::vector<PrintedLine>& pieces, const PageLetters& page)
{
    for (auto words = pieces.begin(); words != pieces.end(); ++words) {
        if (words->turns != mirrored || std::ranges::none_of(textOf(page, *words), runsLeftward))
            continue;
        const auto isNumber = [&](const PrintedLine& piece) {
            return piece.turns == mirrored && std::abs(piece.foot - words->foot) < words->size / 3
                   && std::ranges::none_of(textOf(page, piece), [](QChar each) { return each.isLetter(); });
        };
        const auto first = std::find_if_not(std::reverse_iterator(words), pieces.rend(), isNumber).base();
        std::ranges::subrange entry(first, std::next(words));
        stableSort(entry, {}, [](const PrintedLine& piece) { return piece.box.left(); });
    }
}

/// Programs that print web pages draw the numbers and signs of lists after all the text.
void placeMarks(std::vector<PrintedLine>& pieces, const PageLetters& page)
{
    constexpr int longestMark = 6;
    for (size_t index = 1; index < pieces.size(); ++index) {
        const PrintedLine& mark = pieces[index];
        if (mark.wordCount != 1 || mark.letterCount > longestMark
            || !beginsItem(textOf(page, mark).trimmed().toString() + u' '))
            continue;
        const auto begin = pieces.begin(), drawn = begin + std::ptrdiff_t(index);
        const auto line = std::find_if(begin, drawn, [&](const PrintedLine& piece) {
            return hangsBefore(mark, piece, 2) && !beginsItem(textOf(page, piece).trimmed());
        });
        const auto hasMark = [&](const PrintedLine& piece) { return hangsBefore(piece, *line, 2); };
        if (line != drawn && std::none_of(begin, line, hasMark))
            std::rotate(line, drawn, std::next(drawn));
    }
}

/// A formula may be drawn after all the text. The order is the file's, but where a line goes far back up its
/// column and there is room for it between two lines that follow each other.
void putInPlace(std::vector<PrintedLine>& lines)
{
    constexpr double farBack = 2.5;    // in lines
    constexpr size_t mostLines = 2000; // the work may grow with their square
    if (lines.size() > mostLines)
        return;
    std::vector<PrintedLine> ordered;
    size_t last = 0; // where the line before went
    for (PrintedLine& line : lines) {
        size_t place = ordered.empty() ? 0 : last + 1;
        const bool isText = line.kind == Kind::Text;
        const auto fits = [&](size_t at) {
            if (at == 0 || at >= ordered.size())
                return false;
            const PrintedLine &before = ordered[at - 1], &after = ordered[at];
            const auto isNeighbour = [&](const PrintedLine& other) {
                return other.kind == Kind::Text && other.turns == line.turns
                       && (areLevel(other.box, line.box) || shareColumn(other.box, line.box));
            };
            const bool isInRow = before.isInTable() && before.cell.row == after.cell.row;
            return !isInRow && isNeighbour(before) && isNeighbour(after) && isAbove(before, line)
                   && isAbove(line, after);
        };
        const auto isFarBack = [&](const PrintedLine& previous) {
            return previous.turns == line.turns && previous.kind == Kind::Text
                   && previous.box.top() - line.box.top() > farBack * std::max(previous.size, line.size)
                   && shareColumn(previous.box, line.box);
        };
        if (isText && !line.isInTable() && place > 0
            && (place < ordered.size() ? !fits(place) : isFarBack(ordered[last]))) {
            size_t slot = ordered.size();
            while (slot > 0 && !fits(slot))
                --slot;
            place = slot > 0 ? slot : ordered.size();
        } else if (!isText || line.isInTable()) {
            place = ordered.size();
        }
        ordered.insert(ordered.begin() + std::ptrdiff_t(place), std::move(line));
        if (isText)
            last = place;
    }
    lines = std::move(ordered);
}

/// Whether `next` goes on in the line, also as a part of a formula, above or below what is before it. What
/// stands beside a large initial is a line of its own.
bool continues(const PrintedLine& line, const PrintedLine& next)
{
    constexpr double largest = 1.7;
    if (line.kind != next.kind || line.turns != next.turns || line.cell != next.cell
        || next.box.right() < line.box.left())
        return false;
    const bool goesBack = next.box.left() < line.stretches.back().box.left();
    constexpr std::ptrdiff_t longestFormula = 50;
    const auto end = line.stretches.end();
    return std::any_of(
        end - std::min(std::ssize(line.stretches), longestFormula), end, [&](const Stretch& each) {
            return areLevel(each.box, next.box) && (!goesBack || each.size < largest * next.size);
        });
}

/// The line that `piece` ends, though notes were drawn in between: such is the mark of a footnote.
PrintedLine* lineEndedBy(const PrintedLine& piece, std::vector<PrintedLine>& lines)
{
    const auto line = std::ranges::find(lines.rbegin(), lines.rend(), piece.kind, &PrintedLine::kind);
    if (line == lines.rend() || line->turns != piece.turns || line->cell != piece.cell)
        return nullptr;
    const Stretch& last = line->stretches.back();
    const bool isRightBehind = std::abs(piece.box.left() - last.box.right()) < leastBlank * last.size;
    return isRightBehind && areLevel(last.box, piece.box) ? &*line : nullptr;
}

std::vector<PrintedLine> joined(std::vector<PrintedLine> pieces)
{
    std::vector<PrintedLine> lines;
    for (PrintedLine& piece : pieces) {
        if (!lines.empty() && continues(lines.back(), piece))
            lines.back().append(piece);
        else if (PrintedLine* line = lineEndedBy(piece, lines))
            line->append(piece);
        else
            lines.push_back(std::move(piece));
    }
    return lines;
}

/// Whether a stretch is a number that is raised before larger letters, as the mass of "¹⁴C".
bool isRaisedBefore(const std::vector<Stretch>& stretches, size_t index, const QString& text)
{
    const Stretch& raised = stretches[index];
    const auto isDigit = [](QChar each) { return each.isDigit(); };
    if (!std::ranges::all_of(QStringView(text).sliced(raised.start, raised.length()), isDigit))
        return false;
    for (size_t next = index + 1; next < stretches.size() && !stretches[next].isAfterBlank; ++next) {
        const Stretch& letter = stretches[next];
        if (raised.size < 0.9 * letter.size)
            return isRaisedBeside(raised, letter);
    }
    return false;
}

/// Raised parts are smaller than what stands before them, and end above its foot. A power may have blanks.
void appendParts(PageLine& to, const PrintedLine& line, const QString& text)
{
    const Stretch* base = nullptr;
    for (size_t index = 0; index < line.stretches.size(); ++index) {
        const Stretch& stretch = line.stretches[index];
        const Stretch* last = index > 0 ? &line.stretches[index - 1] : nullptr;
        const double unit = base ? base->size : 0;
        const bool isAfterPower = last && to.parts.back().height > 0;
        const bool goesOn = isAfterPower && isSameSize(stretch.size, last->size)
                            && std::abs(stretch.box.bottom() - last->box.bottom()) < 0.1 * unit;
        const bool isPower = base && stretch.size < 0.9 * unit && (!stretch.isAfterBlank || goesOn)
                             && stretch.box.bottom() < base->box.bottom() - 0.25 * unit
                             && stretch.box.left() > base->box.right() - 0.3 * unit;
        const bool isBefore = (!last || stretch.isAfterBlank) && isRaisedBefore(line.stretches, index, text);
        const bool isInPower = isAfterPower && isRaisedBeside(stretch, *last);
        const int height = isPower && isInPower ? 2 : int(isPower || isBefore);
        to.parts.push_back({stretch, stretch.isAfterBlank, height});
        if (!isPower && !(base && stretch.size < 0.9 * unit))
            base = &stretch;
    }
}

/// -1 if there is none.
int hyphenAtEnd(const QString& text, const PageLine& line)
{
    const TextExtent last = line.parts.back();
    const QStringView words = QStringView(text).sliced(last.start, last.length()).trimmed();
    const bool breaksWord = line.kind == Kind::Program ? words.endsWith(brokenWord) : endsWithinWord(words);
    return breaksWord ? int(words.end() - text.begin()) - 1 : -1;
}

/// Where a note of the margin is read: before the paragraph that it stands beside, or after one that comes
/// from the page before. Counted in `text`.
size_t placeBeside(const PrintedLine& note, const std::vector<PrintedLine>& text)
{
    const auto beside = std::ranges::min_element(text, {}, [&](const PrintedLine& line) {
        return std::abs(line.box.center().y() - note.box.center().y());
    });
    auto first = beside;
    while (first != text.begin() && !first->beginsBlock)
        --first;
    if (first != text.end() && first->beginsBlock)
        return size_t(first - text.begin());
    return size_t(std::ranges::find_if(beside, text.end(), &PrintedLine::beginsBlock) - text.begin());
}

/// Whether a note of the margin stands right below another, as in a column of its own, whose type is smaller.
/// They are read together.
bool isInColumn(const PrintedLine& note, const PrintedLine& next, double bodySize)
{
    const double gap = next.box.top() - note.box.bottom();
    return note.kind == next.kind && next.wordCount > 2 && next.size < 0.94 * bodySize && gap > 0
           && gap < 2 * next.size && std::abs(next.box.left() - note.box.left()) < next.size;
}

/// Where a figure is read that stands within a paragraph: after that. If the paragraph goes on overleaf,
/// there is no such place.
size_t placeAfterParagraph(const PrintedLine& figure, const std::vector<PrintedLine>& text)
{
    const auto next = std::ranges::find_if(text, [&](const PrintedLine& line) {
        return line.stretches.front().start > figure.stretches.front().start;
    });
    return size_t(std::ranges::find_if(next, text.end(), &PrintedLine::beginsBlock) - text.begin());
}

/// Puts notes and figures between the paragraphs, and the head before them.
std::vector<PrintedLine> inReadingOrder(std::vector<PrintedLine> lines, bool endsWithinBlock, double bodySize)
{
    const auto end = std::ranges::find_if_not(lines, &PrintedLine::isText);
    const std::vector<PrintedLine> text(lines.begin(), end);
    if (text.empty())
        return lines;

    size_t lastBlock = text.size();
    if (endsWithinBlock) {
        const auto begin = std::ranges::find_if(text.rbegin(), text.rend(), &PrintedLine::beginsBlock);
        lastBlock = begin == text.rend() ? text.size() : size_t(text.rend() - begin) - 1;
    }
    std::multimap<size_t, PrintedLine> notes; // by the line of text that comes after
    std::vector<PrintedLine> head, foot;
    size_t place = 0;
    for (auto line = end; line != lines.end(); ++line) {
        if (line->kind == Kind::Running) {
            (line->box.center().y() < text.front().box.center().y() ? head : foot).push_back(*line);
            continue;
        }
        if (line->kind == Kind::Footnote)
            place = lastBlock;
        else if (line->kind == Kind::Figure)
            place = std::min(placeAfterParagraph(*line, text), lastBlock);
        else if (line->beginsBlock && !(line != end && isInColumn(*std::prev(line), *line, bodySize)))
            place = placeBeside(*line, text);
        notes.emplace(place, *line);
    }
    std::vector<PrintedLine> ordered = std::move(head);
    for (size_t index = 0; index <= text.size(); ++index) {
        const auto [first, last] = notes.equal_range(index);
        for (auto note = first; note != last; ++note)
            ordered.push_back(note->second);
        if (index < text.size())
            ordered.push_back(text[index]);
    }
    std::ranges::move(foot, std::back_inserter(ordered));
    return ordered;
}

/// What is read without knowing where it stands.
std::vector<PageLine> linesOfText(const QString& text)
{
    std::vector<PageLine> lines;
    int start = 0;
    for (int at = 0; at <= text.size(); ++at) {
        const bool isEnd = at == text.size() || text[at] == u'\n';
        if (!isEnd && text[at] != brokenWord)
            continue;
        const int end = std::min(at + 1, int(text.size()));
        if (!QStringView(text).sliced(start, end - start).trimmed().isEmpty())
            lines.push_back({.parts = {{{start, end}}}});
        start = end;
    }
    for (PageLine& line : lines)
        line.hyphen = hyphenAtEnd(text, line);
    markBlocksByLength(text, lines);
    return lines;
}

/// A character of a page: its line and the part of that, and its place in the page's text.
struct Spot
{
    size_t line = 0;
    size_t part = 0;
    int place = 0;

    auto operator<=>(const Spot&) const = default;
};

/// The first and the last character of `extent`, as the page's text has them, in the lines that are meant.
std::optional<std::pair<Spot, Spot>> edgesOf(TextExtent extent, const std::vector<PageLine>& lines,
                                             const std::function<bool(size_t line)>& isMeant)
{
    std::optional<std::pair<Spot, Spot>> edges;
    for (size_t line = 0; line < lines.size(); ++line) {
        if (!isMeant(line))
            continue;
        for (size_t part = 0; part < lines[line].parts.size(); ++part) {
            const Spot first{line, part, std::max(lines[line].parts[part].start, extent.start)};
            const Spot last{line, part, std::min(lines[line].parts[part].end, extent.end) - 1};
            if (first.place > last.place)
                continue;
            if (!edges || first.place < edges->first.place)
                edges = {first, edges ? edges->second : last};
            if (last.place > edges->second.place)
                edges->second = last;
        }
    }
    return edges;
}

/// The first word of a footnote may stand right behind its raised number, which is no part of it.
void partFromNumber(std::vector<Stretch>& footnote)
{
    if (footnote.size() > 1 && isRaisedBeside(footnote[0], footnote[1]))
        footnote[1].isAfterBlank = true;
}

} // namespace

PageLayout::PageLayout(const PageLetters& letters, int page, const PdfHabits& habits) : m_page(page)
{
    if (letters.letters.empty()) {
        m_lines = linesOfText(letters.text);
        return;
    }
    for (const Fraction& fraction : letters.fractions) {
        if (fraction.bar.width() < fraction.size)
            m_smallFractions.push_back({fraction.above.start, fraction.below.end});
    }
    std::vector<PrintedLine> lines = piecesOf(letters);
    undoSorting(lines, letters.text);
    sortEntries(lines, letters);
    placeMarks(lines, letters);
    removeReadings(letters, lines);
    markRunning(letters, lines, page, habits);
    markCells(letters, lines, habits);
    markBoxes(lines);
    markMargin(letters, lines, habits);
    putInPlace(lines);
    lines = joined(std::move(lines));
    sortMixedLines(lines, letters);
    markPrograms(letters, lines, habits);
    markFootnotes(letters, lines, habits);
    for (PrintedLine& line : lines) {
        if (line.kind == Kind::Footnote)
            partFromNumber(line.stretches);
    }
    const bool isScanned = wasScanned(letters);
    markFigures(letters, lines, habits, isScanned);
    stableSort(lines, {}, [](const PrintedLine& line) { return line.isText() ? Kind::Text : line.kind; });
    m_endsWithinBlock = markBlocks(letters, lines, isScanned);
    lines = inReadingOrder(std::move(lines), m_endsWithinBlock, habits.bodySize);
    for (auto next = lines.begin(); next != lines.end();) {
        const PrintedLine& line = *next++;
        m_lines.push_back({.kind = line.kind,
                           .box = turnedBack(line.box, line.turns),
                           .beginsBlock = line.beginsBlock,
                           .indent = line.indent,
                           .isAfterEmptyLine = line.isAfterEmptyLine,
                           .cell = line.cell});
        appendParts(m_lines.back(), line, letters.text);
        if (!line.isInTable() || (next != lines.end() && next->cell == line.cell))
            m_lines.back().hyphen = hyphenAtEnd(letters.text, m_lines.back());
    }
}

std::vector<PageLine> PageLayout::linesIn(const CfiRange& range) const
{
    const int first = range.start.spineIndex(), last = range.end.spineIndex();
    if (first > m_page || last < m_page)
        return {};
    const bool beginsBefore = first < m_page;
    const bool endsBeyond = last > m_page;
    TextExtent extent{beginsBefore ? 0 : range.start.offset(),
                      endsBeyond ? std::numeric_limits<int>::max() : range.end.offset()};
    for (const TextExtent fraction : m_smallFractions) {
        if (extent.start < fraction.end && fraction.end < extent.end)
            extent.start = std::min(extent.start, fraction.start);
        else if (extent.start < fraction.start && fraction.start < extent.end)
            extent.end = std::max(extent.end, fraction.end);
    }
    std::function<bool(size_t)> isMeant = [&](size_t line) { return m_lines[line].isText(); };
    auto edges = edgesOf(extent, m_lines, isMeant);
    if (!beginsBefore && !endsBeyond) {
        const auto isAny = [](size_t) { return true; };
        const auto all = edgesOf(extent, m_lines, isAny);
        if (all && isWithinNotes(all->first.line, all->second.line)
            && all != edgesOf({0, std::numeric_limits<int>::max()}, m_lines, isAny)) {
            isMeant = [&, kind = m_lines[all->first.line].kind](size_t line) {
                return m_lines[line].kind == kind;
            };
            edges = edgesOf(extent, m_lines, isMeant);
        } else if (!edges) {
            isMeant = isAny;
            edges = all;
        }
    }
    if (!edges)
        return {};

    auto [begin, end] = *edges;
    if (beginsBefore)
        begin = {};
    if (endsBeyond)
        end = {m_lines.size()};
    if (end < begin)
        std::swap(begin, end);
    std::vector<PageLine> found;
    for (size_t index = begin.line; index < m_lines.size() && index <= end.line; ++index) {
        if (!isMeant(index))
            continue;
        PageLine line = m_lines[index];
        if (index == end.line) {
            line.parts.resize(end.part + 1);
            line.parts.back().end = end.place + 1;
        }
        if (index == begin.line) {
            line.parts[begin.part].start = std::max(line.parts[begin.part].start, begin.place);
            line.parts.erase(line.parts.begin(), line.parts.begin() + std::ptrdiff_t(begin.part));
        }
        found.push_back(std::move(line));
    }
    return found;
}

const PageLine* PageLayout::firstOfText() const
{
    const auto found = std::ranges::find_if(m_lines, &PageLine::isText);
    return found == m_lines.end() ? nullptr : &*found;
}

const PageLine* PageLayout::lastOfText() const
{
    const auto found = std::ranges::find_if(m_lines.rbegin(), m_lines.rend(), &PageLine::isText);
    return found == m_lines.rend() ? nullptr : &*found;
}

bool PageLayout::isWithinNotes(size_t line, size_t other) const
{
    const Kind kind = m_lines[line].kind;
    return !m_lines[line].isText() && m_lines[other].kind == kind
           && (kind == Kind::Margin || firstOfBlock(line) == firstOfBlock(other));
}

size_t PageLayout::firstOfBlock(size_t line) const
{
    while (line > 0 && !m_lines[line].beginsBlock && m_lines[line - 1].kind == m_lines[line].kind)
        --line;
    return line;
}

} // namespace formats
