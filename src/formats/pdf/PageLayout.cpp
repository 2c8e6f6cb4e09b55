#include "formats/pdf/PageLayout.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/FiguresInText.h"
#include "formats/pdf/Footnotes.h"
#include "formats/pdf/FormulaLines.h"
#include "formats/pdf/HeadsAndFeet.h"
#include "formats/pdf/LineNumbers.h"
#include "formats/pdf/MarginNotes.h"
#include "formats/pdf/Paragraphs.h"
#include "formats/pdf/PrintedFormulas.h"
#include "formats/pdf/ProgramLines.h"
#include "formats/pdf/SlideSidebar.h"
#include "formats/pdf/TableCells.h"
#include "formats/pdf/TextBoxes.h"
#include "formats/pdf/TextColumns.h"
#include "formats/pdf/UprightLetters.h"
#include "formats/pdf/WordGlosses.h"
#include "formats/pdf/Wording.h"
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

/// How far the foot of a large bracket, root or sum is from that of its line, at least, in sizes of the type.
/// Many hang from it.
constexpr double largeSignRise = 0.5;

/// Whether a part is a number that is raised before larger letters, as the mass of "¹⁴C", or the ring of
/// "°C". That of "1/2" is none, though it may look so.
bool isRaisedBefore(const std::vector<Part>& parts, size_t index, const QString& text)
{
    const Part& raised = parts[index];
    const QStringView sign = QStringView(text).sliced(raised.start, raised.length());
    if (!isDigits(sign) && sign != u"◦" && sign != u"∘")
        return false;
    for (size_t next = index + 1; next < parts.size(); ++next) {
        if (raised.size < 0.9 * parts[next].size)
            return isRaisedBeside(raised, parts[next])
                   && !QStringView(u"/⁄").contains(text[parts[next].start]);
        if (parts[next].isAfterBlank)
            break;
    }
    return false;
}

/// Whether a part is a number or letter that stands lower right before a larger capital, as in "₂F₁".
bool isLoweredBefore(const std::vector<Part>& parts, size_t index, const QString& text)
{
    if (index + 1 == parts.size())
        return false;
    const Part &lowered = parts[index], &next = parts[index + 1];
    const QStringView sign = QStringView(text).sliced(lowered.start, lowered.length());
    const double drop = (lowered.foot - next.foot) / next.size;
    return (isDigits(sign) || (sign.size() == 1 && sign.front().isLower())) && !next.isAfterBlank
           && text[next.start].isUpper() && lowered.size < 0.9 * next.size && drop > 0.08 && drop < 0.6;
}

/// Whether a part is a large bracket, root or sum. TeX may have it in somewhat smaller type than the line,
/// and other fonts in much larger type.
bool isLargeSign(const Part& part, const Part& base, const QString& text)
{
    constexpr double largestPower = 0.78, largestLetter = 1.7;
    const bool isMoved = std::abs(part.foot - base.foot) > largeSignRise * base.size;
    return part.length() == 1 && !text[part.start].isLetterOrNumber()
           && part.size > (isMoved ? largestPower : largestLetter) * base.size;
}

/// Whether what is raised behind a large sign is the upper row of a binomial, or the limit of a sum. Behind a
/// closing bracket, it is a power of what that encloses.
bool beginsRows(const Part& sign, const Part& base, const QString& text)
{
    const QChar character = text[sign.start];
    return sign.foot < base.foot && character.category() != QChar::Punctuation_Close && character != u'|';
}

/// Whether a part that is no power stands lower than the letter or bracket before it, in smaller type.
bool isIndex(const Part& part, const Part& base, const QString& text)
{
    const QChar last = text[base.end - 1];
    const double lean = last == u'∫' ? 0.4 : 0.3;
    return part.size < 0.9 * base.size && part.foot > base.foot + 0.08 * base.size
           && part.foot < base.foot + 0.6 * base.size && part.box.left() > base.box.right() - lean * base.size
           && (last.isLetterOrNumber() || last.category() == QChar::Punctuation_Close || takesScripts(last));
}

/// TeX hangs its large signs from above the line, so what follows a sum tells which of the limits beside it
/// is the upper one.
void markLimits(std::vector<Part>& parts, const QString& text)
{
    for (auto sign = parts.begin(); sign != parts.end(); ++sign) {
        const auto isLimit = [&](const Part& part) { return part.size < 0.9 * sign->size; };
        const auto isWord = [&](const Part& part) {
            return !isLimit(part) && text[part.start].isLetterOrNumber();
        };
        const auto end = std::find_if_not(std::next(sign), parts.end(), isLimit);
        const auto next = std::find_if(end, parts.end(), isWord);
        if (!hasLimits(text[sign->end - 1]) || next == parts.end()
            || next->foot - sign->foot < largeSignRise * sign->size
            || std::next(sign)->box.left() > sign->box.right() + 0.5 * sign->size)
            continue;
        for (auto limit = std::next(sign); limit != end; ++limit) {
            const double rise = (next->foot - limit->foot) / sign->size;
            limit->height = rise > 0.1 ? 1 : rise < -0.1 ? -1 : 0;
            limit->isAfterBlank = false;
        }
    }
}

/// Indices are read before the powers above them, though most files draw them afterwards.
void putIndicesFirst(std::span<Part> parts, int Part::*height)
{
    const auto isRaised = [height](const Part& part) { return part.*height > 0 && !part.isName; };
    const auto isLowered = [height](const Part& part) { return part.*height < 0 && !part.isName; };
    for (auto power = parts.begin(); (power = std::find_if(power, parts.end(), isRaised)) != parts.end();) {
        const auto index = std::find_if_not(power, parts.end(), isRaised);
        const auto end = std::find_if_not(index, parts.end(), isLowered);
        // Unlike what is lowered behind the power, as the state of "SO₄²⁻(aq)".
        const double reach = std::max(std::prev(index)->box.right(),
                                      power == parts.begin() ? 0 : std::prev(power)->box.right());
        const bool isAbove = index != end && index->box.left() < reach + 0.03 * index->size;
        if (isAbove && !power->isAfterBlank) {
            const double right = std::max(std::prev(index)->box.right(), std::prev(end)->box.right());
            if (end != parts.end()) // perhaps in a fraction, whose gaps are narrower
                end->isAfterBlank &= end->box.left() - right >= 0.75 * leastBlank * end->size;
            index->isAfterBlank = false;
            std::rotate(power, index, end);
        }
        power = end;
    }
}

/// Marks the powers and indices within each power or index. TeX may have no smaller type for them.
void markInnerScripts(std::span<Part> parts, const QString& text, int Part::*outer, int Part::*inner)
{
    const auto isLowered = [&](const Part& part, const Part& base) {
        return isIndex(part, base, text)
               || (isSameSize(part.size, base.size) && part.foot > base.foot + 0.15 * base.size);
    };
    const Part* base = nullptr;
    for (size_t index = 0; index < parts.size(); ++index) {
        Part& part = parts[index];
        const bool goesOn = base && !part.isName && part.*outer * (base->*outer) > 0;
        const bool isOfLast = goesOn && parts[index - 1].*inner != 0 && part.size < 0.9 * base->size
                              && isSameSize(part.size, parts[index - 1].size)
                              && std::abs(part.foot - parts[index - 1].foot) < 0.5 * part.size;
        if (isOfLast) // as a part of it, or its own index
            part.*inner = parts[index - 1].*inner;
        else if (goesOn && (isRaisedBeside(part, *base) || part.foot < base->foot - 0.25 * base->size))
            part.*inner = 1;
        else if (goesOn && isLowered(part, *base))
            part.*inner = -1;
        else
            base = &part;
    }
    putIndicesFirst(parts, inner);
}

/// Whether a gap is but the room that a slanted letter leans into before a power or an index, as in "V⁻¹", or
/// what parts a large initial from its word.
bool isBehindSlant(const Part& part, const Part& base, const QString& text)
{
    const double gap = (part.box.left() - base.box.right()) / base.size;
    if (text[base.end - 1].isDigit() || QStringView(u"+−=").contains(text[base.end - 1]))
        return false;
    const bool isSingle = base.length() == 1 || !text[base.end - 2].isLetterOrNumber();
    const bool isMoved = isRaisedBeside(part, base) || isIndex(part, base, text);
    const bool isUpper = text[base.end - 1].isUpper();
    const double widest = !isUpper ? 0.22 : isMoved ? 0.3 : 0.23;
    return gap > 0 && gap < widest && part.size < 0.9 * base.size
           && (isUpper ? isSingle || isMoved : isSingle && isMoved);
}

/// Whether `part` begins a row between brackets that is shorter than the other, as in a binomial, or stands
/// behind such a row.
bool isInShortRow(const Part& part, const Part& last, const QString& text)
{
    const bool isAtBracket = text[last.end - 1].category() == QChar::Punctuation_Open
                             || text[part.start].category() == QChar::Punctuation_Close;
    return isAtBracket && std::abs(part.foot - last.foot) > 0.25 * std::max(part.size, last.size);
}

/// Goes along a line and tells which of its parts are powers, smaller than what stands before them and
/// higher, and which are indices.
class ScriptReader
{
public:
    ScriptReader(std::vector<Part>& parts, const QString& text) : m_parts(parts), m_text(text) {}

    void read(size_t index)
    {
        Part& part = m_parts[index];
        m_last = index > 0 ? &m_parts[index - 1] : nullptr;
        if (m_last && m_last->height == 0)
            m_script = nullptr;
        if (m_last && m_last == m_base && (isBehindSlant(part, *m_base, m_text) || isMarkAtEnd(index)))
            part.isAfterBlank = false;

        const bool isLarge = m_base && !goesOn(part) && isLargeSign(part, *m_base, m_text);
        const bool isInner = isBracketInScript(part) || isSmallerInScript(part);
        if (isInner)
            part.height = m_script->height;
        else if ((!isLarge && isPower(part)) || isPowerBefore(index))
            part.height = 1;
        else if (((isBeside(part) || goesOn(part)) && isIndex(part, *m_base, m_text)) || isIndexBefore(index))
            part.height = -1;

        if (part.height != 0) {
            part.isAfterBlank &= !isAtOther(part);
            m_script = isInner ? m_script : &part;
        } else if (m_last && isInShortRow(part, *m_last, m_text)) {
            part.isAfterBlank = false;
        }
        m_right = part.height == 0 ? part.box.right() : std::max(m_right, part.box.right());
        const bool isAtSum = m_base && part.height == 0
                             && (hasLimits(m_text[m_base->end - 1]) || hasLimits(m_text[part.start]));
        if (!m_base || isAtSum
            || (isLarge ? beginsRows(part, *m_base, m_text)
                        : part.height == 0 && part.size >= 0.85 * m_base->size))
            m_base = &part;
    }

private:
    /// Whether a line or a cell ends with the letter or number of a note, before which there may be a blank.
    bool isMarkAtEnd(size_t index) const
    {
        constexpr double widestGap = 0.35;
        constexpr int longestNumber = 3;
        const Part& mark = m_parts[index];
        const QStringView text = QStringView(m_text).sliced(mark.start, mark.length());
        const bool isMark =
            (text.size() == 1 && text.front().isLower()) || (text.size() <= longestNumber && isDigits(text));
        const double gap = mark.box.left() - m_base->box.right();
        return isMark && index + 1 == m_parts.size() && isRaisedBeside(mark, *m_base) && gap > 0
               && gap < widestGap * m_base->size;
    }

    /// Whether a part belongs to the power or index before it, which may have blanks.
    bool goesOn(const Part& part) const
    {
        return m_script && isSameSize(part.size, m_script->size)
               && std::abs(part.foot - m_script->foot) < 0.1 * m_base->size;
    }

    /// As the prime of "j′", and unlike a power above an index.
    bool isSmallerInScript(const Part& part) const
    {
        if (!m_script || !isBeside(part) || part.size >= 0.85 * m_script->size)
            return false;
        const double rise = (m_base->foot - part.foot) / m_base->size;
        return m_script->height > 0 ? rise > 0 : rise < 0.25;
    }

    /// TeX may have the large brackets of a power in the type of its line.
    bool isBracketInScript(const Part& part) const
    {
        const auto category = m_text[part.start].category();
        const bool isBracket = category == QChar::Punctuation_Open || category == QChar::Punctuation_Close;
        return m_script && isBracket && part.length() == 1
               && std::abs(part.foot - m_script->foot) < 0.2 * m_base->size
               && std::abs(part.foot - m_base->foot) > 0.25 * m_base->size;
    }

    /// Whether a part stands above an index, or below a power, or goes on behind the longer one of both. What
    /// looks like a blank before it is none.
    bool isAtOther(const Part& part) const
    {
        const double left = part.box.left(), blank = leastBlank * part.size;
        return m_last && m_last->height != 0 && std::abs(left - m_last->box.right()) >= blank
               && left - m_right < blank;
    }

    bool isApart(const Part& part) const { return part.isAfterBlank && !isAtOther(part); }

    bool isBeside(const Part& part) const
    {
        return m_last && (m_last == m_base || m_last->height != 0)
               && (!isApart(part) || part.box.left() < m_last->box.right());
    }

    bool isPower(const Part& part) const
    {
        return m_base && isRaisedBeside(part, *m_base) && (!isApart(part) || goesOn(part))
               && m_text[m_base->end - 1].category() != QChar::Punctuation_Open // as of a binomial
               && part.box.left() > m_base->box.right() - 0.3 * m_base->size;
    }

    bool isPowerBefore(size_t index) const
    {
        const Part* next = index + 1 < m_parts.size() ? &m_parts[index + 1] : nullptr;
        const bool isInBrackets = // unlike the upper row of a binomial, and a note's number
            m_last && next && m_text[m_last->end - 1].category() == QChar::Punctuation_Open
            && m_text[next->start].isLetter() && m_parts[index].size < 0.9 * next->size;
        return (!m_last || m_parts[index].isAfterBlank || isInBrackets)
               && isRaisedBefore(m_parts, index, m_text);
    }

    bool isIndexBefore(size_t index) const
    {
        const bool isApart =
            !m_last || m_last->height > 0 || (m_last->height == 0 && m_parts[index].isAfterBlank);
        return isApart && isLoweredBefore(m_parts, index, m_text);
    }

    std::vector<Part>& m_parts;
    const QString& m_text;
    const Part* m_last = nullptr;
    const Part* m_base = nullptr;   ///< the latest of the line itself
    const Part* m_script = nullptr; ///< the power or index that the last part belongs to
    double m_right = 0;             ///< of what has been read
};

/// Some ions' charges have room before their sign: "PO₄³⁻".
void joinCharges(std::span<Part> parts, const QString& text)
{
    for (size_t index = 1; index < parts.size(); ++index) {
        const bool isLast = index + 1 == parts.size() || parts[index + 1].height <= 0;
        if (parts[index].height > 0 && parts[index - 1].height > 0 && isLast && parts[index].length() == 1
            && QStringView(u"+−–").contains(text[parts[index].start]))
            parts[index].isAfterBlank = false;
    }
}

/// The conditions of a reaction may fill the room behind its arrow.
void partFromArrows(std::span<Part> parts, const QString& text)
{
    const Part* last = nullptr; // of the line itself
    for (Part& part : parts) {
        if (part.height != 0)
            continue;
        const bool isAfterConditions = last && &part - last > 1 && !std::next(last)->isAfterBlank;
        const QChar next = text[part.start];
        if (isAfterConditions && QStringView(u"→←↔⟶⇌").contains(text[last->end - 1])
            && (next.isLetterOrNumber() || next.category() == QChar::Punctuation_Open))
            part.isAfterBlank = true;
        last = &part;
    }
}

/// Marks the numbers that stand above each other before a letter, as in "²³⁵₉₂U". The shorter one seems to be
/// apart from it.
void markNumbersBefore(std::span<Part> parts, const QString& text)
{
    for (size_t first = 0; first + 2 < parts.size(); ++first) {
        const Part& upper = parts[first];
        const auto isRow = [&](const Part& part, const Part& other) {
            const QStringView sign = QStringView(text).sliced(part.start, part.length());
            const bool isSigned = !sign.isEmpty() && QStringView(u"−–+").contains(sign.front());
            return (isDigits(sign) || (isSigned && (sign.size() == 1 || isDigits(sign.sliced(1)))))
                   && std::abs(part.foot - other.foot) < 0.2 * upper.size;
        };
        size_t base = first + 1;
        while (base < parts.size() && isRow(parts[base], parts[first + 1]))
            ++base;
        if (!(first == 0 || upper.isAfterBlank) || !isRow(upper, upper) || base == first + 1
            || base == parts.size() || !text[parts[base].start].isLetter())
            continue;
        Part &letter = parts[base], &lower = parts[first + 1];
        const double right = std::max(upper.box.right(), parts[base - 1].box.right());
        const bool areSmaller = std::max(upper.size, lower.size) < 0.9 * letter.size;
        if (!areSmaller || !isRaisedBeside(upper, letter) || lower.foot < letter.foot
            || lower.box.left() > upper.box.right() || letter.box.left() - right > leastBlank * letter.size)
            continue;
        parts[first].height = 1;
        for (size_t index = first + 1; index <= base; ++index) {
            parts[index].isAfterBlank = false;
            parts[index].height = index < base ? -1 : 0;
        }
    }
}

void markNames(std::vector<Part>& parts, const std::vector<Limits>& all)
{
    for (const Limits& limits : all) {
        const int start = limits.above.length() > 0 ? limits.above.start : limits.below.start;
        const auto name = std::ranges::find(parts, start, &Part::start);
        if (limits.isName && name != parts.end())
            name->isName = true;
    }
}

/// As in "2¹/₂", which would be heard as a power of 2.
void markFractionsOfNumbers(std::span<Part> parts, const QString& text)
{
    const auto isNumber = [&](const Part& part) {
        return isDigits(QStringView(text).sliced(part.start, part.length()));
    };
    for (size_t index = 1; index + 2 < parts.size(); ++index) {
        Part& above = parts[index];
        const Part &slash = parts[index + 1], &below = parts[index + 2];
        const bool isSlash = slash.length() == 1 && QStringView(u"/⁄").contains(text[slash.start]);
        if (above.height > 0 && isSlash && isNumber(above) && isNumber(below) && below.size < 0.9 * slash.size
            && text[parts[index - 1].end - 1].isDigit()) {
            above.height = 0;
            above.isAfterBlank = true;
        }
    }
}

void markPowers(std::vector<Part>& parts, const QString& text)
{
    ScriptReader reader(parts, text);
    for (size_t index = 0; index < parts.size(); ++index)
        reader.read(index);
    markFractionsOfNumbers(parts, text);
    markLimits(parts, text);
    putIndicesFirst(parts, &Part::height);
    markNumbersBefore(parts, text);
    joinCharges(parts, text);
    partFromArrows(parts, text);
    markInnerScripts(parts, text, &Part::height, &Part::inner);
    markInnerScripts(parts, text, &Part::inner, &Part::innermost);
}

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

} // namespace

PageLayout::PageLayout(const PageLetters& letters, int page, const PdfHabits& habits)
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
    markFigures(letters, lines, habits);
    putTextFirst(lines);
    m_endsWithinBlock = markBlocks(letters, lines, page, habits);
    m_lines = inReadingOrder(lines, m_endsWithinBlock, habits.bodySize, letters.slideWidth);
    markFormulas(letters, m_lines);
    for (size_t index = 0; index < m_lines.size(); ++index) {
        PageLine& line = m_lines[index];
        markNames(line.parts, letters.limits);
        markPowers(line.parts, letters.text);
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
    for (const TextExtent& sum : m_sums) {
        const bool goesPast = extent.start < sum.start || extent.end > sum.end;
        if (goesPast && extent.start < sum.end && extent.end > sum.start)
            extent = {std::min(extent.start, sum.start), std::max(extent.end, sum.end)};
    }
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

    auto [begin, end] = *edges;
    if (!beginsBefore) { // maybe with what is above a sum, which is read after its sign
        const std::vector<Part>& parts = lines[begin.line].parts;
        while (begin.part > 0 && parts[begin.part].height != 0
               && extent.contains(parts[begin.part - 1].start))
            begin = {begin.line, begin.part - 1, parts[begin.part - 1].start};
    }
    if (!endsBeyond) {
        // An index that ends the mark may be read before a power that the file has within it.
        const std::vector<Part>& parts = lines[end.line].parts;
        while (end.part + 1 < parts.size() && parts[end.part + 1].height > 0
               && extent.contains(parts[end.part + 1].start))
            end = {end.line, end.part + 1, parts[end.part + 1].end - 1};
    }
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
    if (isPart && !found.empty()) {
        // A figure is read between two paragraphs, but may stand above all that is marked, or below it.
        const bool hasStart = !beginsBefore && found.front().isText();
        const bool hasEnd = !endsBeyond && found.back().isText();
        const QRectF first = columnAround(found.front(), lines), last = columnAround(found.back(), lines);
        std::erase_if(found, [&](const PageLine& line) {
            const bool isAbove = hasStart && line.box.bottom() < first.top() && shareColumn(line.box, first);
            const bool isBelow = hasEnd && line.box.top() > last.bottom() && shareColumn(line.box, last);
            return line.kind == Kind::Figure && (isAbove || isBelow);
        });
    }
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
