#include "formats/pdf/paragraphs/LineEdges.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "formats/text/VisibleRuns.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

namespace formats {
namespace {

/// With a full stop, the number of a page or an address.
bool endsEntry(QStringView line)
{
    return endsSentence(line) || (!line.isEmpty() && line.back().isDigit());
}

} // namespace

LineEdges::LineEdges(const PageLetters& page, const std::vector<PageLine>& lines)
    : m_page(page), m_lines(lines), m_isScanned(wasScanned(page))
{}

double LineEdges::roomAfter(size_t index) const
{
    constexpr double mostIndent = 5;
    const PageLine& line = m_lines[index];
    const size_t first = index - std::min(index, reach);
    const size_t last = std::min(index + reach, m_lines.size() - 1);
    std::vector<double> ends;
    for (size_t other = first; other <= last; ++other) {
        const PageLine& near = m_lines[other];
        const bool isLevel = std::abs(near.box.left() - line.box.left()) < mostIndent * line.size;
        if (near.kind == line.kind && near.turns == line.turns && isLevel
            && near.isInTable() == line.isInTable())
            ends.push_back(near.box.right());
    }
    // Two lines that end together are full, also where a picture leaves less room.
    const auto endsWith = [&](size_t other) {
        return other < m_lines.size() && m_lines[other].kind == line.kind
               && std::abs(m_lines[other].box.right() - line.box.right()) < (m_isScanned ? 4 : 1);
    };
    if (endsWith(index + 1) || (endsWith(index - 1) && !isAfterCentred(index)))
        return 0;
    if (ends.empty())
        return 0; // where numbers are none
    return std::max(quantile(ends, 0.8) - line.box.right(), 0.);
}

bool LineEdges::hasRoomFor(size_t index) const
{
    const PageLine& line = m_lines[index];
    return roomAfter(index - 1) > firstWordWidth(m_page, line) + 0.6 * line.size;
}

bool LineEdges::isFullBefore(size_t index) const
{
    return roomAfter(index - 1) < firstWordWidth(m_page, m_lines[index]);
}

bool LineEdges::isAfterShortEntry(size_t index) const
{
    const auto goesOn = [&](size_t line) {
        return m_lines[line].isPlain() && isRightBelow(m_lines[line], m_lines[line - 1], m_isScanned);
    };
    const bool mayBegin = index == 1 || m_lines[index - 1].beginsBlock;
    if (!goesOn(index) || (beginTogether(index, index - 1) && !mayBegin))
        return false;
    size_t first = index - 1, end = index + 1;
    while (first > 0 && goesOn(first))
        --first;
    while (end < m_lines.size() && goesOn(end))
        ++end;
    return hasRoomForNext(m_page, m_lines, index - 1, edgeOf(std::span(m_lines).subspan(first, end - first)));
}

bool LineEdges::beginTogether(size_t one, size_t other) const
{
    return formats::beginTogether(m_lines[one], m_lines[other]);
}

bool LineEdges::isIndented(size_t index) const
{
    const PageLine& line = m_lines[index];
    const auto isFurtherIn = [&](const PageLine& other) {
        return other.kind == line.kind && line.box.left() > other.box.left() + 0.6 * line.size;
    };
    const bool isSecond = index > 0 && m_lines[index - 1].beginsBlock;
    if ((index > 0 && !isSecond && beginTogether(index, index - 1)) || isBesideInitial(index))
        return false;
    const bool isOfItem = isSecond && beginsItem(textOf(m_page, m_lines[index - 1]).trimmed());
    const size_t next = lineBelow(index);
    if (!isOfItem && next < m_lines.size() && isBelow(m_lines[next], line) && isFurtherIn(m_lines[next]))
        return true;
    return index > 1 && !isSecond && isBelow(line, m_lines[index - 1]) && isFurtherIn(m_lines[index - 1])
           && firstSign(textOf(m_page, line)).isLetter();
}

/// Items have a sign that no sentence has, stand further in or out than the text, or below others.
bool LineEdges::isWithinSentence(size_t index) const
{
    const auto isItem = [&](size_t other) { return beginsItem(textOf(m_page, m_lines[other]).trimmed()); };
    const QStringView words = textOf(m_page, m_lines[index]).trimmed();
    if (beginsWithBullet(words))
        return false;
    const bool isDash = QStringView(u"-–—").contains(words.front()); // of which a sentence may have several
    size_t first = index;
    do {
        --first;
        if (beginTogether(index, first) && isItem(first) && (m_lines[first].beginsBlock || !isDash))
            return false;
    } while (first > 0 && !m_lines[first].beginsBlock);
    const size_t next = index + 1;
    const bool isAfterIndent = first + 1 == index && next < m_lines.size() && beginTogether(index, next)
                               && !isItem(next)
                               && !beginsWithBullet(textOf(m_page, m_lines[first]).trimmed());
    const bool isBelowWords =
        isDash && m_lines[first].beginsBlock && std::abs(wordsEdge(first) - m_lines[index].box.left()) < 1;
    return beginTogether(index, index - 1) || isAfterIndent || isBelowWords;
}

bool LineEdges::beginsParagraph(size_t index) const
{
    const PageLine& previous = m_lines[index - 1];
    const QStringView before = textOf(m_page, previous).trimmed();
    if (hasRoomFor(index) || isAfterCentred(index) || isNextAtRight(index)
        || (endsEntry(before) && isNextEntry(index)))
        return true;
    return endsSentence(before)
           && ((isIndented(index) && !(previous.beginsBlock && isHungIn(index))) || isOutdented(index)
               || isAfterHangingItem(index));
}

/// Whether the line above stands in the middle or on the right, as a heading or a formula may.
bool LineEdges::isAfterCentred(size_t index) const
{
    constexpr double widestIndent = 8;
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const bool isAlone = index < 2 || !areLevel(m_lines[index - 2].box, previous.box);
    // A note in the margin may be read with the next line of a sentence.
    const bool endTogether = std::abs(previous.box.right() - line.box.right()) < line.size;
    return previous.beginsBlock && isAlone && line.turns % 2 == 0
           && line.foot - previous.foot > 0.8 * line.size
           && previous.box.left() - line.box.left() > widestIndent * line.size
           && (previous.wordCount <= 4 || !endTogether);
}

/// Whether a line and a short one above are set at the right, as those of a letter's signature are: they
/// end together, but each begins further in than the text, where no other does.
bool LineEdges::isNextAtRight(size_t index) const
{
    constexpr int mostWords = 7;
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    if (!line.isPlain() || std::abs(line.box.right() - previous.box.right()) > 1
        || !isRightBelow(line, previous) || previous.wordCount > mostWords
        || !m_page.text[line.parts.front().start].isLetterOrNumber())
        return false;
    const double left = std::min(line.box.left(), previous.box.left());
    const double room = firstWordWidth(m_page, line) + 2 * line.size;
    const size_t first = index - std::min(index, reach), end = std::min(index + reach, m_lines.size());
    const auto near = std::span(m_lines).subspan(first, end - first);
    const auto isFurtherOut = [&](const PageLine& other) {
        return other.isPlain() && other.box.left() < left - room && shareColumn(other.box, line.box);
    };
    const auto beginsAlone = [&](const PageLine& one) {
        return std::ranges::count_if(
                   near,
                   [&](const PageLine& other) { return std::abs(other.box.left() - one.box.left()) < 1; })
               == 1;
    };
    return std::ranges::any_of(near, isFurtherOut) && beginsAlone(line) && beginsAlone(previous);
}

/// Further out than the line above, as an entry of a bibliography is.
bool LineEdges::isOutdented(size_t index) const
{
    const PageLine& line = m_lines[index];
    return index > 1 && isBelow(line, m_lines[index - 1])
           && line.box.left() < m_lines[index - 1].box.left() - 0.6 * line.size
           && !m_lines[index - 1].beginsBlock && !isBesideInitial(index - 1);
}

/// Whether the line above is an item of a list in which others go on below their words, unlike this line.
bool LineEdges::isAfterHangingItem(size_t index) const
{
    const size_t last = index - 1;
    const double indent = itemIndent(last);
    const auto stepAfter = [&](size_t item) {
        return m_lines[item + 1].box.left() - m_lines[item].box.left();
    };
    const auto hangs = [&](size_t item) {
        return std::abs(itemIndent(item) - indent) < 1 && std::abs(stepAfter(item) - indent) < 1;
    };
    return indent > 0 && stepAfter(last) < indent - 0.6 * m_lines[index].size
           && std::ranges::any_of(std::views::iota(last - std::min(last, reach), last), hangs);
}

/// How far behind its mark an item's words begin; 0 if a line is none.
double LineEdges::itemIndent(size_t index) const
{
    const PageLine& line = m_lines[index];
    const bool isItem = line.beginsBlock && beginsItem(textOf(m_page, line).trimmed());
    return isItem ? wordsEdge(index) - line.box.left() : 0;
}

/// Where the words of an item begin, behind its mark.
double LineEdges::wordsEdge(size_t index) const
{
    const QStringView words = textOf(m_page, m_lines[index]);
    const auto word = std::find_if(std::ranges::find(words, u' '), words.end(), isVisible);
    return word == words.end() ? m_lines[index].box.right()
                               : m_page.letters[&*word - m_page.text.constData()].box.left();
}

/// Whether a full line goes on further in, as the first of a bibliography's entry does. A paragraph may
/// fill its line as well, but then the next one has an indent and goes on further out, as all Chinese
/// ones do.
bool LineEdges::isHungIn(size_t index) const
{
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const bool isFurtherIn = line.box.left() > previous.box.left() + 0.6 * line.size;
    if (!isFurtherIn || !isRightBelow(line, previous) || !isFullBefore(index) || isBesideInitial(index)
        || fillsSquare(m_page.text[line.parts.front().start].unicode()))
        return false;
    const size_t next = index + 1;
    if (next == m_lines.size() || !isRightBelow(m_lines[next], line))
        return true;
    const bool mayEnd = !isFullBefore(next) || endsEntry(textOf(m_page, line).trimmed());
    return beginTogether(index, next) ? isFullBefore(next) : mayEnd;
}

/// Whether an entry whose other lines are all hung in is followed by one that begins where it did.
bool LineEdges::isNextEntry(size_t index) const
{
    size_t first = index - 1;
    while (first > 0 && !m_lines[first].beginsBlock && !beginTogether(first, index))
        --first;
    return first + 1 < index && (first == 0 || m_lines[first].beginsBlock) && beginTogether(first, index)
           && isHungIn(first + 1) && isBelow(m_lines[index], m_lines[index - 1])
           && !beginsItem(textOf(m_page, m_lines[first]).trimmed());
}

/// Whether an initial that reaches down to a line begins its paragraph.
bool LineEdges::isBesideInitial(size_t index) const
{
    if (index == 0)
        return false;
    size_t first = index - 1;
    while (first > 0 && !m_lines[first].beginsBlock)
        --first;
    const PageLine& line = m_lines[index];
    return hasInitial(m_page.text, m_lines[first]) && shareColumn(line.box, m_lines[first].box)
           && m_page.letters[m_lines[first].parts.front().start].foot > line.foot - line.size / 3;
}

/// The line below. Where people talk, it is the one in which the last of several paragraphs goes on that
/// each begin with the same indent, and take a line but for that one.
size_t LineEdges::lineBelow(size_t index) const
{
    const auto endsAt = [&](size_t line) { return endsSentence(textOf(m_page, m_lines[line]).trimmed()); };
    const size_t end = std::min(index + reach, m_lines.size());
    size_t next = index + 1;
    while (next < end && beginTogether(index, next) && endsAt(next - 1))
        ++next;
    return endsAt(next - 1) ? index + 1 : next;
}

} // namespace formats
