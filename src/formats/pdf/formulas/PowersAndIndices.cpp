#include "formats/pdf/formulas/PowersAndIndices.h"

#include "formats/pdf/Wording.h"
#include "formats/pdf/formulas/FormulaSigns.h"

#include <algorithm>
#include <span>

namespace formats {
namespace {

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
        const bool goesOn = base && part.*outer * (base->*outer) > 0;
        const bool isOfLast = goesOn && parts[index - 1].*inner != 0 && part.size < 0.9 * base->size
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

        const bool isLarge = m_base && isLargeSign(part, *m_base, m_text);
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
        return m_script && isBracket && std::abs(part.foot - m_script->foot) < 0.2 * m_base->size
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
        return m_last && (m_last == m_base || m_last->height != 0) && !isApart(part);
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
        if (parts[index].height > 0 && parts[index - 1].height > 0 && isLast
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

} // namespace

void markPowers(const PageLetters& page, std::vector<PageLine::Part>& parts)
{
    const QString& text = page.text;
    markNames(parts, page.limits);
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

} // namespace formats
