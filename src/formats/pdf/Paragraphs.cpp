#include "formats/pdf/Paragraphs.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/UprightLetters.h"

#include <QRegularExpression>

#include <algorithm>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// The mark of a footnote may come last.
bool endsSentence(QStringView line)
{
    QStringView words = line;
    while (!words.isEmpty() && (words.back().isDigit() || QStringView(u"*†‡∗").contains(words.back())))
        words.chop(1);
    const bool isMarked = words.size() > 1 && words.size() < line.size()
                          && QStringView(u".!?”").contains(words.back())
                          && !words[words.size() - 2].isDigit();
    if (isMarked)
        line = words;
    return !line.isEmpty() && QStringView(u".!?:。”\"").contains(line.back());
}

bool isBelow(const PrintedLine& line, const PrintedLine& other)
{
    const double shared =
        std::min(line.box.right(), other.box.right()) - std::max(line.box.left(), other.box.left());
    return line.turns == other.turns && shared > 0 && line.box.center().y() > other.box.center().y();
}

class BlockFinder
{
public:
    BlockFinder(const PageLetters& page, std::vector<PrintedLine>& lines, bool isScanned)
        : m_page(page), m_lines(lines), m_isScanned(isScanned)
    {
        std::vector<double> pitches, steps;
        for (size_t index = 1; index < lines.size(); ++index) {
            const PrintedLine &line = lines[index], &previous = lines[index - 1];
            if (isBelow(line, previous) && isSameSize(line.size, previous.size) && line.wordCount > 2) {
                pitches.push_back(pitch(previous, line));
                steps.push_back(line.foot - previous.foot);
            }
        }
        if (pitches.empty())
            return;
        const auto typical = [](std::vector<double>& all) {
            const auto third = all.begin() + std::ssize(all) / 3;
            std::ranges::nth_element(all, third);
            return *third;
        };
        m_pitch = typical(pitches);
        m_step = typical(steps);
    }

    bool beginsBlock(size_t index) const
    {
        const PrintedLine& line = m_lines[index];
        const QStringView words = textOf(m_page, line).trimmed();
        if (index > 0 && (m_lines[index - 1].kind != line.kind || m_lines[index - 1].turns != line.turns))
            return true;
        if (line.kind == Kind::Program)
            return false;
        if (index == 0)
            return line.isInTable() || beginsItem(words) || isIndented(index)
                   || (m_lines.size() > 1 && line.size > 1.06 * m_lines[1].size);

        const PrintedLine& previous = m_lines[index - 1];
        const QStringView before = textOf(m_page, previous).trimmed();
        if (before.endsWith(brokenWord) && line.cell == previous.cell)
            return false;
        if (line.isInTable() || previous.isInTable())
            return line.cell.row != previous.cell.row
                   || (line.cell == previous.cell && endsSentence(before)
                       && roomAfter(index - 1) > firstWordWidth(m_page, line) + 0.6 * line.size);
        const bool isNumbered = !noteNumber(m_page, line).isEmpty();
        if (line.kind == Kind::Footnote && (isNumbered || (beginsNote(words) && endsSentence(before))))
            return true;
        // Such as the caption below a table's last cell.
        const bool isFarLeft = line.box.right() < previous.box.left() && line.foot > previous.foot
                               && !words.isEmpty() && words.front().isUpper();
        if (hasCells(line) || hasCells(previous) || isEntryOfContents(before) || isFarLeft)
            return true;
        constexpr double widestIndent = 2.5;
        const double room = roomAfter(index - 1), first = firstWordWidth(m_page, line);
        const bool isLower = !words.isEmpty() && words.front().isLower();
        const bool isAfterFull = previous.wordCount > 4 && room < std::min(first, 3 * line.size);
        const bool goesOn = isAfterFull && isLower && !endsSentence(before) && !before.endsWith(u';')
                            && std::abs(line.box.left() - previous.box.left()) < widestIndent * line.size;
        // Words of a program may fill most of a line.
        const bool isMixed = isAfterFull && !endsSentence(before)
                             && (hasWordsIn(line, previous.size) || hasWordsIn(previous, line.size));
        // A heading may stand in the first line of its text.
        const bool isSameType =
            isMixed || isSameSize(line.size, previous.size, m_isScanned)
            || (goesOn && isSameSize(line.stretches.front().size, previous.stretches.back().size));
        if (!isSameType && std::min(line.letterCount, previous.letterCount) > 3)
            return true;
        // A formula pushes lines apart, and some fonts are said to be smaller than they are.
        const bool isUsualStep = isAfterFull && line.foot - previous.foot < 1.1 * m_step;
        const bool isFarBelow = pitch(previous, line) > (goesOn ? 1.7 : 1.3) * m_pitch && !isUsualStep;
        if (isFarBelow || beginsItem(words) || isChoice(index))
            return true;
        if (isLower)
            return room > 0.4 * previous.box.width() + 2 * first && endsSentence(before);
        return room > first + 0.6 * line.size
               || (endsSentence(before) && (isIndented(index) || isOutdented(index)));
    }

    /// Whether the last line of `kind` fills its column.
    bool endsWithin(size_t last) const
    {
        const QStringView words = textOf(m_page, m_lines[last]).trimmed();
        return words.endsWith(brokenWord)
               || (!m_lines[last].isInTable() && !endsSentence(words) && !hasCells(m_lines[last])
                   && roomAfter(last) < 4 * m_lines[last].size);
    }

private:
    static double pitch(const PrintedLine& previous, const PrintedLine& line)
    {
        return (line.foot - previous.foot) / std::max(line.size, previous.size);
    }

    /// Whether some of a line is set in type of that size, and no mere sign.
    static bool hasWordsIn(const PrintedLine& line, double size)
    {
        return std::ranges::any_of(line.stretches, [&](const Stretch& stretch) {
            return stretch.length() > 2 && isSameSize(stretch.size, size);
        });
    }

    /// Wide gaps, but for the one after an item's or a heading's number.
    bool hasCells(const PrintedLine& line) const
    {
        constexpr double leastGap = 1.5;
        static const QRegularExpression number(R"(^\W*(\w{1,3}|[\d.]+|\w+ [\d.]+)\W*$)");
        for (size_t index = 1; index < line.stretches.size(); ++index) {
            const Stretch &stretch = line.stretches[index], &before = line.stretches[index - 1];
            const int start = line.stretches.front().start;
            const bool isWide = stretch.box.left() - before.box.right() > leastGap * line.size;
            if (isWide && !isFilled(before.box, stretch.box)
                && (index > 1
                    || !number.match(m_page.text.mid(start, before.end - start).trimmed()).hasMatch()))
                return true;
        }
        return false;
    }

    /// Whether a note or a box of text stands between the two parts of a line.
    bool isFilled(const QRectF& left, const QRectF& right) const
    {
        return std::ranges::any_of(m_lines, [&](const PrintedLine& other) {
            return other.kind == Kind::Margin && other.box.left() > left.right()
                   && other.box.right() < right.left() + 1
                   && std::abs(other.foot - left.bottom()) < 2 * other.size;
        });
    }

    /// An exam's answers are lettered, one below the other. A letter alone may begin a name.
    bool isChoice(size_t index) const
    {
        constexpr size_t reach = 8;
        static const QRegularExpression mark(R"(^\(?([A-Z])[.)]\s)");
        const auto letterOf = [&](const PrintedLine& line) {
            const auto match = mark.match(textOf(m_page, line).trimmed().toString());
            return match.hasMatch() ? int(match.capturedView(1).front().unicode()) : 0;
        };
        const PrintedLine& line = m_lines[index];
        const int letter = letterOf(line);
        const auto first = m_lines.begin() + std::ptrdiff_t(index - std::min(index, reach));
        const auto last = m_lines.begin() + std::ptrdiff_t(std::min(index + reach, m_lines.size()));
        return letter > 0 && std::any_of(first, last, [&](const PrintedLine& other) {
                   return std::abs(other.box.left() - line.box.left()) < line.size / 2
                          && std::abs(letterOf(other) - letter) == 1;
               });
    }

    /// To the right of the line, up to where the lines around it end.
    double roomAfter(size_t index) const
    {
        constexpr size_t reach = 30;
        constexpr double mostIndent = 5;
        const PrintedLine& line = m_lines[index];
        const size_t first = index - std::min(index, reach);
        const size_t last = std::min(index + reach, m_lines.size() - 1);
        std::vector<double> ends;
        for (size_t other = first; other <= last; ++other) {
            const PrintedLine& near = m_lines[other];
            const bool isLevel = std::abs(near.box.left() - line.box.left()) < mostIndent * line.size;
            if (near.kind == line.kind && near.turns == line.turns && isLevel
                && near.isInTable() == line.isInTable() && near.cell.column == line.cell.column)
                ends.push_back(near.box.right());
        }
        // Two lines that end together are full, also where a picture leaves less room.
        const auto endsWith = [&](size_t other) {
            return other < m_lines.size() && m_lines[other].kind == line.kind
                   && std::abs(m_lines[other].box.right() - line.box.right()) < (m_isScanned ? 4 : 1);
        };
        if (endsWith(index + 1) || endsWith(index - 1))
            return 0;
        if (ends.empty())
            return 0; // where numbers are none
        const auto edge = ends.begin() + std::ssize(ends) * 4 / 5;
        std::ranges::nth_element(ends, edge);
        return std::max(*edge - line.box.right(), 0.);
    }

    /// Further in than the line below.
    bool isIndented(size_t index) const
    {
        const PrintedLine& line = m_lines[index];
        const size_t next = index + 1;
        return next < m_lines.size() && m_lines[next].kind == line.kind && isBelow(m_lines[next], line)
               && line.box.left() > m_lines[next].box.left() + 0.6 * line.size;
    }

    /// Further out than the line above, as an entry of a bibliography is.
    bool isOutdented(size_t index) const
    {
        const PrintedLine& line = m_lines[index];
        return index > 1 && isBelow(line, m_lines[index - 1])
               && line.box.left() < m_lines[index - 1].box.left() - 0.6 * line.size
               && !m_lines[index - 1].beginsBlock;
    }

    const PageLetters& m_page;
    const std::vector<PrintedLine>& m_lines;
    const bool m_isScanned; ///< so sizes and ends of lines are only estimated
    double m_pitch = 1.2;   ///< from line to line, in units of the type's size
    double m_step = 0;      ///< the same in points
};

/// Whether the next line's first word would go into `line`, as far as the lines around it go.
bool hasRoomForNext(const PageLetters& page, const std::vector<PrintedLine>& lines, size_t line)
{
    const PrintedLine &own = lines[line], &next = lines[line + 1];
    const double left = own.box.right() + firstWordWidth(page, next) + 0.6 * own.size;
    const double right = std::max(next.box.right(), lines[line - std::min<size_t>(line, 1)].box.right());
    return left < right && std::ranges::none_of(lines, [&](const PrintedLine& other) {
               return other.box.left() > own.box.right() && other.box.left() < right
                      && areLevel(other.box, own.box);
           });
}

/// In prose, no line has room for the next one's first word. If every third has it, short lines are verse, a
/// program, the answers of an exam or an address, and each is read by itself.
void partShortLines(const PageLetters& page, std::vector<PrintedLine>& lines)
{
    constexpr size_t fewest = 3;
    constexpr int fewestLetters = 3, mostLetters = 42;
    const auto isOther = [](const PrintedLine& line) {
        return line.kind != Kind::Text || line.isInTable() || line.letterCount < fewestLetters
               || line.letterCount > mostLetters;
    };
    const auto standTogether = [](const PrintedLine& line, const PrintedLine& next) {
        return next.foot - line.foot < 0.9 * line.size; // as the parts of a formula
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        end = first + 1;
        while (end < lines.size() && !lines[end].beginsBlock)
            ++end;
        const auto block = std::span(lines).subspan(first, end - first);
        if (block.size() < fewest || std::ranges::any_of(block, isOther)
            || std::ranges::adjacent_find(block, standTogether) != block.end())
            continue;
        size_t roomy = 0;
        for (size_t line = first; line + 1 < end; ++line)
            roomy += hasRoomForNext(page, lines, line) ? 1 : 0;
        if (3 * roomy >= block.size() - 1)
            std::ranges::for_each(block, [](PrintedLine& line) { line.beginsBlock = true; });
    }
}

} // namespace

bool beginsItem(QStringView line)
{
    static const QRegularExpression item(
        R"(^([•◦▪‣▶►●■◆–∙·]\s|\(?(\d{1,3}|[a-z]|[ivx]{1,4})[.)]\s|\[\w{1,8}\]\s))");
    return item.match(line).hasMatch();
}

bool beginsNote(QStringView line)
{
    static const QRegularExpression mark(R"(^\s*([*†‡§¶∗]|\d{1,3}\s?[\p{L}“"(]))",
                                         QRegularExpression::UseUnicodePropertiesOption);
    return mark.match(line).hasMatch();
}

QStringView noteNumber(const PageLetters& page, const PrintedLine& line)
{
    if (line.stretches.size() < 2)
        return {};
    const Stretch &number = line.stretches[0], &word = line.stretches[1];
    const QStringView text = QStringView(page.text).sliced(number.start, number.length());
    return isRaisedBeside(number, word)
                   && std::ranges::all_of(text, [](QChar each) { return each.isDigit(); })
               ? text
               : QStringView();
}

bool isEntryOfContents(QStringView line)
{
    static const QRegularExpression leader(R"((\.\s?){5,}\s*\w+$)",
                                           QRegularExpression::UseUnicodePropertiesOption);
    return leader.match(line).hasMatch();
}

bool markBlocks(const PageLetters& page, std::vector<PrintedLine>& lines, bool isScanned)
{
    const BlockFinder finder(page, lines, isScanned);
    for (size_t index = 0; index < lines.size(); ++index)
        lines[index].beginsBlock = finder.beginsBlock(index);
    partShortLines(page, lines);
    const auto textEnd = std::ranges::find_if_not(lines, &PrintedLine::isText);
    if (textEnd == lines.begin())
        return false;
    return std::prev(textEnd)->kind == Kind::Program
           || finder.endsWithin(size_t(textEnd - lines.begin()) - 1);
}

void markBlocksByLength(const QString& text, std::vector<PageLine>& lines)
{
    int longest = 0;
    for (const PageLine& line : lines)
        longest = std::max(longest, line.parts.front().length());
    for (size_t index = 1; index < lines.size(); ++index) {
        const TextExtent before = lines[index - 1].parts.front(), extent = lines[index].parts.front();
        const QStringView words = QStringView(text).sliced(before.start, before.length()).trimmed();
        lines[index].beginsBlock = lines[index - 1].hyphen < 0
                                   && (beginsItem(QStringView(text).sliced(extent.start, extent.length()))
                                       || words.size() < longest * (endsSentence(words) ? 0.85 : 0.6));
    }
}

} // namespace formats
