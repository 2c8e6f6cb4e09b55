#include "formats/pdf/paragraphs/SlideItems.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <span>

namespace formats {
namespace {

bool beginsLower(QStringView words)
{
    return !words.isEmpty() && words.front().isLower();
}

/// Whether a line that might go on up to `right` is shorter than those beside a picture are.
bool isShort(const PageLine& line, double right)
{
    return line.box.width() < (right - line.box.left()) / 3;
}

bool areCentred(const PageLine& one, const PageLine& other)
{
    return std::abs(one.box.center().x() - other.box.center().x()) < 0.1 * one.size;
}

} // namespace

SlideItems::SlideItems(const PageLetters& page, const std::vector<PageLine>& lines)
    : m_page(page), m_lines(lines)
{
    if (page.slideWidth == 0)
        return;
    double margin = page.slideWidth / 10; // or less, if a line shows it
    for (const PageLine& line : lines)
        margin = line.isPlain() ? std::min(margin, line.box.left()) : margin;
    for (size_t index = 0; index < lines.size(); ++index)
        m_ends.push_back(std::min(page.slideWidth - margin, endOfColumn(index)));
}

bool SlideItems::beginAt(size_t index) const
{
    if (m_ends.empty() || index == 0 || !m_lines[index].isPlain() || !m_lines[index - 1].isPlain())
        return false;
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const QStringView before = wordsOf(previous);
    if (wordsOf(line).isEmpty() || before.isRightToLeft() || endsWithinWord(before))
        return false;
    if (areLevel(line.box, previous.box))
        return isInColumnBeside(line, previous);
    if (line.foot < previous.foot)
        return isInNextColumn(line, previous);
    if (!beginTogether(line, previous))
        return isNextTerm(index) || hasRoom(index);
    return isAfterLargerStep(index) || hasRoomBesideAligned(index) || hasRoom(index);
}

/// Terms are set flush right, before what they mean.
bool SlideItems::isNextTerm(size_t index) const
{
    const QStringView before = wordsOf(m_lines[index - 1]);
    return beginsLower(wordsOf(m_lines[index])) && endsSentence(before) && !beginsItem(before);
}

/// Whether other lines of the slide stand closer below each other.
bool SlideItems::isAfterLargerStep(size_t index) const
{
    const PageLine& line = m_lines[index];
    const double step = line.foot - m_lines[index - 1].foot;
    const auto isCloser = [&](const PageLine& one, const PageLine& next) {
        return isRightBelow(next, one) && std::abs(next.box.left() - one.box.left()) < 1
               && isSameSize(next.size, line.size) && 1.15 * (next.foot - one.foot) < step;
    };
    return std::ranges::adjacent_find(m_lines, isCloser) != m_lines.end();
}

/// Whether the longest of the lines around that begin below each other shows that there was room.
bool SlideItems::hasRoomBesideAligned(size_t index) const
{
    const auto goOn = [&](size_t line, size_t next) {
        return beginTogether(m_lines[line], m_lines[index]) && beginTogether(m_lines[next], m_lines[index])
               && isRightBelow(m_lines[next], m_lines[line]);
    };
    size_t first = index, end = index + 1;
    while (first > 0 && goOn(first - 1, first))
        --first;
    while (end < m_lines.size() && goOn(end - 1, end))
        ++end;
    const auto rightOf = [](const PageLine& line) { return line.box.right(); };
    const auto aligned = std::span(m_lines).subspan(first, end - first);
    return hasRoomForNext(m_page, m_lines, index - 1, rightOf(std::ranges::max(aligned, {}, rightOf)));
}

/// Whether the line before had room, as far as its column may reach.
bool SlideItems::hasRoom(size_t index) const
{
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const bool mayGoOn = mayGoOnIn(index);
    if (isApart(index) && !mayGoOn)
        return true;
    double right = m_page.slideWidth;
    for (size_t other = 0; other < m_lines.size(); ++other) {
        const bool isOfHead = m_lines[other].size < 0.8 * previous.size; // or foot
        if (!isOfHead && shareColumn(m_lines[other].box, previous.box))
            right = std::min(right, m_ends[other]);
    }
    const bool mayEnd =
        isApart(index) || !mayGoOn || (isShort(previous, right) && !areCentred(line, previous));
    return mayEnd && !isInBibliography(index) && hasRoomForNext(m_page, m_lines, index - 1, right);
}

/// Whether a line begins as one within a sentence may: in lower case, or with a year. Chinese has no
/// capitals.
bool SlideItems::mayGoOnIn(size_t index) const
{
    static const QRegularExpression start(R"(^(\p{Ll}|["'“‘„«.,;:#\]]|\d{3}))");
    const QStringView words = wordsOf(m_lines[index]);
    return fillsSquare(words.front().unicode()) || start.match(words).hasMatch();
}

/// Whether a line stands further down than the next one of a sentence. Office programs may set those as far
/// apart, which their items show.
bool SlideItems::isApart(size_t index) const
{
    constexpr double widestPitch = 1.45;
    const PageLine& line = m_lines[index];
    const double step = line.foot - m_lines[index - 1].foot;
    const auto isWithinItem = [&](const PageLine& one, const PageLine& next) {
        return std::abs(next.foot - one.foot - step) < 0.1 * one.size && isHungBelow(next, one);
    };
    return step > widestPitch * line.size
           && std::ranges::adjacent_find(m_lines, isWithinItem) == m_lines.end();
}

/// Whether a line begins below the words of an item, behind its mark.
bool SlideItems::isHungBelow(const PageLine& line, const PageLine& item) const
{
    const double indent = line.box.left() - item.box.left();
    return indent > 0.5 * item.size && indent < 3 * item.size && isSameSize(line.size, item.size)
           && beginsItem(wordsOf(item)) && !beginsItem(wordsOf(line));
}

/// Whose lines often begin with a name.
bool SlideItems::isInBibliography(size_t index) const
{
    do
        --index;
    while (index > 0 && !beginsItem(wordsOf(m_lines[index])));
    return wordsOf(m_lines[index]).startsWith(u'[');
}

/// What stands beside a line tells, and so does a sentence that goes on below, since its next word had no
/// room.
double SlideItems::endOfColumn(size_t index) const
{
    const PageLine& line = m_lines[index];
    double end = m_page.slideWidth;
    for (const PageLine& other : m_lines) {
        if (other.box.left() > line.box.right() && areLevel(other.box, line.box))
            end = std::min(end, other.box.left() - 2 * line.size);
    }
    if (index + 1 == m_lines.size())
        return end;
    const PageLine& next = m_lines[index + 1];
    const bool isNext =
        next.isPlain() && next.foot > line.foot && (beginTogether(next, line) || isHungBelow(next, line));
    const bool goesOn = isNext && beginsLower(wordsOf(next)) && !isShort(line, end) && !isApart(index + 1);
    return goesOn ? std::min(end, line.box.right() + firstWordWidth(m_page, next)) : end;
}

} // namespace formats
