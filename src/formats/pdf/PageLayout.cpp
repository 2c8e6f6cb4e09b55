#include "formats/pdf/PageLayout.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/columns/TextBoxes.h"
#include "formats/pdf/columns/TextColumns.h"
#include "formats/pdf/formulas/FormulaLines.h"
#include "formats/pdf/formulas/PowersAndIndices.h"
#include "formats/pdf/kinds/FiguresInText.h"
#include "formats/pdf/kinds/Footnotes.h"
#include "formats/pdf/kinds/HeadsAndFeet.h"
#include "formats/pdf/kinds/LineNumbers.h"
#include "formats/pdf/kinds/MarginNotes.h"
#include "formats/pdf/kinds/ProgramLines.h"
#include "formats/pdf/kinds/SlideSidebar.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/pdf/paragraphs/Paragraphs.h"
#include "formats/pdf/tables/TableCells.h"
#include "formats/pdf/tables/WordGlosses.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;
using Part = PageLine::Part;

/// -1 if there is none.
int hyphenAtEnd(const QString& text, const PageLine& line)
{
    const Part &last = line.parts.back(), &before = line.parts[std::max<size_t>(line.parts.size(), 2) - 2];
    // A hyphen behind an index is a part of its own: "ℓ₁-regularized".
    const int start = before.height != 0 && before.end == last.start ? before.start : last.start;
    const QStringView words = QStringView(text).sliced(start, last.end - start).trimmed();
    const bool breaksWord = line.kind == Kind::Program ? words.endsWith(brokenWord) : endsWithinWord(words);
    return breaksWord ? int(words.end() - text.begin()) - 1 : -1;
}

/// Some programs print a small "↩" where they break a line within a word. Returns whether there was one.
bool takeOutBreakSign(PageLine& line, const QString& text)
{
    if (line.parts.size() < 2)
        return false;
    const Part &sign = line.parts.back(), &last = line.parts[line.parts.size() - 2];
    if (QStringView(text).sliced(sign.start, sign.length()).trimmed() != u"↩" || sign.size > 0.9 * last.size)
        return false;
    line.parts.pop_back();
    return true;
}

/// Whether a line ends with the hyphen of "16th-century". No word is broken behind raised letters.
bool endsBehindPower(const PageLine& line, const QString& text)
{
    if (line.parts.size() < 2)
        return false;
    const Part &sign = line.parts.back(), &power = line.parts[line.parts.size() - 2];
    return power.height > 0 && !sign.isAfterBlank
           && QStringView(text).sliced(sign.start, sign.length()).trimmed() == u"-";
}

/// Where a note of the margin is read: before the paragraph that it stands beside, or after one that comes
/// from the page before. Counted in `text`.
size_t placeBeside(const PageLine& note, const std::vector<PageLine>& text)
{
    const auto beside = std::ranges::min_element(text, {}, [&](const PageLine& line) {
        return std::abs(line.box.center().y() - note.box.center().y());
    });
    auto first = beside;
    while (first != text.begin() && !first->beginsBlock)
        --first;
    if (first != text.end() && first->beginsBlock)
        return size_t(first - text.begin());
    return size_t(std::ranges::find_if(beside, text.end(), &PageLine::beginsBlock) - text.begin());
}

/// Whether a note of the margin stands right below another, as in a column of its own, whose type is smaller.
/// They are read together.
bool isInColumn(const PageLine& note, const PageLine& next, double bodySize)
{
    const double gap = next.box.top() - note.box.bottom();
    return next.wordCount > 2 && isLarger(bodySize, next.size) && gap < 2 * next.size
           && std::abs(next.box.left() - note.box.left()) < next.size;
}

/// Where a figure is read that stands within a paragraph: after that. If the paragraph goes on overleaf,
/// there is no such place.
size_t placeAfterParagraph(const PageLine& figure, const std::vector<PageLine>& text)
{
    const auto next = std::ranges::find_if(
        text, [&](const PageLine& line) { return line.parts.front().start > figure.parts.front().start; });
    return size_t(std::ranges::find_if(next, text.end(), &PageLine::beginsBlock) - text.begin());
}

/// Puts notes and figures between the paragraphs, and the head before them. What a slide has in its margins
/// is the same on others, and read before its text or after.
std::vector<PageLine> inReadingOrder(const std::vector<PageLine>& lines, bool endsWithinBlock,
                                     double bodySize, double slideWidth)
{
    const auto end = std::ranges::find_if_not(lines, &PageLine::isText);
    const std::vector<PageLine> text(lines.begin(), end);
    if (text.empty())
        return lines;
    size_t lastBlock = text.size();
    if (endsWithinBlock) {
        const auto begin = std::ranges::find_if(text.rbegin(), text.rend(), &PageLine::beginsBlock);
        lastBlock = begin == text.rend() ? text.size() : size_t(text.rend() - begin) - 1;
        while (lastBlock > 0 && lastBlock < text.size() && isLarger(text[lastBlock - 1].size, bodySize))
            --lastBlock; // its heading
    }
    enum { Head, Note, Text, Foot };
    std::multimap<std::pair<size_t, int>, PageLine> ordered; // by the line of text that stands or comes there
    for (size_t index = 0; index < text.size(); ++index)
        ordered.emplace(std::pair(index, Text), text[index]);
    size_t place = 0;
    for (auto line = end; line != lines.end(); ++line) {
        if (line->kind == Kind::Running) {
            const bool isHead = line->box.center().y() < text.front().box.center().y();
            ordered.emplace(isHead ? std::pair(size_t(0), Head) : std::pair(text.size(), Foot), *line);
            continue;
        }
        if (line->kind == Kind::Footnote)
            place = lastBlock;
        else if (line->kind == Kind::Figure)
            place = std::min(placeAfterParagraph(*line, text), lastBlock);
        else if (slideWidth > 0)
            place = line->box.center().x() < slideWidth / 2 ? 0 : text.size();
        else if (line->beginsBlock && !(line != end && isInColumn(*std::prev(line), *line, bodySize)))
            place = placeBeside(*line, text);
        ordered.emplace(std::pair(place, Note), *line);
    }
    const auto found = ordered | std::views::values;
    return {found.begin(), found.end()};
}

void putTextFirst(std::vector<PageLine>& lines)
{
    stableSort(lines, {}, [](const PageLine& line) { return line.isText() ? Kind::Text : line.kind; });
}

/// Each sum, "lim" or the like with what stands above and below it, and not behind it, as the power of a
/// large bracket does.
std::vector<TextExtent> sumsOn(const PageLetters& page)
{
    std::vector<TextExtent> sums;
    for (const Limits& limits : page.limits) {
        const double middle = page.letters[limits.sign.end - 1].box.center().x();
        TextExtent sum = limits.sign;
        bool isStacked = false;
        for (const TextExtent& row : {limits.above, limits.below}) {
            if (row.length() == 0)
                continue;
            sum = {std::min(sum.start, row.start), std::max(sum.end, row.end)};
            isStacked |= page.letters[row.start].box.left() < middle;
        }
        if (isStacked && !limits.isName)
            sums.push_back(sum);
    }
    return sums;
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

using Edges = std::pair<Spot, Spot>;
using IsMeant = std::function<bool(const PageLine&)>;

/// The first and the last character of `extent`, as the page's text has them, in the lines that are meant.
std::optional<Edges> edgesOf(TextExtent extent, const std::vector<PageLine>& lines, const IsMeant& isMeant)
{
    std::optional<Edges> edges;
    for (size_t line = 0; line < lines.size(); ++line) {
        if (!isMeant(lines[line]))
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

bool isRead(const PageLine& line)
{
    return line.kind != Kind::Running;
}

/// A mark that goes past a small fraction, or past the bar of any, takes in all of it. One from the number of
/// an item into its formula is read the other way, if that is drawn first.
TextExtent withFractions(TextExtent mark, const std::vector<Fraction>& fractions, bool isReadBackward)
{
    int first = mark.start, last = mark.end - 1;
    if (isReadBackward)
        std::swap(first, last);
    for (const Fraction& fraction : fractions) {
        const bool isSmall = fraction.bar.width() < fraction.size;
        const bool hasFirst = fraction.holds(first), hasLast = fraction.holds(last);
        if (hasFirst && !hasLast && (isSmall || first == fraction.below.start))
            first = fraction.above.start;
        else if (hasLast && !hasFirst && (isSmall || last == fraction.above.end - 1))
            last = fraction.below.end - 1;
    }
    return {std::min(first, last), std::max(first, last) + 1};
}

/// So does one that goes past any of a sum.
TextExtent withSums(TextExtent mark, const std::vector<TextExtent>& sums)
{
    for (const TextExtent& sum : sums) {
        const bool goesPast = mark.start < sum.start || mark.end > sum.end;
        if (goesPast && mark.start < sum.end && mark.end > sum.start)
            mark = {std::min(mark.start, sum.start), std::max(mark.end, sum.end)};
    }
    return mark;
}

bool isTextOrFigure(const PageLine& line)
{
    return line.isText() || line.kind == Kind::Figure;
}

bool isNoMargin(const PageLine& line)
{
    return isTextOrFigure(line) || line.kind == Kind::Footnote;
}

/// As they are marked: a paragraph that goes on overleaf is read after them, but stands above them.
std::vector<PageLine> withFootnotesLast(std::vector<PageLine> lines)
{
    stableSort(lines, {}, [](const PageLine& line) { return line.kind == Kind::Footnote; });
    return lines;
}

size_t firstOfBlock(const std::vector<PageLine>& lines, size_t line)
{
    while (line > 0 && !lines[line].beginsBlock && lines[line - 1].kind == lines[line].kind)
        --line;
    return line;
}

/// Whether two lines are of one note, or both are of the margin.
bool areWithinNotes(const std::vector<PageLine>& lines, size_t line, size_t other)
{
    const Kind kind = lines[line].kind;
    return !lines[line].isText() && lines[other].kind == kind
           && (kind == Kind::Margin || firstOfBlock(lines, line) == firstOfBlock(lines, other));
}

/// As high as a line, and as wide as the longest of the text that begins where it does.
QRectF columnAround(const PageLine& line, const std::vector<PageLine>& lines)
{
    QRectF column = line.box;
    for (const PageLine& other : lines) {
        if (other.isText() && std::abs(other.box.left() - line.box.left()) < line.size)
            column.setRight(std::max(column.right(), other.box.right()));
    }
    return column;
}

/// Whether they leave out no line but what stands around the text.
bool holdPage(const Edges& edges, const std::vector<PageLine>& lines)
{
    const auto isAround = [](const PageLine& line) { return !isRead(line) || line.kind == Kind::Margin; };
    const auto first = lines.begin() + std::ptrdiff_t(edges.first.line);
    const auto last = lines.begin() + std::ptrdiff_t(edges.second.line);
    return std::all_of(lines.begin(), first, isAround)
           && (last == lines.end() || std::all_of(std::next(last), lines.end(), isAround));
}

/// Where a mark begins, maybe with what is above a sum, which is read after its sign.
Spot withLimitsBefore(Spot begin, const std::vector<PageLine>& lines, TextExtent mark)
{
    const std::vector<Part>& parts = lines[begin.line].parts;
    while (begin.part > 0 && parts[begin.part].height != 0 && mark.contains(parts[begin.part - 1].start))
        begin = {begin.line, begin.part - 1, parts[begin.part - 1].start};
    return begin;
}

/// Where it ends. An index there may be read before a power that the file has within it.
Spot withPowersAfter(Spot end, const std::vector<PageLine>& lines, TextExtent mark)
{
    const std::vector<Part>& parts = lines[end.line].parts;
    while (end.part + 1 < parts.size() && parts[end.part + 1].height > 0
           && mark.contains(parts[end.part + 1].start))
        end = {end.line, end.part + 1, parts[end.part + 1].end - 1};
    return end;
}

/// The lines that are meant, the first and the last only so far as they lie between the edges.
std::vector<PageLine> linesBetween(const Edges& edges, const std::vector<PageLine>& lines,
                                   const IsMeant& isMeant)
{
    const auto& [begin, end] = edges;
    std::vector<PageLine> found;
    for (size_t index = begin.line; index < lines.size() && index <= end.line; ++index) {
        if (!isMeant(lines[index]))
            continue;
        PageLine line = lines[index];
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

/// A figure is read between two paragraphs, but may stand above all that is marked, or below it.
void removeFiguresBeyond(std::vector<PageLine>& found, const std::vector<PageLine>& lines, bool beginsHere,
                         bool endsHere)
{
    const bool hasStart = beginsHere && found.front().isText();
    const bool hasEnd = endsHere && found.back().isText();
    const QRectF first = columnAround(found.front(), lines), last = columnAround(found.back(), lines);
    std::erase_if(found, [&](const PageLine& line) {
        const bool isAbove = hasStart && line.box.bottom() < first.top() && shareColumn(line.box, first);
        const bool isBelow = hasEnd && line.box.top() > last.bottom() && shareColumn(line.box, last);
        return line.kind == Kind::Figure && (isAbove || isBelow);
    });
}

} // namespace

PageLayout::PageLayout(const PageLetters& letters, int page, const PdfHabits& habits,
                       const std::function<bool()>& isAfterCutSentence)
    : m_page(page), m_fractions(letters.fractions)
{
    if (letters.letters.empty()) {
        m_lines = linesOfText(letters.text);
        return;
    }
    m_sums = sumsOn(letters);
    const TextEdges edges = habits.edgesOn(page);
    std::vector<PageLine> lines = piecesOf(letters, habits, edges);
    removeReadings(letters, lines);
    markSidebar(letters, lines, habits.sidebar);
    markRunning(letters, lines, page, habits);
    markLineNumbers(letters, lines, habits, edges);
    sortColumns(letters, lines);
    markCells(letters, lines, habits, edges);
    joinAtWalls(lines, letters);
    placeBoxes(letters, lines, habits);
    markMargin(letters, lines, habits, edges);
    markLabelsWithinWords(letters, lines);
    lines = joined(std::move(lines), letters, habits);
    for (PageLine& line : lines)
        line.kind = line.kind == Kind::Figure ? Kind::Text : line.kind; // a box that has found its place
    putTextFirst(lines);
    markPrograms(letters, lines, habits);
    markFootnotes(letters, lines, habits);
    markFigures(letters, lines, habits, isAfterCutSentence);
    putTextFirst(lines);
    m_endsWithinBlock = markBlocks(letters, lines, page, habits);
    m_lines = inReadingOrder(lines, m_endsWithinBlock, habits.bodySize, letters.slideWidth);
    markFormulas(letters, m_lines);
    for (size_t index = 0; index < m_lines.size(); ++index) {
        PageLine& line = m_lines[index];
        markPowers(letters, line.parts);
        line.isBroken = takeOutBreakSign(line, letters.text) || endsBehindPower(line, letters.text);
        const bool isCellsEnd =
            line.isInTable() && (index + 1 == m_lines.size() || m_lines[index + 1].cell != line.cell);
        if (!line.isBroken && !isCellsEnd)
            line.hyphen = hyphenAtEnd(letters.text, line);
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
    const std::vector<PageLine> lines = endsBeyond ? m_lines : withFootnotesLast(m_lines);
    if (const auto ends = edgesOf(extent, lines, isRead))
        extent = withFractions(extent, m_fractions, ends->second < ends->first);
    extent = withSums(extent, m_sums);
    IsMeant isMeant;
    std::optional<Edges> edges;
    const auto take = [&](const IsMeant& isWanted) {
        isMeant = isWanted;
        edges = edgesOf(extent, lines, isMeant);
        if (edges && beginsBefore)
            edges->first = {};
        if (edges && endsBeyond)
            edges->second = {lines.size()};
        if (edges && edges->second < edges->first)
            std::swap(edges->first, edges->second);
    };
    const bool isWithinPage = !beginsBefore && !endsBeyond;
    take(isRead);
    const bool isPart = edges && !holdPage(*edges, lines);
    if (isPart) {
        const size_t line = edges->first.line, other = edges->second.line;
        if (isWithinPage && areWithinNotes(lines, line, other))
            take([kind = lines[line].kind](const PageLine& each) { return each.kind == kind; });
        else if (!endsBeyond && lines[other].kind == Kind::Footnote && (beginsBefore || lines[line].isText()))
            take(isNoMargin);
        else
            take(isTextOrFigure);
    }
    if (!edges && isWithinPage)
        take([](const PageLine&) { return true; });
    if (!edges)
        return {};

    if (!beginsBefore)
        edges->first = withLimitsBefore(edges->first, lines, extent);
    if (!endsBeyond)
        edges->second = withPowersAfter(edges->second, lines, extent);
    std::vector<PageLine> found = linesBetween(*edges, lines, isMeant);
    if (isPart && !found.empty())
        removeFiguresBeyond(found, lines, !beginsBefore, !endsBeyond);
    while (endsBeyond && m_endsWithinBlock && !found.empty() && !found.back().isText())
        found.pop_back(); // a note would interrupt the sentence
    return found;
}

TextExtent PageLayout::sumAround(int offset) const
{
    const auto found = std::ranges::find_if(m_sums, [=](TextExtent sum) { return sum.contains(offset); });
    return found == m_sums.end() ? TextExtent() : *found;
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

} // namespace formats
