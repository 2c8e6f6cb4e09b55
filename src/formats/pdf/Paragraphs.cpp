#include "formats/pdf/Paragraphs.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/IndexEntries.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/SlideItems.h"
#include "formats/pdf/WordLists.h"
#include "formats/pdf/Wording.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

bool isBelow(const PageLine& line, const PageLine& other)
{
    const double shared =
        std::min(line.box.right(), other.box.right()) - std::max(line.box.left(), other.box.left());
    return line.turns == other.turns && shared > 0 && line.box.center().y() > other.box.center().y();
}

class BlockFinder
{
public:
    BlockFinder(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
        : m_page(page), m_lines(lines), m_habits(habits), m_isScanned(wasScanned(page))
    {
        constexpr int longLine = 43; // in letters, as few lines of lists are
        std::vector<double> pitches, steps, beforeLower, afterLong;
        for (size_t index = 1; index < lines.size(); ++index) {
            const PageLine &line = lines[index], &previous = lines[index - 1];
            if (isBelow(line, previous) && isSameSize(line.size, previous.size) && line.wordCount > 2) {
                steps.push_back(line.foot - previous.foot);
                pitches.push_back(steps.back() / std::max(line.size, previous.size));
                const QChar sign = page.text[line.parts.front().start];
                const bool isAfterLonger = previous.box.right() > line.box.right() - 1;
                if (line.isPlain() && isAfterLonger && sign.isLetter() && !sign.isUpper())
                    beforeLower.push_back(pitches.back());
                if (line.isPlain() && previous.letterCount >= longLine
                    && !endsSentence(textOf(page, previous).trimmed()))
                    afterLong.push_back(pitches.back());
                if (goesOnWithinSentence(index))
                    m_stepsWithin.emplace_back(line.size, steps.back());
            }
        }
        if (pitches.empty())
            return;
        m_pitch = quantile(pitches, 1. / 3);
        m_step = quantile(steps, 1. / 3);
        // Where most paragraphs have one line, there is more room between lines than within sentences.
        double usual = m_pitch;
        for (const std::vector<double>& within : {beforeLower, afterLong})
            usual = within.empty() ? usual : std::min(usual, quantile(within));
        if (usual < 0.8 * m_pitch) {
            m_step *= usual / m_pitch;
            m_pitch = usual;
        }
    }

    bool beginsBlock(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const QStringView words = textOf(m_page, line).trimmed();
        if (index > 0 && (m_lines[index - 1].kind != line.kind || m_lines[index - 1].turns != line.turns))
            return true;
        if (line.kind == Kind::Program)
            return false;
        const bool isLower = !words.isEmpty() && words.front().isLower();
        if (index == 0)
            return line.isInTable() || beginsItem(words) || (isIndented(index) && !isLower)
                   || (m_lines.size() > 1 && isLarger(line.size, m_lines[1].size));

        const PageLine& previous = m_lines[index - 1];
        if (hasInitial(m_page.text, line) && !fillsSquare(m_page.text[line.parts.front().start].unicode()))
            return true;
        const QStringView before = textOf(m_page, previous).trimmed();
        const bool isInAddress = goesOnInAddress(before, words) && !hasRoomFor(index);
        if ((before.endsWith(brokenWord) || isInAddress) && line.cell == previous.cell)
            return false;
        if (line.isInTable() || previous.isInTable())
            return line.cell.row != previous.cell.row;
        if (beginsWithMark(line))
            return true;
        const bool isNumbered = !noteNumber(m_page, line).isEmpty();
        if (line.kind == Kind::Footnote && (isNumbered || (beginsNote(words) && endsSentence(before))))
            return true;
        if ((hasCells(index) && !endsWithSource(index)) || (hasCells(index - 1) && !goesOnInLastCell(index))
            || isNextRow(index) || isFirstRow(index) || isAfterRow(index) || isRowOfTable(index)
            || isEntryOfContents(before))
            return true;
        const double room = roomAfter(index - 1), first = firstWordWidth(m_page, line);
        const bool isAfterFull = previous.wordCount > 4 && room < first;
        const bool goesOn = isAfterFull && !endsSentence(before);
        // Words of a program may fill most of a line, and a small fraction the rest of a formula.
        const bool isSameType =
            isSameSize(line.size, previous.size, m_isScanned)
            || (goesOn
                && (before.endsWith(u'=') || hasWordsIn(line, previous.size)
                    || hasWordsIn(previous, line.size) || isSameSize(line.parts.back().size, previous.size)));
        if (!isSameType && std::min(line.letterCount, previous.letterCount) > 3)
            return true;
        static const QRegularExpression choice(R"(^\(?[A-E][.)]\s)"); // of an exam
        // A formula pushes lines apart, and some fonts are said to be smaller than they are.
        const double own = stepWithin(std::max(line.size, previous.size));
        const bool isUpper = firstSign(words).isUpper(); // as "—Yes" and "“No" are
        const double pitch = goesOn ? std::max(m_step, own) : isUpper ? std::min(own, stepAfter(index)) : own;
        // There may be as little room between paragraphs, but only the last line of one ends early. No
        // sentence begins in lower case or with a sign, but an item may, also after a full line.
        const bool mayEnd = !isDigits(words) && (room > 1 || isLower || !words.front().isLetter())
                            && (endsSentence(before) || (isUpper ? !isAfterFull : hasRoomFor(index)));
        constexpr double narrowestColumn = 15; // of prose, in sizes of its type
        const bool isWithin =
            goesOn && goesOnLower(words) && previous.box.width() > narrowestColumn * previous.size;
        const double widest = isWithin ? 1.7 : mayEnd ? leastApart : 1.3;
        if ((line.foot - previous.foot > widest * pitch && !(isWithin && isAroundFigure(index)))
            || (!isWithin && previous.wordCount > 4 && goesFarBack(line, previous))
            || (beginsItem(words) && !(goesOn && isWithinSentence(index)) && !enumerates(words))
            || (endsSentence(before) && (choice.match(words).hasMatch() || beginsWithTerm(index)))
            || ((endsSentence(before) || room > first) && beginsWithSmallNumber(line))
            || isAnswered(before, words) || isBehindDot(line)
            || (isBehindSign(line) && (!goesOn || !areAligned(index, index - 1) || isBehindSign(previous))))
            return true;
        static const QRegularExpression amount(R"(^\p{N}.*\p{L})"); // and no mere number
        const bool mayBeginList = isUpper || amount.match(words).hasMatch();
        if ((mayBeginList && previous.wordCount <= 4 && isInNextColumn(line, previous))
            || (beginsCaption(words) && !shareColumn(line.box, previous.box)))
            return true;
        if (endsSentence(before) && isTermBetween(index))
            return true;
        if (isLower)
            return endsSentence(before) && (room > 0.4 * previous.box.width() + 2 * first || isLabel(index));
        if (hasRoomFor(index) || isAfterCentred(index) || isNextAtRight(index)
            || (endsEntry(before) && isNextEntry(index)))
            return true;
        return endsSentence(before)
               && ((isIndented(index) && !(previous.beginsBlock && isHungIn(index))) || isOutdented(index)
                   || isAfterHangingItem(index));
    }

    /// Whether a line stands further below the one before than those within sentences do.
    bool standsApart(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        return line.foot - previous.foot > leastApart * stepWithin(std::max(line.size, previous.size));
    }

    /// Whether a term stands there with what it means, or a list's next column, after a line that had room
    /// for it, or a formula begins or ends.
    bool beginsEntry(size_t index) const
    {
        const PageLine& line = m_lines[index];
        return index > 0 && line.kind != Kind::Program && !line.isInTable()
               && m_lines[index - 1].kind == line.kind
               && ((hasRoomFor(index) && beginsColumnOfList(index))
                   || (beginsWithTerm(index) && (hasRoomFor(index) || isAfterShortEntry(index)))
                   || isAtFormula(index))
               && !endsWithinWord(textOf(m_page, m_lines[index - 1]));
    }

    /// Whether the last line of `kind` fills its column. The notes are read after a formula.
    bool endsWithin(size_t last) const
    {
        const QStringView words = textOf(m_page, m_lines[last]).trimmed();
        return words.endsWith(brokenWord)
               || (!m_lines[last].isInTable() && !isDisplayed(last) && !endsSentence(words) && !hasCells(last)
                   && !isEntryOfContents(words) && roomAfter(last) < 4 * m_lines[last].size);
    }

private:
    /// Whether a sentence goes on in a line since the one before had no room.
    bool goesOnWithinSentence(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        return line.isPlain() && previous.isPlain() && previous.wordCount > 4 && isFullBefore(index)
               && goesOnLower(textOf(m_page, line).trimmed())
               && !endsSentence(textOf(m_page, previous).trimmed());
    }

    /// From line to line of a sentence in type of that size.
    double stepWithin(double size) const
    {
        constexpr size_t fewest = 3;
        std::vector<double> steps;
        for (const auto& [other, step] : m_stepsWithin) {
            if (isSameSize(other, size, m_isScanned))
                steps.push_back(step);
        }
        double least = m_pitch * size;
        if (steps.size() >= fewest)
            least = std::min(least, quantile(steps));
        if (m_habits.bodyStep > 0 && isSameSize(size, m_habits.bodySize))
            least = std::min(least, m_habits.bodyStep);
        return least;
    }

    /// Whether a figure stands between a line of text and the one before it, or a box that is read later.
    bool isAroundFigure(size_t index) const
    {
        if (beginsCaption(textOf(m_page, m_lines[index - 1])))
            return false;
        const double above = m_lines[index - 1].foot, below = m_lines[index].foot;
        return std::ranges::any_of(m_lines, [&](const PageLine& other) {
            return (other.kind == Kind::Figure || other.kind == Kind::Text) && above < other.foot
                   && other.foot < below && shareColumn(other.box, m_lines[index].box);
        });
    }

    /// Whether a line stands far up the column of the one before, as what a figure says may do.
    static bool goesFarBack(const PageLine& line, const PageLine& previous)
    {
        constexpr double farBack = 2.5; // in sizes of the type
        return shareColumn(line.box, previous.box) && previous.foot - line.foot > farBack * previous.size;
    }

    /// Whether a line that begins the next column neither goes on below nor ends a sentence, as the words
    /// beside a figure's axes.
    bool isLabel(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const bool goesOn = index + 1 < m_lines.size() && isRightBelow(m_lines[index + 1], line);
        return isInNextColumn(line, m_lines[index - 1]) && !goesOn
               && !endsSentence(textOf(m_page, line).trimmed());
    }

    /// Whether it is a table's note: "ᵃ Not for children".
    bool beginsWithMark(const PageLine& line) const
    {
        if (line.parts.size() < 2 || line.parts[0].length() != 1 || !line.parts[1].isAfterBlank)
            return false;
        const QChar mark = m_page.text[line.parts[0].start];
        return (mark.isLower() || QStringView(u"*∗†‡§¶").contains(mark))
               && m_page.text[line.parts[1].start].isLetter() && isRaisedBeside(line.parts[0], line.parts[1]);
    }

    /// Whether some of a line is set in type of that size, and no mere sign.
    static bool hasWordsIn(const PageLine& line, double size)
    {
        return std::ranges::any_of(line.parts, [&](const PageLine::Part& part) {
            return part.length() > 2 && isSameSize(part.size, size);
        });
    }

    /// Whether a bullet is drawn before a line, and no letter.
    bool isBehindDot(const PageLine& line) const
    {
        return line.turns == 0 && std::ranges::any_of(m_page.dots, [&](const QRectF& dot) {
                   const double gap = line.box.left() - dot.right();
                   return gap > leastBlank * line.size && gap < 2 * line.size
                          && dot.height() < 0.8 * line.size && line.box.top() < dot.top()
                          && line.box.bottom() > dot.bottom();
               });
    }

    /// Whether a sign of another font hangs before a line's words, as the letter "o" does that office
    /// programs have for a circle.
    bool isBehindSign(const PageLine& line) const
    {
        return line.parts.size() > 1 && line.parts[0].length() == 1
               && gapBefore(line, 1) > widestBlank * line.size
               && m_page.letters[line.parts[0].start].font != m_page.letters[line.parts[1].start].font;
    }

    /// As the items of slides do, whose numbers stand in balls.
    bool beginsWithSmallNumber(const PageLine& line) const
    {
        if (line.parts.size() < 2)
            return false;
        const PageLine::Part &number = line.parts[0], &word = line.parts[1];
        return word.isAfterBlank && number.size < 0.9 * word.size && !isRaisedBeside(number, word)
               && isDigits(QStringView(m_page.text).sliced(number.start, number.length()));
    }

    /// Down to the next line, if it stands right below in the same type.
    double stepAfter(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const bool isFollowed = index + 1 < m_lines.size() && isRightBelow(m_lines[index + 1], line)
                                && isSameSize(m_lines[index + 1].size, line.size, m_isScanned);
        return isFollowed ? m_lines[index + 1].foot - line.foot : std::numeric_limits<double>::max();
    }

    /// Whether the lines around are entries of their own, those before it in another column.
    bool beginsColumnOfList(size_t index) const
    {
        return index > 1 && index + 2 < m_lines.size() && isInNextColumn(m_lines[index], m_lines[index - 1])
               && isRightBelow(m_lines[index - 1], m_lines[index - 2])
               && isRightBelow(m_lines[index + 1], m_lines[index]) && m_lines[index - 1].beginsBlock
               && m_lines[index + 1].beginsBlock && m_lines[index + 2].beginsBlock;
    }

    int fontAt(const QChar& character) const
    {
        return m_page.letters[&character - m_page.text.constData()].font;
    }

    /// Whether a sentence amid the lines from `first` on begins in that font, as the parts of an abstract do:
    /// "Methods: We asked". Others may happen to begin a line.
    bool hasLabelWithin(size_t first, int font) const
    {
        for (size_t line = first; line < m_lines.size(); ++line) {
            if (line > first && !isRightBelow(m_lines[line], m_lines[line - 1]))
                return false;
            const QStringView words = textOf(m_page, m_lines[line]);
            for (qsizetype at = 2; at < words.size(); ++at) {
                const QChar* label = words.begin() + at;
                if (label->isUpper() && label[-1] == u' ' && label[-2] == u'.' && fontAt(label[0]) == font
                    && fontAt(label[-2]) != font)
                    return true;
            }
        }
        return false;
    }

    /// Whether a line and its paragraph begin in a type of their own, in which the line before doesn't end.
    /// So do lists of commands or words with what each means.
    bool beginsWithTerm(size_t index) const
    {
        const auto isLetter = [](QChar character) { return character.isLetter(); };
        size_t first = index - 1;
        while (first > 0 && !m_lines[first].beginsBlock)
            --first;
        const QStringView words = textOf(m_page, m_lines[index]), paragraph = textOf(m_page, m_lines[first]);
        const QChar& end = m_page.text.constData()[m_lines[index - 1].parts.back().end - 1];
        const auto term = std::ranges::find_if(words, isLetter);
        const auto other = std::ranges::find_if(paragraph, isLetter);
        // Another script has a font of its own.
        if (term == words.end() || other == paragraph.end() || fontAt(*term) != fontAt(*other)
            || fillsSquare(term->unicode()) || fillsSquare(end.unicode()))
            return false;
        const auto last = std::find_if(words.rbegin(), words.rend(), [&](QChar letter) {
            return letter.isLetter() && letter.script() == term->script();
        });
        return fontAt(*last) != fontAt(*term) && fontAt(end) != fontAt(*term)
               && !hasLabelWithin(first, fontAt(*term));
    }

    /// Whether a line that begins in a type of its own stands out to the left of those around it, as a
    /// glossary's terms do. What it says goes on below.
    bool isTermBetween(size_t index) const
    {
        const size_t previous = index - 1, next = index + 1;
        if (next >= m_lines.size() || !isBelow(m_lines[index], m_lines[previous])
            || !isBelow(m_lines[next], m_lines[index]) || !areAligned(previous, next)
            || m_lines[index].box.left() > m_lines[next].box.left() - 0.6 * m_lines[index].size)
            return false;
        const QStringView words = textOf(m_page, m_lines[index]).trimmed();
        const QStringView before = textOf(m_page, m_lines[previous]).trimmed();
        const int font = fontAt(*words.begin());
        return font != fontAt(*std::prev(words.end())) && font != fontAt(*std::prev(before.end()))
               && (isFullBefore(next) || words.endsWith(u':'));
    }

    /// Whether a full line goes on in one that begins as an item does, with a dash or a number. Items have a
    /// sign that no sentence has, stand further in or out than the text, or below others.
    bool isWithinSentence(size_t index) const
    {
        const auto isItem = [&](size_t other) {
            return beginsItem(textOf(m_page, m_lines[other]).trimmed());
        };
        const QStringView words = textOf(m_page, m_lines[index]).trimmed();
        if (beginsWithBullet(words))
            return false;
        const bool isDash =
            QStringView(u"-–—").contains(words.front()); // of which a sentence may have several
        size_t first = index;
        do {
            --first;
            if (areAligned(index, first) && isItem(first) && (m_lines[first].beginsBlock || !isDash))
                return false;
        } while (first > 0 && !m_lines[first].beginsBlock);
        const size_t next = index + 1;
        const bool isAfterIndent = first + 1 == index && next < m_lines.size() && areAligned(index, next)
                                   && !isItem(next)
                                   && !beginsWithBullet(textOf(m_page, m_lines[first]).trimmed());
        const bool isBelowWords = isDash && m_lines[first].beginsBlock && isHungIn(index)
                                  && std::abs(wordsEdge(first) - m_lines[index].box.left()) < 1;
        return areAligned(index, index - 1) || isAfterIndent || isBelowWords;
    }

    /// Where the words of an item begin, behind its mark.
    double wordsEdge(size_t index) const
    {
        const QStringView words = textOf(m_page, m_lines[index]);
        const auto word = std::find_if(std::ranges::find(words, u' '), words.end(), isVisible);
        return word == words.end() ? m_lines[index].box.right()
                                   : m_page.letters[&*word - m_page.text.constData()].box.left();
    }

    static double gapBefore(const PageLine& line, size_t part)
    {
        const PageLine::Part& last = line.parts[part - 1];
        double right = last.box.right();
        // A letter has its index and its power one above the other.
        if (part > 1 && std::abs(line.parts[part - 2].box.left() - last.box.left()) < line.size / 4)
            right = std::max(right, line.parts[part - 2].box.right());
        return line.parts[part].box.left() - right;
    }

    static bool isAfterWideGap(const PageLine& line, size_t part)
    {
        constexpr double leastGap = 1.5;
        return gapBefore(line, part) > leastGap * line.size;
    }

    QStringView wordsBefore(const PageLine& line, size_t part) const
    {
        const int start = line.parts.front().start, end = line.parts[part - 1].end;
        return QStringView(m_page.text).sliced(start, std::max(end - start, 0)).trimmed();
    }

    QStringView wordsFrom(const PageLine& line, size_t part) const
    {
        const int start = line.parts[part].start, end = line.parts.back().end;
        return QStringView(m_page.text).sliced(start, std::max(end - start, 0)).trimmed();
    }

    /// Whether a part stands behind the number of an item or a heading.
    bool isNumbered(const PageLine& line, size_t part) const
    {
        static const QRegularExpression number(R"(^\W*(\w{1,3}|[\d.]+|\w+ [\d.]+)\W*$)");
        return part == 1 && number.match(wordsBefore(line, part)).hasMatch();
    }

    /// The parts of a line that stand behind gaps.
    static std::vector<size_t> cellsOf(const PageLine& line)
    {
        std::vector<size_t> cells;
        for (size_t part = 1; part < line.parts.size(); ++part) {
            if (gapBefore(line, part) > widestBlank * line.size)
                cells.push_back(part);
        }
        return cells;
    }

    /// Whether the last row of a narrow table stands above a line, which doesn't go on in its last cell.
    bool isAfterRow(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const bool areNumbered = isNumbered(previous, 1) && isNumbered(line, 1);
        return index > 1 && line.box.left() < previous.box.left() + line.size
               && (cellsOf(previous).size() > 1 || areNumbered) && isNextRow(index - 1);
    }

    /// Whether a line begins where the rows of a table above do, and has a gap where they have one. A long
    /// word may have closed that in the last of them.
    bool isRowOfTable(size_t index) const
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

    /// Whether a line has a number or the like, and the next one another right below it. Dots may lead from
    /// the last word of a longer entry to its page.
    bool isFirstRow(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const std::vector<size_t> cells = cellsOf(line);
        return cells.size() == 1 && isNumbered(line, cells.front())
               && !isEntryOfContents(textOf(m_page, line).trimmed()) && index + 1 < m_lines.size()
               && isNextRow(index + 1);
    }

    /// Whether a line has gaps where the one before it has some, too, as the rows of a narrow table do. Words
    /// at the right edge tell nothing by themselves, since prose ends there as well.
    bool isNextRow(size_t index) const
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

    /// Whether a line stands below what follows the last wide gap of the one above, which may have an indent.
    bool goesOnInLastCell(size_t index) const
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
                   && previous.wordCount > 4 && isFullBefore(index));
    }

    /// Whether a line's words stand far apart, all equally, since there was no room for the next one, or TeX
    /// took none in. It stretches a blank behind a sign more than others.
    bool isStretched(size_t index) const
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
                    const QChar before =
                        m_page.text[at - 1].isSpace() && at > 1 ? m_page.text[at - 2] : QChar();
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
        return isInNarrowText(index)
               || (areEqual(gaps, 2) && room < firstWordWidth(m_page, m_lines[index + 1]))
               || (areEqual(behindWords, 3) && std::ranges::max(gaps) < 3 * std::ranges::max(behindWords)
                   && std::ranges::any_of(textOf(m_page, line), isLower));
    }

    /// Whether two words fill a line of a note in the margin, which goes on below.
    bool fillsNote(size_t index) const
    {
        const PageLine& line = m_lines[index];
        return line.kind == PageLine::Kind::Margin && line.wordCount == 2 && index + 1 < m_lines.size()
               && isRightBelow(m_lines[index + 1], line) && areAligned(index, index + 1)
               && goesOnLower(textOf(m_page, m_lines[index + 1]).trimmed());
    }

    /// Whether a line is one of a narrow justified text, and no entry with a number, price or date.
    bool isInNarrowText(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const std::vector<size_t> cells = cellsOf(line);
        if (cells.empty() || !fillsNarrowText(m_lines, line.box))
            return false;
        const QStringView end = wordsFrom(line, cells.back());
        return !end.isEmpty() && !end.front().isDigit() && !end.back().isDigit()
               && !m_page.text[line.parts.front().start].isDigit();
    }

    /// Whether a note ends in the line, and the next one begins there with its mark.
    bool isBetweenNotes(const PageLine& line, size_t part) const
    {
        return part + 1 < line.parts.size() && isRaisedBeside(line.parts[part], line.parts[part + 1])
               && endsSentence(wordsBefore(line, part));
    }

    /// Whether a scan's lines above and below have words where this one has a gap before others. A word may
    /// have been recognised too far from the one before it.
    bool isAmidWords(size_t index, size_t part) const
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

    /// Wide gaps, but for the one after an item's or a heading's number.
    bool hasCells(size_t index) const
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

    /// Whether a sentence from the line above ends here, and "[3, p. 4]" stands at the margin after it.
    bool endsWithSource(size_t index) const
    {
        static const QRegularExpression goesOn(R"([\p{L},]$)"), source(R"(^[(\[][^()\[\]]+[)\]]$)");
        const PageLine& line = m_lines[index];
        size_t gap = 1;
        while (gap < line.parts.size() && !isAfterWideGap(line, gap))
            ++gap;
        if (gap == line.parts.size())
            return false;
        return goesOn.match(textOf(m_page, m_lines[index - 1]).trimmed()).hasMatch()
               && endsSentence(wordsBefore(line, gap)) && source.match(wordsFrom(line, gap)).hasMatch();
    }

    /// To the right of the line, up to where the lines around it end.
    double roomAfter(size_t index) const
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

    /// Whether the line before could have taken in the first word.
    bool hasRoomFor(size_t index) const
    {
        const PageLine& line = m_lines[index];
        return roomAfter(index - 1) > firstWordWidth(m_page, line) + 0.6 * line.size;
    }

    /// Whether an entry of one line, or whose others are hung in, had room before a line, as its column
    /// shows.
    bool isAfterShortEntry(size_t index) const
    {
        const auto goesOn = [&](size_t line) {
            return m_lines[line].isPlain() && isRightBelow(m_lines[line], m_lines[line - 1], m_isScanned);
        };
        const bool mayBegin = index == 1 || m_lines[index - 1].beginsBlock;
        if (!goesOn(index) || (areAligned(index, index - 1) && !mayBegin))
            return false;
        size_t first = index - 1, end = index + 1;
        while (first > 0 && goesOn(first))
            --first;
        while (end < m_lines.size() && goesOn(end))
            ++end;
        return hasRoomForNext(m_page, m_lines, index - 1,
                              edgeOf(std::span(m_lines).subspan(first, end - first)));
    }

    /// Whether two lines begin below each other.
    bool areAligned(size_t one, size_t other) const
    {
        return std::abs(m_lines[one].box.left() - m_lines[other].box.left()) < m_lines[one].size / 3;
    }

    /// The line below. Where people talk, it is the one in which the last of several paragraphs goes on that
    /// each begin with the same indent, and take a line but for that one.
    size_t lineBelow(size_t index) const
    {
        const auto endsAt = [&](size_t line) {
            return endsSentence(textOf(m_page, m_lines[line]).trimmed());
        };
        const size_t end = std::min(index + reach, m_lines.size());
        size_t next = index + 1;
        while (next < end && areAligned(index, next) && endsAt(next - 1))
            ++next;
        return endsAt(next - 1) ? index + 1 : next;
    }

    /// Whether an initial that reaches down to a line begins its paragraph.
    bool isBesideInitial(size_t index) const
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

    /// Further in than the line below, and no second line of an item, or than the one above, if that is not
    /// the first of its paragraph.
    bool isIndented(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const auto isFurtherIn = [&](const PageLine& other) {
            return other.kind == line.kind && line.box.left() > other.box.left() + 0.6 * line.size;
        };
        const bool isSecond = index > 0 && m_lines[index - 1].beginsBlock;
        if ((index > 0 && !isSecond && areAligned(index, index - 1)) || isBesideInitial(index))
            return false;
        const bool isOfItem = isSecond && beginsItem(textOf(m_page, m_lines[index - 1]).trimmed());
        const size_t next = lineBelow(index);
        if (!isOfItem && next < m_lines.size() && isBelow(m_lines[next], line) && isFurtherIn(m_lines[next]))
            return true;
        return index > 1 && !isSecond && isBelow(line, m_lines[index - 1]) && isFurtherIn(m_lines[index - 1])
               && firstSign(textOf(m_page, line)).isLetter();
    }

    /// Whether the line above stands in the middle or on the right, as a heading or a formula may.
    bool isAfterCentred(size_t index) const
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
    bool isNextAtRight(size_t index) const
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

    /// Whether a line is a formula that stands apart from the text, in the middle of its column or indented.
    bool isDisplayed(size_t index) const
    {
        static const QRegularExpression relation(R"((^|\s)[=≈≡≤≥≠∼∈∝]\s)"), otherScript(R"(\p{Lo})"),
            word(R"((?<!\p{L})\p{Lu}?([a-zß-ÿ]{4}|[ά-ώ]{4}|[а-я]{4}))");
        constexpr double leastIndent = 2;
        const PageLine& line = m_lines[index];
        const QStringView words = textOf(m_page, line);
        if (!words.contains(relation) || words.contains(otherScript) || words.count(word) > 1)
            return false;
        QRectF column = line.box;
        const size_t end = std::min(index + reach, m_lines.size());
        for (size_t other = index - std::min(index, reach); other < end; ++other) {
            const PageLine& next = m_lines[other];
            if (next.isPlain() && next.turns == line.turns && next.box.right() > line.box.left()
                && next.box.left() < line.box.right())
                column |= next.box;
        }
        column.setRight(std::max(column.right(), m_page.slideWidth - column.left()));
        return std::min(line.box.left() - column.left(), column.right() - line.box.right())
               > leastIndent * line.size;
    }

    /// Whether one of a line and the one above is such a formula. Parts of one may stand lower than others,
    /// and a sentence may have its last line there.
    bool isAtFormula(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const double indent = line.box.left() - previous.box.left();
        const bool isAfterOne = isDisplayed(index - 1);
        return line.foot - previous.foot > 0.9 * line.size
               && ((isAfterOne && indent < -line.size)
                   || (isDisplayed(index) && (isAfterOne || (indent > line.size && hasRoomFor(index)))));
    }

    /// Further out than the line above, as an entry of a bibliography is.
    bool isOutdented(size_t index) const
    {
        const PageLine& line = m_lines[index];
        return index > 1 && isBelow(line, m_lines[index - 1])
               && line.box.left() < m_lines[index - 1].box.left() - 0.6 * line.size
               && !m_lines[index - 1].beginsBlock && !isBesideInitial(index - 1);
    }

    /// How far behind its mark an item's words begin; 0 if a line is none.
    double itemIndent(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const bool isItem = line.beginsBlock && beginsItem(textOf(m_page, line).trimmed());
        return isItem ? wordsEdge(index) - line.box.left() : 0;
    }

    /// Whether the line above is an item of a list in which others go on below their words, unlike this line.
    bool isAfterHangingItem(size_t index) const
    {
        const size_t last = index - 1;
        const double indent = itemIndent(last);
        const auto stepAfter = [&](size_t item) {
            return m_lines[item + 1].box.left() - m_lines[item].box.left();
        };
        const auto hangs = [&](size_t item) {
            return std::abs(itemIndent(item) - indent) < 1 && std::abs(stepAfter(item) - indent) < 1;
        };
        return indent > 0 && isBelow(m_lines[index], m_lines[last])
               && stepAfter(last) < indent - 0.6 * m_lines[index].size
               && std::ranges::any_of(std::views::iota(last - std::min(last, reach), last), hangs);
    }

    /// Whether a full line goes on further in, as the first of a bibliography's entry does. A paragraph may
    /// fill its line as well, but then the next one has an indent and goes on further out, as all Chinese
    /// ones do.
    bool isHungIn(size_t index) const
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
        return areAligned(index, next) ? isFullBefore(next) : mayEnd;
    }

    bool isFullBefore(size_t index) const
    {
        return roomAfter(index - 1) < firstWordWidth(m_page, m_lines[index]);
    }

    /// With a full stop, the number of a page or an address.
    static bool endsEntry(QStringView line)
    {
        return endsSentence(line) || endsInAddress(line) || (!line.isEmpty() && line.back().isDigit());
    }

    /// Whether an entry whose other lines are all hung in is followed by one that begins where it did.
    bool isNextEntry(size_t index) const
    {
        size_t first = index - 1;
        while (first > 0 && !m_lines[first].beginsBlock && !areAligned(first, index))
            --first;
        return first + 1 < index && (first == 0 || m_lines[first].beginsBlock) && areAligned(first, index)
               && isHungIn(first + 1) && isBelow(m_lines[index], m_lines[index - 1])
               && !beginsItem(textOf(m_page, m_lines[first]).trimmed());
    }

    static constexpr double leastApart = 1.18; ///< in steps from line to line within sentences
    static constexpr size_t reach = 30;        ///< up to which lines tell something of another

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const PdfHabits& m_habits;
    const bool m_isScanned;                               ///< so sizes and ends of lines are only estimated
    std::vector<std::pair<double, double>> m_stepsWithin; ///< sentences, each behind the size of its type
    double m_pitch = 1.2;                                 ///< from line to line, in units of the type's size
    double m_step = 0;                                    ///< the same in points
};

void partEach(const PageLetters& page, std::vector<PageLine>& lines, size_t first, size_t end)
{
    for (size_t line = first + 1; line < end; ++line)
        lines[line].beginsBlock |= !endsWithinWord(textOf(page, lines[line - 1]));
}

/// In prose, no line has room for the next one's first word. If every third has it, the lines are verse, a
/// program, the answers of an exam or an address, and each is read by itself.
void partIfRoomy(const PageLetters& page, std::vector<PageLine>& lines, size_t first, size_t end)
{
    constexpr size_t fewest = 3;
    constexpr int fewestLetters = 3;
    const auto block = std::span(lines).subspan(first, end - first);
    const auto isOther = [](const PageLine& line) {
        return line.kind != Kind::Text || line.isInTable() || line.letterCount < fewestLetters;
    };
    const auto standTogether = [](const PageLine& line, const PageLine& next) {
        return next.foot - line.foot < 0.9 * line.size; // as the parts of a formula
    };
    if (block.size() < fewest || std::ranges::any_of(block, isOther)
        || std::ranges::adjacent_find(block, standTogether) != block.end())
        return;
    // A caption may be as narrow as its figure, whatever stands above that.
    const size_t top = beginsCaption(textOf(page, lines[first])) ? first : first - std::min<size_t>(first, 1);
    size_t roomy = 0;
    for (size_t line = first; line + 1 < end; ++line) {
        const PageLine &next = lines[line + 1], &previous = lines[std::max(top + 1, line) - 1];
        const double right = std::max(next.box.right(), previous.box.right());
        roomy += hasRoomForNext(page, lines, line, right) ? 1 : 0;
    }
    if (3 * roomy >= block.size() - 1)
        partEach(page, lines, first, end);
}

/// Short lines may begin with any word.
void partShortLines(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr int mostLetters = 42;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        bool isShort = lines[first].letterCount <= mostLetters;
        for (end = first + 1; end < lines.size() && !lines[end].beginsBlock; ++end)
            isShort = isShort && lines[end].letterCount <= mostLetters;
        if (isShort)
            partIfRoomy(page, lines, first, end);
    }
}

/// Nor do sentences go on in lines that stand further apart than theirs, all equally, if some had room.
void partLinesSetApart(const PageLetters& page, std::vector<PageLine>& lines, const BlockFinder& finder)
{
    const auto stepTo = [&](size_t line) { return lines[line].foot - lines[line - 1].foot; };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        const auto goesOn = [&](size_t line) {
            return finder.standsApart(line) && std::abs(stepTo(line) - stepTo(first + 1)) < 0.5
                   && std::abs(lines[line].box.left() - lines[first].box.left()) < 1;
        };
        for (end = first + 1; end < lines.size() && goesOn(end);)
            ++end;
        partIfRoomy(page, lines, first, end);
    }
}

bool isBetweenBlocks(const std::vector<PageLine>& lines, size_t line)
{
    return line == 0 || line == lines.size() || lines[line].beginsBlock;
}

/// Whether short lines, of which the longest ends at `edge`, are the entries of a list, such as ingredients:
/// they had room, though they end no sentence. Prose goes on in lower case where it had none.
bool areEntries(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t end,
                double edge)
{
    constexpr int fewest = 4, mostLetters = 30;
    int entries = 0, roomy = 0, goOn = 0;
    for (size_t line = first; line + 1 < end; ++line) {
        const QStringView words = textOf(page, lines[line]).trimmed();
        if (std::max(lines[line].letterCount, lines[line + 1].letterCount) > mostLetters)
            return false;
        if (endsSentence(words))
            continue;
        ++entries;
        if (hasRoomForNext(page, lines, line, edge))
            ++roomy;
        else if (firstSign(textOf(page, lines[line + 1])).isLower())
            ++goOn;
    }
    return entries >= fewest && 3 * (roomy - goOn) >= entries;
}

/// Whether the text below some short lines begins where they do and is far wider. Those beside a picture have
/// more room.
bool areAboveText(const std::vector<PageLine>& lines, size_t first, size_t end, double edge)
{
    const double left = lines[first].box.left();
    return end < lines.size() && lines[end].isPlain() && std::abs(lines[end].box.left() - left) < 1
           && lines[end].box.width() > 3 * (edge - left);
}

/// The longest of short lines below each other, as in a poem or an index, tells how much room others have.
void partShortLinesAtOneEdge(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr int mostLetters = 42, fewestPairs = 4, fewestOfPart = 12;
    constexpr double leastPitch = 0.9, widestPitch = 2.8;
    const auto goOn = [](const PageLine& line, const PageLine& next) {
        const double pitch = (next.foot - line.foot) / line.size;
        const bool areNotes = line.kind == Kind::Margin && next.kind == Kind::Margin;
        return ((line.isPlain() && next.isPlain()) || areNotes)
               && std::max(line.letterCount, next.letterCount) <= mostLetters
               && isSameSize(line.size, next.size) && pitch > leastPitch && pitch < widestPitch
               && std::abs(next.box.left() - line.box.left()) < line.size / 3;
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        double edge = lines[first].box.right();
        for (end = first + 1; end < lines.size() && goOn(lines[end - 1], lines[end]); ++end)
            edge = std::max(edge, lines[end].box.right());
        int pairs = 0, roomy = 0;
        for (size_t line = first; line + 1 < end; ++line) {
            if (lines[line + 1].beginsBlock)
                continue;
            // Lines that end together are full, beside a picture.
            const bool endTogether = std::abs(lines[line].box.right() - lines[line + 1].box.right()) < 0.1;
            ++pairs;
            roomy += !endTogether && hasRoomForNext(page, lines, line, edge) ? 1 : 0;
        }
        // A few may be those of a column whose text goes on in a wider one.
        const bool isWhole = isBetweenBlocks(lines, first) && isBetweenBlocks(lines, end);
        if (areAboveText(lines, first, end, edge) || areEntries(page, lines, first, end, edge)
            || (pairs >= (isWhole ? fewestPairs : fewestOfPart) && 3 * roomy >= pairs))
            partEach(page, lines, first, end);
    }
}

struct Verses
{
    size_t first = 0, end = 0;
    double edge = 0; ///< where the longest ends
};

/// Whether the verse before a line ends its stanza there, or in the next column, or far in below itself.
bool endsVerses(const std::vector<PageLine>& lines, size_t line)
{
    constexpr double leastIndent = 1.5;
    if (isBetweenBlocks(lines, line) || isInNextColumn(lines[line], lines[line - 1]))
        return true;
    return isBetweenBlocks(lines, line + 1) && isRightBelow(lines[line], lines[line - 1])
           && lines[line].box.left() - lines[line - 1].box.left() > leastIndent * lines[line].size;
}

/// Finds lines that each begin with a capital or a number, as few lines of prose do, and whose longest
/// doesn't end where others of the page do. Pitch and indent are in sizes of the type.
std::vector<Verses> versesIn(const PageLetters& page, const std::vector<PageLine>& lines, double widestPitch,
                             double mostIndent, size_t fewest = 4)
{
    constexpr double leastPitch = 0.9;
    const auto beginsAnew = [&](const PageLine& line) {
        const QChar sign = firstSign(textOf(page, line));
        return line.isPlain() && (sign.isUpper() || sign.isDigit());
    };
    const auto areVerses = [&](const PageLine& line, const PageLine& next) {
        const double pitch = next.foot - line.foot, indent = std::abs(next.box.left() - line.box.left());
        return beginsAnew(line) && beginsAnew(next) && isSameSize(line.size, next.size)
               && pitch > leastPitch * line.size && pitch < widestPitch * line.size
               && indent < mostIndent * line.size;
    };
    std::vector<Verses> all;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        double edge = lines[first].box.right();
        for (end = first + 1; end < lines.size() && areVerses(lines[end - 1], lines[end]); ++end)
            edge = std::max(edge, lines[end].box.right());
        const auto endsAtEdge = [edge](const PageLine& line) {
            return std::abs(line.box.right() - edge) < 0.1;
        };
        if (end - first >= fewest && isBetweenBlocks(lines, first) && endsVerses(lines, end)
            && std::ranges::count_if(lines, endsAtEdge) <= 2)
            all.push_back({first, end, edge});
    }
    return all;
}

/// Also parts lists, and the numbered lines of a program.
void partVerses(const PageLetters& page, std::vector<PageLine>& lines)
{
    const auto isSpeech = [&](const PageLine& line) { return textOf(page, line).trimmed().startsWith(u'—'); };
    const auto goesOnInSpeech = [&](const PageLine& line, const PageLine& next) {
        return isSpeech(line) && !isSpeech(next) && !next.beginsBlock;
    };
    for (const Verses& stanza : versesIn(page, lines, 1.7, 0.1)) {
        const auto all = std::span(lines).subspan(stanza.first, stanza.end - stanza.first);
        if (std::ranges::adjacent_find(all, goesOnInSpeech) == all.end())
            partIfRoomy(page, lines, stanza.first, stanza.end);
    }
    // In a whole poem, with its indents, it is enough if one line that passes for prose has room for the next
    // one's first word, as far as the page's poems go.
    double edge = std::numeric_limits<double>::lowest();
    for (const Verses& poem : versesIn(page, lines, 2.8, 5)) {
        const double right = std::max(edge, poem.edge);
        const auto isRoomyProse = [&](size_t line) {
            return !lines[line + 1].beginsBlock && hasRoomForNext(page, lines, line, right);
        };
        if (std::ranges::any_of(std::views::iota(poem.first, poem.end - 1), isRoomyProse)) {
            partEach(page, lines, poem.first, poem.end);
            edge = right;
        }
    }
}

/// If half the lines of a poem's stanzas are parted, all are, and so are others of its page that begin at the
/// same edge, even if only two of a stanza are left there.
void partPoems(const PageLetters& page, std::vector<PageLine>& lines)
{
    // No item, speech, single word or line of several sentences.
    static const QRegularExpression verse(R"(^[“’]?\p{L}(?!.*[.!?]\s\p{Lu}).*\s.*[^”]$)");
    const auto isOther = [&](const PageLine& line) {
        return !verse.match(textOf(page, line).trimmed()).hasMatch();
    };
    std::vector<Verses> all = versesIn(page, lines, 2.8, 5, 2);
    std::erase_if(all, [&](const Verses& verses) {
        return std::ranges::any_of(std::span(lines).subspan(verses.first, verses.end - verses.first),
                                   isOther);
    });
    std::vector<PageLine> known;
    for (const Verses& poem : all) {
        int count = 0, parted = 0;
        for (size_t line = poem.first + 1; line < poem.end; ++line) {
            const bool isInStanza = isRightBelow(lines[line], lines[line - 1]);
            count += isInStanza ? 1 : 0;
            parted += isInStanza && lines[line].beginsBlock ? 1 : 0;
        }
        if (count > 2 && 2 * parted >= count)
            known.insert(known.end(), lines.begin() + std::ptrdiff_t(poem.first),
                         lines.begin() + std::ptrdiff_t(poem.end));
    }
    for (const Verses& verses : all) {
        const PageLine& first = lines[verses.first];
        const auto beginsLevel = [&](const PageLine& line) {
            return isSameSize(line.size, first.size) && std::abs(line.box.left() - first.box.left()) < 0.1;
        };
        if (std::ranges::any_of(known, beginsLevel))
            partEach(page, lines, verses.first, verses.end);
    }
}

struct Justified
{
    QRectF box;
    std::ptrdiff_t lineCount = 0; ///< that fill it
};

/// Where the full lines of a page's justified texts stand.
std::vector<Justified> justifiedTexts(const std::vector<PageLine>& lines)
{
    constexpr int fewest = 3;
    std::vector<Justified> found;
    for (const PageLine& line : lines) {
        const auto fills = [&](const QRectF& box) {
            return std::abs(box.left() - line.box.left()) < 1 && std::abs(box.right() - line.box.right()) < 1;
        };
        const auto isFull = [&](const PageLine& other) { return other.isPlain() && fills(other.box); };
        if (!line.isPlain() || std::ranges::any_of(found, fills, &Justified::box))
            continue;
        if (const auto count = std::ranges::count_if(lines, isFull); count >= fewest)
            found.push_back({line.box, count});
    }
    return found;
}

/// The edges of the text around a line, as most of its full ones show, or else those of `other` pages.
TextEdges textAround(const QRectF& line, const std::vector<Justified>& texts, const TextEdges& other)
{
    const auto isAround = [&](const Justified& text) {
        return text.box.left() < line.left() && text.box.right() > line.right();
    };
    auto around = texts | std::views::filter(isAround);
    constexpr double mostInset = 50; // the columns of tables may stand farther in
    if (around.empty())
        return line.left() < other.left + mostInset ? other : TextEdges();
    const QRectF box = std::ranges::max_element(around, {}, &Justified::lineCount)->box;
    return {box.left(), box.right()};
}

/// Parts lines that are set in from justified text, as verses are, and of which each had room for the next
/// one's first word even if they were set in as far on the right.
void partInsetLines(const PageLetters& page, std::vector<PageLine>& lines, const TextEdges& edges)
{
    constexpr size_t fewest = 3;
    const std::vector<Justified> texts = justifiedTexts(lines);
    const auto goesOn = [&](const PageLine& line, const PageLine& previous) {
        return line.isPlain() && isRightBelow(line, previous)
               && std::abs(line.box.left() - previous.box.left()) < line.size / 3;
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        for (end = first + 1; end < lines.size() && goesOn(lines[end], lines[end - 1]);)
            ++end;
        if (end - first < fewest || !lines[first].isPlain())
            continue;
        const auto endsTogether = [&](const PageLine& line) {
            return std::abs(line.box.right() - lines[first].box.right()) < 1;
        };
        const TextEdges text = textAround(lines[first].box, texts, edges);
        const double inset = lines[first].box.left() - text.left;
        const auto hasRoom = [&](size_t line) {
            return hasRoomForNext(page, lines, line, text.right - inset);
        };
        const auto all = std::span(lines).subspan(first, end - first - 1);
        if (std::isfinite(inset) && inset > lines[first].size && !std::ranges::all_of(all, endsTogether)
            && std::ranges::all_of(std::views::iota(first, end - 1), hasRoom))
            partEach(page, lines, first, end);
    }
}

/// Finds the stanzas of poems. Unlike lists and addresses, these have sentences that go on in the next line.
void markStanzas(const PageLetters& page, std::vector<PageLine>& lines)
{
    static const QRegularExpression ofAddress(R"([\d@])"), goesOn(R"(\p{L}\s?[,;–—]$)");
    constexpr size_t fewest = 4;
    constexpr double widestPitch = 2.8, mostIndent = 5, leastStep = 1.4;
    const auto isVerse = [&](size_t line) {
        const QStringView words = textOf(page, lines[line]).trimmed();
        return lines[line].isPlain() && isBetweenBlocks(lines, line) && isBetweenBlocks(lines, line + 1)
               && !beginsItem(words) && !words.contains(ofAddress);
    };
    const auto isInPoem = [&](size_t index) {
        const PageLine &line = lines[index], &previous = lines[index - 1];
        const double pitch = line.foot - previous.foot, indent = line.box.left() - previous.box.left();
        return isVerse(index - 1) && isVerse(index) && isSameSize(line.size, previous.size) && pitch > 0
               && pitch < widestPitch * line.size && std::abs(indent) < mostIndent * line.size;
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        for (end = first + 1; end < lines.size() && isInPoem(end);)
            ++end;
        if (end - first < fewest)
            continue;
        const auto poem = std::span(lines).subspan(first, end - first);
        const auto count = std::ranges::count_if(
            poem, [&](const PageLine& line) { return textOf(page, line).trimmed().contains(goesOn); });
        if (4 * size_t(count) >= poem.size())
            markEmptyLines(poem, leastStep);
    }
}

/// Finds the steps of algorithms that are set in the type of the text. Words in a type of their own tell what
/// they do, as in "while x > 0 do".
class AlgorithmFinder
{
public:
    AlgorithmFinder(const PageLetters& page, std::vector<PageLine>& lines) : m_page(page), m_lines(lines)
    {
        std::map<int, int> counts;
        for (const PageLine& line : lines) {
            for (const PageLine::Part& part : line.parts) {
                if (!line.isPlain() || line.wordCount <= fewWords)
                    break;
                for (int at = part.start; at < part.end; ++at)
                    counts[page.letters[at].font] += page.letters[at].box.isNull() ? 0 : 1;
            }
        }
        if (!counts.empty())
            m_textFont = std::ranges::max_element(counts, {}, &std::pair<const int, int>::second)->first;
    }

    /// Parts the steps, and keeps their indents.
    void partSteps()
    {
        static const QRegularExpression label(R"(^((?:Require|Ensure|Input|Output|Data|Result)s?:))");
        constexpr size_t fewestSteps = 3, fewestKeys = 2;
        const auto hasKey = [this](size_t line) { return hasKeyWord(line); };
        for (size_t first = 0, last = 0; first < m_lines.size(); first = last + 1) {
            last = hasKey(first) ? farthest(first, 1, hasKey) : first;
            const size_t count = last - first + 1;
            const auto keys = size_t(std::ranges::count_if(std::views::iota(first, last + 1), hasKey));
            if (keys < fewestKeys || count < fewestSteps || 4 * keys < count)
                continue;
            for (const int way : {-1, 1}) {
                size_t& end = way < 0 ? first : last;
                end = farthest(end, way, [&, step = end](size_t line) mutable {
                    const bool isNext = isBesideStep(line, step);
                    step = isNext ? line : step;
                    return isNext;
                });
            }
            first = farthest(first, -1, [&](size_t line) { return hasInOwnType(line, label); });
            partSteps(first, last);
        }
    }

private:
    /// The last one that is wanted, upward or downward, where lines stand together and no gap between two of
    /// those is large.
    size_t farthest(size_t from, int way, auto isWanted) const
    {
        constexpr int mostBetween = 7;
        size_t found = from;
        for (int between = 0; between <= mostBetween && goesOn(way > 0 ? from + 1 : from); ++between) {
            from += way;
            if (isWanted(from)) {
                found = from;
                between = -1;
            }
        }
        return found;
    }

    /// Whether a line stands below the one before, maybe with a formula between them. A comment may be
    /// typewritten.
    bool goesOn(size_t index) const
    {
        if (index == 0 || index >= m_lines.size())
            return false;
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const double pitch = (line.foot - previous.foot) / line.size;
        return line.isText() && previous.isText() && (line.isPlain() || previous.isPlain())
               && line.turns == previous.turns && pitch > 0.5 && pitch < 2.2;
    }

    /// Whether a line has such a word in another type than that of the text and of what stands beside it.
    bool hasInOwnType(size_t index, const QRegularExpression& word) const
    {
        const QStringView words = textOf(m_page, m_lines[index]).trimmed();
        const QRegularExpressionMatch match = word.match(words);
        if (!m_lines[index].isPlain() || !match.hasMatch())
            return false;
        const int group = match.lastCapturedIndex();
        const auto letters =
            std::span(m_page.letters).subspan(words.data() - m_page.text.constData(), size_t(words.size()));
        const int font = letters[match.capturedStart(group)].font;
        const auto isOther = [&](auto beside) {
            const auto next =
                std::ranges::find_if(beside, [](const Letter& letter) { return !letter.box.isNull(); });
            return next == beside.end() || next->font != font;
        };
        const auto own =
            std::ranges::count_if(letters, [font](const Letter& letter) { return letter.font == font; });
        return font != m_textFont && (m_lines[index].wordCount <= fewWords || 2 * own < words.size())
               && isOther(letters.subspan(match.capturedEnd(group)))
               && isOther(letters.first(match.capturedStart(group)) | std::views::reverse);
    }

    bool hasKeyWord(size_t index) const
    {
        static const QRegularExpression word(
            R"(^(?:\d+[.:]?\s*)?(if|else(?: ?if)?|elsif|for(?: ?all| ?each)?|while|repeat|until|loop|do|)"
            R"(end(?: ?\w+)?|return|procedure|function)(?!\w)|\b(do|then)$)",
            QRegularExpression::CaseInsensitiveOption);
        return hasInOwnType(index, word);
    }

    /// 0 if a line has none before its words.
    int numberOf(const PageLine& line) const
    {
        const PageLine::Part& first = line.parts.front();
        QStringView number = QStringView(m_page.text).sliced(first.start, first.length()).trimmed();
        if (number.endsWith(u':') || number.endsWith(u'.'))
            number.chop(1);
        return line.parts.size() > 1 && line.parts[1].isAfterBlank && isDigits(number) ? number.toInt() : 0;
    }

    /// Whether a line has the number before or after that of a step, or stands right above or below one that
    /// has none, and begins at the same edge or is what that repeats.
    bool isBesideStep(size_t index, size_t step) const
    {
        const PageLine &line = m_lines[index], &other = m_lines[step];
        if (const int number = numberOf(other); number > 0)
            return numberOf(line) > 0 && numberOf(line) == number + (index > step ? 1 : -1);
        const double indent = line.box.left() - other.box.left();
        const bool isWithin =
            indent > 0 && index > step && textOf(m_page, other).trimmed().contains(opening());
        return (isWithin || std::abs(indent) < 0.1) && std::abs(line.foot - other.foot) < 1.3 * line.size;
    }

    static const QRegularExpression& opening()
    {
        static const QRegularExpression end(R"(\b(do|then|else|repeat)$)");
        return end;
    }

    /// Whether a step ends with the line, as far as its last sign or word tells, or a comment at the margin.
    bool endsStep(const PageLine& line) const
    {
        static const QRegularExpression end(R"(([;{}]|\*/)$)");
        const auto isFarBehind = [](const PageLine::Part& part, const PageLine::Part& next) {
            return next.box.left() - part.box.right() > 2 * next.size;
        };
        const QStringView words = textOf(m_page, line).trimmed();
        return words.contains(end) || words.contains(opening())
               || std::adjacent_find(line.parts.begin() + (numberOf(line) > 0 ? 1 : 0), line.parts.end(),
                                     isFarBehind)
                      != line.parts.end();
    }

    /// Whether a line without a number stands between two that follow each other.
    bool isWithinNumbers(size_t index) const
    {
        int before = 0, after = 0;
        for (size_t line = index; before == 0 && goesOn(line); --line)
            before = numberOf(m_lines[line - 1]);
        for (size_t line = index + 1; after == 0 && goesOn(line); ++line)
            after = numberOf(m_lines[line]);
        return before > 0 && after == before + 1;
    }

    /// Whether the line before had no room for the rest of a step, up to `right`.
    bool isRest(size_t index, double right) const
    {
        if (numberOf(m_lines[index]) > 0)
            return false;
        return endsWithinWord(textOf(m_page, m_lines[index - 1]).trimmed())
               || (!hasKeyWord(index) && !endsStep(m_lines[index - 1])
                   && (isWithinNumbers(index) || !hasRoomForNext(m_page, m_lines, index - 1, right)));
    }

    /// Half as much as the type's size, or about that if the least indent tells more.
    double blankWidth(std::span<const PageLine> steps, double left) const
    {
        const double usual = steps.front().size / 2;
        double least = std::numeric_limits<double>::infinity();
        for (const PageLine& step : steps) {
            const double indent = step.box.left() - left;
            if (numberOf(step) > 0)
                return usual;
            least = indent > usual ? std::min(least, indent) : least;
        }
        return std::isinf(least) ? usual : least / std::round(least / usual);
    }

    void partSteps(size_t first, size_t last)
    {
        const auto steps = std::span(m_lines).subspan(first, last - first + 1);
        const auto leftOf = [](const PageLine& line) { return line.box.left(); };
        const double left = leftOf(std::ranges::min(steps, {}, leftOf));
        const double blank = blankWidth(steps, left);
        double right = 0;
        for (const PageLine& line : m_lines)
            right = shareColumn(line.box, steps.front().box) ? std::max(right, line.box.right()) : right;
        for (size_t index = first; index <= last; ++index) {
            PageLine& line = m_lines[index];
            line.kind = Kind::Text; // of which a comment may be none
            line.isRest = index > first && isRest(index, right);
            line.beginsBlock = !line.isRest;
            line.blankWidth = blank;
            line.indent = int(std::lround((line.box.left() - left) / blank));
            if (numberOf(line) > 0) {
                const double gap = line.parts[1].box.left() - line.parts[0].box.right();
                line.parts[1].blankCount = std::max(int(std::lround(gap / blank)), 1);
            }
        }
        if (last + 1 < m_lines.size() && !isRest(last + 1, right))
            m_lines[last + 1].beginsBlock = true;
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    static constexpr int fewWords = 4; ///< which may all be such
    int m_textFont = -1;
};

} // namespace

QStringView noteNumber(const PageLetters& page, const PageLine& line)
{
    if (line.parts.size() < 2)
        return {};
    const PageLine::Part &number = line.parts[0], &word = line.parts[1];
    const QStringView text = QStringView(page.text).sliced(number.start, number.length());
    return isRaisedBeside(number, word) && isDigits(text) ? text : QStringView();
}

bool markBlocks(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits)
{
    const BlockFinder finder(page, lines, habits);
    const SlideItems slideItems(page, lines);
    for (size_t line = 0; line < lines.size(); ++line)
        lines[line].beginsBlock = finder.beginsBlock(line) || slideItems.beginAt(line);
    if (page.slideWidth == 0) {
        partShortLinesAtOneEdge(page, lines);
        partShortLines(page, lines);
        partLinesSetApart(page, lines, finder);
        partVerses(page, lines);
        partPoems(page, lines);
        partIndexes(page, lines);
        partWordLists(page, lines);
        partInsetLines(page, lines, habits.likelyEdgesOn(index));
    }
    for (size_t line = 0; line < lines.size(); ++line)
        lines[line].beginsBlock |= finder.beginsEntry(line);
    markStanzas(page, lines);

    AlgorithmFinder(page, lines).partSteps();
    const auto textEnd = std::ranges::find_if_not(lines, &PageLine::isText);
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
