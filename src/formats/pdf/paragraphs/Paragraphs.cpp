#include "formats/pdf/paragraphs/Paragraphs.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/paragraphs/Algorithms.h"
#include "formats/pdf/paragraphs/LineGaps.h"
#include "formats/pdf/paragraphs/LineSteps.h"
#include "formats/pdf/paragraphs/ShortLines.h"
#include "formats/pdf/paragraphs/SlideItems.h"

#include <QRegularExpression>

#include <algorithm>
#include <limits>

namespace formats {
namespace {

using Kind = PageLine::Kind;

class BlockFinder
{
public:
    BlockFinder(const PageLetters& page, const std::vector<PageLine>& lines, const LineEdges& edges,
                const LineSteps& steps)
        : m_page(page), m_lines(lines), m_edges(edges), m_steps(steps), m_gaps(page, lines, edges),
          m_isScanned(wasScanned(page))
    {}

    bool beginsBlock(size_t index) const
    {
        const PageLine& line = m_lines[index];
        const QStringView words = wordsOf(index);
        if (index > 0 && (m_lines[index - 1].kind != line.kind || m_lines[index - 1].turns != line.turns))
            return true;
        if (line.kind == Kind::Program)
            return false;
        if (index == 0) {
            const bool isLower = !words.isEmpty() && words.front().isLower();
            return line.isInTable() || beginsItem(words) || (m_edges.isIndented(index) && !isLower)
                   || (m_lines.size() > 1 && isLarger(line.size, m_lines[1].size));
        }

        const PageLine& previous = m_lines[index - 1];
        if (hasInitial(m_page.text, line) && !fillsSquare(m_page.text[line.parts.front().start].unicode()))
            return true;
        const QStringView before = wordsOf(index - 1);
        const bool isInAddress = goesOnInAddress(before, words) && !m_edges.hasRoomFor(index);
        if ((before.endsWith(brokenWord) || isInAddress) && line.cell == previous.cell)
            return false;
        if (line.isInTable() || previous.isInTable())
            return line.cell.row != previous.cell.row;
        if (beginsWithMark(line))
            return true;
        const bool isNumbered = !noteNumber(m_page, line).isEmpty();
        if (line.kind == Kind::Footnote && (isNumbered || (beginsNote(words) && endsSentence(before))))
            return true;
        return m_gaps.beginsRow(index) || isEntryOfContents(before) || beginsInText(index);
    }

    /// Whether a term stands there with what it means, or a list's next column, after a line that had room
    /// for it, or a formula begins or ends.
    bool beginsEntry(size_t index) const
    {
        const PageLine& line = m_lines[index];
        return index > 0 && line.kind != Kind::Program && !line.isInTable()
               && m_lines[index - 1].kind == line.kind
               && ((m_edges.hasRoomFor(index) && beginsColumnOfList(index))
                   || (beginsWithTerm(index)
                       && (m_edges.hasRoomFor(index) || m_edges.isAfterShortEntry(index)))
                   || isAtFormula(index))
               && !endsWithinWord(textOf(m_page, m_lines[index - 1]));
    }

    /// Whether the last line of `kind` fills its column. The notes are read after a formula.
    bool endsWithin(size_t last) const
    {
        const QStringView words = wordsOf(last);
        return words.endsWith(brokenWord)
               || (!m_lines[last].isInTable() && !isDisplayed(last) && !endsSentence(words)
                   && !m_gaps.hasCells(last) && !isEntryOfContents(words)
                   && m_edges.roomAfter(last) < 4 * m_lines[last].size);
    }

private:
    QStringView wordsOf(size_t index) const { return textOf(m_page, m_lines[index]).trimmed(); }

    /// Whether a line that isn't the first of its kind, and is in no table, begins a block.
    bool beginsInText(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const QStringView words = wordsOf(index), before = wordsOf(index - 1);
        if (isInOtherType(index) || standsFarOff(index) || beginsWithSign(index) || beginsBeside(index)
            || (endsSentence(before) && isTermBetween(index)))
            return true;
        if (words.isEmpty() || !words.front().isLower())
            return m_edges.beginsParagraph(index);
        const double room = m_edges.roomAfter(index - 1), first = firstWordWidth(m_page, line);
        return endsSentence(before) && (room > 0.4 * previous.box.width() + 2 * first || isLabel(index));
    }

    bool isAfterFull(size_t index) const
    {
        return m_lines[index - 1].wordCount > 4 && m_edges.isFullBefore(index);
    }

    /// Whether a sentence may go on in a line since the one before had no room.
    bool mayGoOn(size_t index) const { return isAfterFull(index) && !endsSentence(wordsOf(index - 1)); }

    /// Whether a line is set in another type than the one before. Words of a program may fill most of one,
    /// and a small fraction the rest of a formula.
    bool isInOtherType(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const bool isSameType =
            isSameSize(line.size, previous.size, m_isScanned)
            || (mayGoOn(index)
                && (wordsOf(index - 1).endsWith(u'=') || hasWordsIn(line, previous.size)
                    || hasWordsIn(previous, line.size) || isSameSize(line.parts.back().size, previous.size)));
        return !isSameType && std::min(line.letterCount, previous.letterCount) > 3;
    }

    /// Whether a line stands further below the one before than a paragraph's lines do, or far above it.
    bool standsFarOff(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const QStringView words = wordsOf(index);
        const bool goesOn = mayGoOn(index);
        // A formula pushes lines apart, and some fonts are said to be smaller than they are.
        const double own = m_steps.within(std::max(line.size, previous.size));
        const bool isUpper = firstSign(words).isUpper(); // as "—Yes" and "“No" are
        const double pitch = goesOn    ? std::max(m_steps.usual(), own)
                             : isUpper ? std::min(own, stepAfter(index))
                                       : own;
        constexpr double narrowestColumn = 15; // of prose, in sizes of its type
        const bool isWithin =
            goesOn && goesOnLower(words) && previous.box.width() > narrowestColumn * previous.size;
        const double widest = isWithin ? 1.7 : mayEndBefore(index) ? LineSteps::leastApart : 1.3;
        return (line.foot - previous.foot > widest * pitch && !(isWithin && isAroundFigure(index)))
               || (!isWithin && previous.wordCount > 4 && goesFarBack(line, previous));
    }

    /// Whether a paragraph may end before a line though there is little room between them. Only the last line
    /// of one ends early. No sentence begins in lower case or with a sign, but an item may, also after a full
    /// line.
    bool mayEndBefore(size_t index) const
    {
        const QStringView words = wordsOf(index);
        if (isDigits(words)
            || (m_edges.roomAfter(index - 1) <= 1 && !words.front().isLower() && words.front().isLetter()))
            return false;
        return endsSentence(wordsOf(index - 1))
               || (firstSign(words).isUpper() ? !isAfterFull(index) : m_edges.hasRoomFor(index));
    }

    /// Whether the sign, number or word that a line begins with is that of an item or an answer.
    bool beginsWithSign(size_t index) const
    {
        static const QRegularExpression choice(R"(^\(?[A-E][.)]\s)"); // of an exam
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const QStringView words = wordsOf(index), before = wordsOf(index - 1);
        const bool goesOn = mayGoOn(index), isAfterSentence = endsSentence(before);
        return (beginsItem(words) && !(goesOn && m_edges.isWithinSentence(index)) && !enumerates(words))
               || (isAfterSentence && (choice.match(words).hasMatch() || beginsWithTerm(index)))
               || (beginsWithSmallNumber(line) && isAfterSentence) || isAnswered(before, words)
               || isBehindDot(line)
               || (isBehindSign(line)
                   && (!goesOn || !m_edges.beginTogether(index, index - 1) || isBehindSign(previous)));
    }

    /// Whether a list's next column begins with a line, or a caption beside the text.
    bool beginsBeside(size_t index) const
    {
        static const QRegularExpression amount(R"(^\p{N}.*\p{L})"); // and no mere number
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const QStringView words = wordsOf(index);
        const bool mayBeginList = firstSign(words).isUpper() || amount.match(words).hasMatch();
        return (mayBeginList && previous.wordCount <= 4 && isInNextColumn(line, previous))
               || (beginsCaption(words) && !shareColumn(line.box, previous.box));
    }

    /// Whether a figure stands between a line of text and the one before it, or a box that is read later.
    bool isAroundFigure(size_t index) const
    {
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
        return isInNextColumn(line, m_lines[index - 1]) && !goesOn;
    }

    /// Whether it is a table's note: "ᵃ Not for children".
    bool beginsWithMark(const PageLine& line) const
    {
        if (line.parts.size() < 2 || line.parts[0].length() != 1 || !line.parts[1].isAfterBlank)
            return false;
        const QChar mark = m_page.text[line.parts[0].start];
        return (mark.isLower() || QStringView(u"*∗†‡§¶").contains(mark))
               && isRaisedBeside(line.parts[0], line.parts[1]);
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
               && line.parts[1].box.left() - line.parts[0].box.right() > widestBlank * line.size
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
               && isRightBelow(m_lines[index + 1], m_lines[index]) && m_lines[index + 1].beginsBlock;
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
        if (next >= m_lines.size() || !isBelow(m_lines[next], m_lines[index])
            || !m_edges.beginTogether(previous, next)
            || m_lines[index].box.left() > m_lines[next].box.left() - 0.6 * m_lines[index].size)
            return false;
        const QStringView words = wordsOf(index);
        const QStringView before = wordsOf(previous);
        const int font = fontAt(*words.begin());
        return font != fontAt(*std::prev(words.end())) && font != fontAt(*std::prev(before.end()))
               && m_edges.isFullBefore(next);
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
        const size_t end = std::min(index + LineEdges::reach, m_lines.size());
        for (size_t other = index - std::min(index, LineEdges::reach); other < end; ++other) {
            const PageLine& next = m_lines[other];
            if (next.turns == line.turns && next.box.right() > line.box.left()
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
                   || (isDisplayed(index)
                       && (isAfterOne || (indent > line.size && m_edges.hasRoomFor(index)))));
    }

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const LineEdges& m_edges;
    const LineSteps& m_steps;
    const LineGaps m_gaps;
    const bool m_isScanned; ///< so sizes and ends of lines are only estimated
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
    const LineEdges edges(page, lines);
    const LineSteps steps(page, lines, habits);
    const BlockFinder finder(page, lines, edges, steps);
    const SlideItems slideItems(page, lines);
    for (size_t line = 0; line < lines.size(); ++line)
        lines[line].beginsBlock = finder.beginsBlock(line) || slideItems.beginAt(line);
    if (page.slideWidth == 0)
        partShortLines(page, lines, steps, habits.likelyEdgesOn(index));
    for (size_t line = 0; line < lines.size(); ++line)
        lines[line].beginsBlock |= finder.beginsEntry(line);
    markStanzas(page, lines);

    partAlgorithms(page, lines);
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
