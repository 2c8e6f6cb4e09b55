#include "formats/pdf/paragraphs/LineGaps.h"

#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace formats {
namespace {

double gapBefore(const PageLine& line, size_t part)
{
    const PageLine::Part& last = line.parts[part - 1];
    double right = last.box.right();
    // A letter has its index and its power one above the other.
    if (part > 1 && std::abs(line.parts[part - 2].box.left() - last.box.left()) < line.size / 4)
        right = std::max(right, line.parts[part - 2].box.right());
    return line.parts[part].box.left() - right;
}

bool isAfterWideGap(const PageLine& line, size_t part)
{
    constexpr double leastGap = 1.5;
    return gapBefore(line, part) > leastGap * line.size;
}

/// The parts of a line that stand behind gaps.
std::vector<size_t> cellsOf(const PageLine& line)
{
    std::vector<size_t> cells;
    for (size_t part = 1; part < line.parts.size(); ++part) {
        if (gapBefore(line, part) > widestBlank * line.size)
            cells.push_back(part);
    }
    return cells;
}

} // namespace

LineGaps::LineGaps(const PageLetters& page, const std::vector<PageLine>& lines, const LineEdges& edges)
    : m_page(page), m_lines(lines), m_edges(edges), m_isScanned(wasScanned(page))
{}

bool LineGaps::hasCells(size_t index) const
{
    const PageLine& line = m_lines[index];
    if (isStretched(index) || fillsNote(index))
        return false;
    for (size_t part = 1; part < line.parts.size(); ++part) {
        if (isAfterWideGap(line, part) && !isNumbered(line, part) && !isBetweenNotes(line, part)
            && !isAmidWords(index, part))
            return true;
    }
    return false;
}

bool LineGaps::beginsRow(size_t index) const
{
    return (hasCells(index) && !endsWithSource(index)) || (hasCells(index - 1) && !goesOnInLastCell(index))
           || isNextRow(index) || isFirstRow(index) || isAfterRow(index) || isRowOfTable(index);
}

/// Whether a sentence from the line above ends here, and "[3, p. 4]" stands at the margin after it, or a
/// proof's last sign.
bool LineGaps::endsWithSource(size_t index) const
{
    static const QRegularExpression goesOn(R"([\p{L},]$)"), source(R"(^([(\[][^()\[\]]+[)\]]|[□■◇◆⋄♢♦∎])$)");
    const PageLine& line = m_lines[index];
    size_t gap = 1;
    while (gap < line.parts.size() && !isAfterWideGap(line, gap))
        ++gap;
    if (gap == line.parts.size())
        return false;
    return goesOn.match(textOf(m_page, m_lines[index - 1]).trimmed()).hasMatch()
           && endsSentence(wordsBefore(line, gap)) && source.match(wordsFrom(line, gap)).hasMatch();
}

/// Whether a line stands below what follows the last wide gap of the one above, which may have an indent.
bool LineGaps::goesOnInLastCell(size_t index) const
{
    constexpr double mostIndent = 2;
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    double left = previous.box.left(), end = left;
    for (size_t part = 1; part < previous.parts.size(); ++part) {
        if (isAfterWideGap(previous, part)) {
            left = previous.parts[part].box.left();
            end = previous.parts[part - 1].box.right();
        }
    }
    const double indent = left - line.box.left();
    return std::abs(indent) < line.size / 3
           || (line.box.left() > end && indent > 0 && indent < mostIndent * line.size
               && previous.wordCount > 4 && m_edges.isFullBefore(index));
}

/// Whether a line has gaps where the one before it has some, too, as the rows of a narrow table do. Words
/// at the right edge tell nothing by themselves, since prose ends there as well.
bool LineGaps::isNextRow(size_t index) const
{
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const std::vector<size_t> cells = cellsOf(line);
    std::vector<size_t> above = cellsOf(previous);
    if (!above.empty())
        above.push_back(0); // a head may have no word for the first column
    const bool isSingle = cells.size() == 1;
    if (m_isScanned || cells.empty() || !isRightBelow(line, previous)
        || textOf(m_page, previous).trimmed().endsWith(u',') || isInNarrowText(index))
        return false;
    const auto isBelowOther = [&](size_t cell) {
        const QRectF& box = line.parts[cell].box;
        return std::ranges::any_of(above, [&](size_t other) {
            const QRectF& otherBox = previous.parts[other].box;
            return std::abs(box.left() - otherBox.left()) < 0.5
                   || (!isSingle
                       && (std::abs(box.right() - otherBox.right()) < 0.5
                           || std::abs(box.center().x() - otherBox.center().x()) < 0.5));
        });
    };
    return 2 * std::ranges::count_if(cells, isBelowOther) > std::ssize(cells);
}

/// Whether a line has a number or the like, and the next one another right below it. Dots may lead from
/// the last word of a longer entry to its page.
bool LineGaps::isFirstRow(size_t index) const
{
    const PageLine& line = m_lines[index];
    const std::vector<size_t> cells = cellsOf(line);
    return cells.size() == 1 && isNumbered(line, cells.front())
           && !isEntryOfContents(textOf(m_page, line).trimmed()) && index + 1 < m_lines.size()
           && isNextRow(index + 1);
}

/// Whether the last row of a narrow table stands above a line, which doesn't go on in its last cell.
bool LineGaps::isAfterRow(size_t index) const
{
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
    const bool areNumbered = isNumbered(previous, 1) && isNumbered(line, 1);
    return index > 1 && line.box.left() < previous.box.left() + line.size
           && (cellsOf(previous).size() > 1 || areNumbered) && isNextRow(index - 1);
}

/// Whether a line begins where the rows of a table above do, and has a gap where they have one. A long
/// word may have closed that in the last of them.
bool LineGaps::isRowOfTable(size_t index) const
{
    constexpr int fewest = 2;
    const PageLine& line = m_lines[index];
    const std::vector<size_t> cells = cellsOf(line);
    int starts = 0, others = 0;
    for (size_t other = 0; !cells.empty() && other < index; ++other) {
        if (!m_lines[other].isInTable())
            continue;
        const bool isFirst = other == 0 || m_lines[other - 1].cell.row != m_lines[other].cell.row;
        const QRectF& box = isFirst ? line.box : line.parts[cells.front()].box;
        if (std::abs(m_lines[other].box.left() - box.left()) < 0.5)
            ++(isFirst ? starts : others);
    }
    return std::min(starts, others) >= fewest;
}

/// Whether a line's words stand far apart, all equally, since there was no room for the next one, or TeX
/// took none in. It stretches a blank behind a sign more than others.
bool LineGaps::isStretched(size_t index) const
{
    const PageLine& line = m_lines[index];
    const double usualBlank = 0.3 * line.size;
    std::vector<double> gaps, behindWords;
    double room = -usualBlank, widest = 0;
    QRectF last;
    for (const PageLine::Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            const QRectF& box = m_page.letters[at].box;
            if (box.isNull())
                continue;
            const double gap = box.left() - last.right();
            if (!last.isNull() && gap > leastBlank * line.size) {
                const QChar before = at > 1 && m_page.text[at - 1].isSpace() ? m_page.text[at - 2] : QChar();
                (before == u'.' ? widest : gaps.emplace_back()) = gap;
                if (!QStringView(u".,;:?!").contains(before))
                    behindWords.push_back(gap);
                room += gap - usualBlank;
            }
            last = box;
        }
    }
    if (index + 1 == m_lines.size())
        return false;
    const auto areEqual = [&](const std::vector<double>& some, size_t fewest) {
        if (some.size() < fewest)
            return false;
        const auto [least, most] = std::ranges::minmax(some);
        return most - least < 0.1 * line.size && widest < 3.5 * most;
    };
    const auto isLower = [](QChar letter) { return letter.isLower(); };
    return isInNarrowText(index) || (areEqual(gaps, 2) && room < firstWordWidth(m_page, m_lines[index + 1]))
           || (areEqual(behindWords, 3) && std::ranges::max(gaps) < 3 * std::ranges::max(behindWords)
               && std::ranges::any_of(textOf(m_page, line), isLower));
}

/// Whether two words fill a line of a note in the margin, which goes on below.
bool LineGaps::fillsNote(size_t index) const
{
    const PageLine& line = m_lines[index];
    return line.kind == PageLine::Kind::Margin && line.wordCount == 2 && index + 1 < m_lines.size()
           && isRightBelow(m_lines[index + 1], line) && m_edges.beginTogether(index, index + 1)
           && goesOnLower(textOf(m_page, m_lines[index + 1]).trimmed());
}

/// Whether a line is one of a narrow justified text, and no entry with a number, price or date.
bool LineGaps::isInNarrowText(size_t index) const
{
    const PageLine& line = m_lines[index];
    const std::vector<size_t> cells = cellsOf(line);
    if (cells.empty() || !fillsNarrowText(m_lines, line.box))
        return false;
    const QStringView end = wordsFrom(line, cells.back());
    return !end.isEmpty() && !end.front().isDigit() && !end.back().isDigit()
           && !m_page.text[line.parts.front().start].isDigit();
}

/// Whether a scan's lines above and below have words where this one has a gap before others. A word may
/// have been recognised too far from the one before it.
bool LineGaps::isAmidWords(size_t index, size_t part) const
{
    if (!m_isScanned || index == 0 || index + 1 == m_lines.size())
        return false;
    const PageLine &line = m_lines[index], &previous = m_lines[index - 1], &next = m_lines[index + 1];
    if (textOf(m_page, line).trimmed().back().isDigit())
        return false; // as an entry of the contents does
    const double middle = line.parts[part].box.left() - gapBefore(line, part) / 2;
    const auto hasWords = [&](const PageLine& other) {
        return std::ranges::any_of(other.parts, [&](const PageLine::Part& each) {
            return each.box.left() < middle && middle < each.box.right();
        });
    };
    return isRightBelow(line, previous, true) && isRightBelow(next, line, true) && hasWords(previous)
           && hasWords(next);
}

/// Whether a part stands behind the number of an item or a heading.
bool LineGaps::isNumbered(const PageLine& line, size_t part) const
{
    static const QRegularExpression number(R"(^\W*(\w{1,3}|[\d.]+|\w+ [\d.]+)\W*$)");
    return part == 1 && number.match(wordsBefore(line, part)).hasMatch();
}

/// Whether a note ends in the line, and the next one begins there with its mark.
bool LineGaps::isBetweenNotes(const PageLine& line, size_t part) const
{
    return part + 1 < line.parts.size() && isRaisedBeside(line.parts[part], line.parts[part + 1])
           && endsSentence(wordsBefore(line, part));
}

QStringView LineGaps::wordsBefore(const PageLine& line, size_t part) const
{
    const int start = line.parts.front().start, end = line.parts[part - 1].end;
    return QStringView(m_page.text).sliced(start, std::max(end - start, 0)).trimmed();
}

QStringView LineGaps::wordsFrom(const PageLine& line, size_t part) const
{
    const int start = line.parts[part].start, end = line.parts.back().end;
    return QStringView(m_page.text).sliced(start, std::max(end - start, 0)).trimmed();
}

} // namespace formats
