#include "formats/pdf/PageLines.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/LineNumbers.h"
#include "formats/pdf/letters/ReadingOrder.h"
#include "formats/pdf/letters/SteppedWords.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;
using Part = PageLine::Part;

/// Gathers letters, and the characters between them that have no place of their own.
class PieceMaker
{
public:
    /// `typewriterWidths` and `lineNumbers` as the functions have them.
    explicit PieceMaker(const PageLetters& page, std::vector<double> typewriterWidths = {},
                        const TextEdges& edges = {}, std::set<int> lineNumbers = {})
        : m_page(page), m_typewriterWidths(std::move(typewriterWidths)), m_edges(edges),
          m_lineNumbers(std::move(lineNumbers))
    {}

    std::vector<PageLine> make(const std::vector<ReadLetter>& letters)
    {
        for (const ReadLetter& letter : letters) {
            m_leastBlank = m_page.spacedLetters.contains(letter.place) ? widestBlank
                           : areSetApart(m_last, letter)               ? 1.5 * leastBlank
                                                                       : 0;
            // A character may stand for the letter after it, too, whose own shows nothing.
            if (!isInvisible(m_page.text[letter.place].unicode()) || letter.box != m_last.box)
                add(letter);
        }
        if (!m_pieces.empty())
            finishPiece();
        return std::move(m_pieces);
    }

private:
    /// Whether `last` ends a word of a program, and is narrower than the letters within words. TeX sets those
    /// apart then, and words from signs as well.
    bool areSetApart(const ReadLetter& last, const ReadLetter& next) const
    {
        const auto widthOf = [&](const ReadLetter& letter) {
            return letter.font < 0 || m_typewriterWidths.empty() ? 0 : m_typewriterWidths[letter.font];
        };
        return widthOf(next) > 0 && widthOf(last) * last.size > 1.05 * last.box.width();
    }

    void add(const ReadLetter& letter)
    {
        const int at = letter.place;
        const bool isFirst = m_pieces.empty();
        if (!isFirst && m_page.text[at].isLowSurrogate() && at == m_pieces.back().parts.back().end) {
            ++m_pieces.back().parts.back().end; // the character's second half, which has the same place
        } else if (isFirst || m_pieces.back().turns != letter.turns || !isBesideLast(letter)) {
            if (!isFirst)
                finishPiece();
            m_pieces.push_back({.parts = {{{at, at + 1}, false, letter.box, letter.size, letter.foot}},
                                .box = letter.box,
                                .turns = letter.turns});
        } else {
            append(letter);
        }
        // A mark stands above or below its letter, which may reach farther.
        const double right = m_page.text[at].isMark() ? m_last.box.right() : letter.box.right();
        m_last = letter;
        m_last.box.setRight(std::max(right, letter.box.right()));
        m_feet.push_back(letter.foot);
        m_bottoms.push_back(letter.box.bottom());
    }

    bool isBesideLast(const ReadLetter& letter) const
    {
        const double gap = gapTo(letter);
        // LaTeX sets notes so close beside the text that only its edges tell them from words, and names even
        // closer. So stand the numbers that hang before a line, and a command before what it takes.
        constexpr double widestAtEdge = 0.55, widestBehindName = 0.45;
        const bool isAfterText = std::abs(m_last.box.right() - m_edges.right) < 1;
        const bool isBeforeText = std::abs(letter.box.left() - m_edges.left) < 1 && gap > 0;
        const bool isInBrackets = m_page.text[letter.place].category() == QChar::Punctuation_Open;
        const bool isBehindName = isBeforeText && m_page.text[m_last.place].isLetter() && !isInBrackets;
        const bool isSmaller =
            m_page.text[letter.place].isLetterOrNumber() && isLarger(m_last.size, letter.size);
        const bool isAtEdge = isAfterText || isBeforeText || isSmaller;
        const double widest = isBehindName ? widestBehindName : isAtEdge ? widestAtEdge : widestBlank;
        const double size =
            isAfterText ? m_last.size : std::max(letter.size, m_pieces.back().parts.back().size);
        return areLevel(m_last.box, letter.box) && gap > -size && !countsLine(letter)
               && m_lineNumbers.contains(m_last.place) == m_lineNumbers.contains(letter.place)
               && gap < widest * size && !(gap > leastBlank * size && isBehindWall(letter))
               && !isNumberInMargin(letter);
    }

    /// Whether it begins a paragraph's number in the margin, in smaller type, behind a line that reaches out
    /// there.
    bool isNumberInMargin(const ReadLetter& letter) const
    {
        return m_last.box.right() > m_edges.right + 1 && isLarger(m_last.size, letter.size)
               && m_page.text[letter.place].isDigit() && gapTo(letter) > leastBlank * letter.size;
    }

    bool isBehindWall(const ReadLetter& letter) const
    {
        return letter.turns == 0 && !letter.isMoved && hasWallBetween(m_page, m_last.box, letter.box);
    }

    /// Whether the piece is a number in other type, close before a line of a program.
    bool countsLine(const ReadLetter& letter) const
    {
        const PageLine& piece = m_pieces.back();
        const bool isOtherType = letter.font != m_last.font || !isSameSize(letter.size, m_last.size);
        return isOtherType && letter.font >= 0 && !m_typewriterWidths.empty()
               && m_typewriterWidths[letter.font] > 0 && gapTo(letter) > leastBlank * letter.size
               && isDigits(textOf(m_page, piece).trimmed());
    }

    double gapTo(const ReadLetter& letter) const { return letter.box.left() - m_last.box.right(); }

    void append(const ReadLetter& letter)
    {
        const int at = letter.place;
        Part& part = m_pieces.back().parts.back();
        const QStringView between = QStringView(m_page.text).sliced(part.end, std::max(at - part.end, 0));
        // Between letters that were moved, only their places tell of blanks.
        const bool isNext = at >= part.end && std::ranges::none_of(between, isVisible)
                            && (between.isEmpty() || !letter.isMoved);
        const bool showsBlank = gapTo(letter) >= leastGap(letter) * std::max(letter.size, part.size);
        if (isNext && !between.contains(u'\n') && showsBlank == between.contains(u' ')
            && isSameSize(letter.size, part.size) && letter.box.left() >= m_last.box.left()
            && !isInnermostScript(letter)) {
            part.end = at + 1;
            part.box |= letter.box;
            return;
        }
        const bool isBlank =
            showsBlank || (isNext && between.contains(u' ') && !isTooNear(letter)) || isAfterMark(letter);
        finishPart();
        m_pieces.back().parts.push_back({{at, at + 1}, isBlank, letter.box, letter.size, letter.foot});
    }

    /// Whether it is a power or an index of the letter before it, which is one within one. TeX has no smaller
    /// type for it. Where a power stands above an index, both are pieces of their own.
    bool isInnermostScript(const ReadLetter& letter) const
    {
        if (std::abs(letter.foot - m_last.foot) < 0.15 * letter.size)
            return false;
        const auto last = std::span(m_pieces).last(std::min<size_t>(m_pieces.size(), 3));
        auto parts = last | std::views::transform(&PageLine::parts) | std::views::join;
        const double largest = std::ranges::max(parts, {}, &Part::size).size;
        return std::ranges::any_of(parts, [&](const Part& part) {
            return part.size > letter.size && !isSameSize(part.size, letter.size)
                   && part.size < 0.85 * largest; // bold letters may seem to be larger than others
        });
    }

    /// What is seen as a blank, in units of the type's size. Chinese letters stand apart, small ones may be
    /// set tightly, and some of TeX's quotation marks reach into the blank beside them.
    double leastGap(const ReadLetter& letter) const
    {
        if (m_leastBlank > 0)
            return m_leastBlank;
        const QChar last = m_page.text[m_pieces.back().parts.back().end - 1],
                    next = m_page.text[letter.place];
        const bool isChinese = fillsSquare(last.unicode()) && fillsSquare(next.unicode());
        if (isChinese)
            return 4 * leastBlank;
        if ((last == u'”' && next.isLower()) || (last.isLower() && next == u'“'))
            return leastBlank / 5;
        if (isVariable(letter))
            return 0.65 * leastBlank;
        if (next == u'√') // whose room is halved in a fraction, and the text may have a line's end there
            return 0.7 * leastBlank;
        const bool isBehindScript = m_last.size < 0.9 * letter.size;
        if (next == u'–' && isBehindScript) // as the bond of "CH₃–CH₃"
            return 1.3 * leastBlank;
        if (last.isDigit() && next.isDigit() && isSameSize(letter.size, m_last.size)) // as in "12 300"
            return 0.85 * leastBlank;
        return (last.isLower() && next.isLower()) || isBetweenWords(letter) ? 0.75 * leastBlank : leastBlank;
    }

    /// Whether a word in the same type ends before it, perhaps with a sign, and another begins. A dot below a
    /// letter may be a full stop.
    bool isBetweenWords(const ReadLetter& letter) const
    {
        const int last = m_last.place;
        const QChar next = m_page.text[letter.place];
        const QStringView signs = next.isLower() ? u",;:!?)" : u".,;:!?)";
        const bool hasSign = last > 0 && signs.contains(m_page.text[last]);
        const bool isWord = next.isLower() || next.isUpper();
        return isSameSize(letter.size, m_last.size) && m_page.text[last - hasSign].isLower()
               && (isWord || (letter.font == m_last.font && (next.isDigit() || next == u'(')));
    }

    /// Whether it stands by itself behind a word in other type, as in "deg x".
    bool isVariable(const ReadLetter& letter) const
    {
        const QChar character = m_page.text[letter.place];
        if (letter.font == m_last.font || !(character.isLower() || character.isUpper()))
            return false;
        const QString word = wordBefore(m_page.text, letter.place);
        return word.size() > 1 && word.front().isLower() && wordAfter(m_page.text, letter.place).size() == 1;
    }

    /// For a blank, though the text may have one: a full stop and a note's mark stand close to their word.
    bool isTooNear(const ReadLetter& letter) const
    {
        constexpr double thinnestBlank = 0.04;
        if (letter.isStretched())
            return false;
        const QChar character = m_page.text[letter.place];
        const QChar last = m_page.text[m_pieces.back().parts.back().end - 1];
        const bool isClose = QStringView(u".,;:!?)]–").contains(character) || last == u'–'
                             || (!character.isLetter() && isRaisedBeside(letter, m_last));
        const double least = m_leastBlank > 0 ? m_leastBlank
                             : isClose        ? std::max(leastGap(letter), leastBlank)
                                              : thinnestBlank;
        return gapTo(letter) < least * std::max(letter.size, m_last.size);
    }

    /// Whether what stands before `letter` is a note's raised letter or number, and no power, as in
    /// "ᵃUniversity". Where a line begins, a letter is one before any word: "ᵇMySQL", "ᵃUp to".
    bool isAfterMark(const ReadLetter& letter) const
    {
        static const QRegularExpression longWord(R"(^\p{L}\p{Ll}{2})"), anyWord(R"(^(\p{L}{2}|\p{Lu}\s))");
        const std::vector<Part>& parts = m_pieces.back().parts;
        const Part& mark = parts.back();
        const bool isFirst = parts.size() == 1;
        if (!(isFirst || mark.isAfterBlank) || !isRaisedBeside(mark, letter))
            return false;
        const QStringView sign = QStringView(m_page.text).sliced(mark.start, mark.length());
        const QStringView word = QStringView(m_page.text).mid(letter.place, 3);
        const bool isLetter = sign.size() == 1 && sign.front().isLower();
        return (isLetter || isDigits(sign)) && word.contains(isFirst && isLetter ? anyWord : longWord);
    }

    /// Accents, and the "E" of "TeX", stand higher or lower than most letters.
    void finishPart()
    {
        m_pieces.back().parts.back().foot = quantile(m_feet);
        m_feet.clear();
    }

    void finishPiece()
    {
        finishPart();
        PageLine& piece = m_pieces.back();
        if (m_lineNumbers.contains(piece.parts.front().start))
            piece.kind = Kind::Running;
        closeUp(piece);
        // Latin letters among Chinese or Japanese ones are often set larger.
        constexpr int chineseWeight = 3;
        std::map<long, int> sizes; // how many letters have each, by tenths of a point
        int most = 0;
        bool isInWord = false;
        for (const Part& each : piece.parts) {
            piece.box |= each.box;
            isInWord &= !each.isAfterBlank;
            for (int at = each.start; at < each.end; ++at) {
                const bool isSeen = isVisible(m_page.text[at]), isWord = isChinese(at);
                piece.letterCount += isSeen ? 1 : 0;
                piece.wordCount += isSeen && (isWord || !isInWord) ? 1 : 0;
                isInWord = isSeen;
                // Those of a part may differ a little.
                const double size = m_page.letters[at].box.isNull() ? each.size : m_page.letters[at].size;
                int& count = sizes[std::lround(10 * size)];
                count += isWord ? chineseWeight : int(isSeen);
                if (count > most) {
                    most = count;
                    piece.size = size;
                }
            }
        }
        piece.foot = quantile(m_bottoms);
        m_bottoms.clear();
    }

    bool isChinese(int at) const { return fillsSquare(m_page.text[at].unicode()); }

    /// A line of Chinese or Japanese may be set with all its letters apart, to fill it.
    void closeUp(PageLine& piece) const
    {
        constexpr int fewest = 5;
        std::vector<Part*> apart;
        int together = 0;
        for (size_t index = 0; index < piece.parts.size(); ++index) {
            Part& part = piece.parts[index];
            if (part.isAfterBlank && isChinese(part.start) && isChinese(piece.parts[index - 1].end - 1))
                apart.push_back(&part);
            for (int at = part.start + 1; at < part.end; ++at)
                together += isChinese(at - 1) && isChinese(at) ? 1 : 0;
        }
        if (std::ssize(apart) >= fewest && std::ssize(apart) > 3 * together)
            std::ranges::for_each(apart, [](Part* part) { part->isAfterBlank = false; });
    }

    const PageLetters& m_page;
    const std::vector<double> m_typewriterWidths;
    const TextEdges m_edges;
    const std::set<int> m_lineNumbers;
    std::vector<PageLine> m_pieces;
    ReadLetter m_last;
    double m_leastBlank = 0;       ///< before the next letter, if it is unusual
    std::vector<double> m_feet;    ///< of the part's letters
    std::vector<double> m_bottoms; ///< of the piece's letters
};

/// Where lines run leftward, the numbers of an entry of the contents may come before its words.
void sortEntries(std::vector<PageLine>& pieces, const PageLetters& page)
{
    for (auto words = pieces.begin(); words != pieces.end(); ++words) {
        if (words->turns != mirrored || std::ranges::none_of(textOf(page, *words), runsLeftward))
            continue;
        const auto isNumber = [&](const PageLine& piece) {
            return piece.turns == mirrored && std::abs(piece.foot - words->foot) < words->size / 3
                   && std::ranges::none_of(textOf(page, piece), [](QChar each) { return each.isLetter(); });
        };
        const auto first = std::find_if_not(std::reverse_iterator(words), pieces.rend(), isNumber).base();
        std::ranges::subrange entry(first, std::next(words));
        stableSort(entry, {}, [](const PageLine& piece) { return piece.box.left(); });
    }
}

/// Programs that print web pages draw the numbers and signs of lists after all the text, and some that make
/// slides before it.
void placeMarks(std::vector<PageLine>& pieces, const PageLetters& page)
{
    const auto isMark = [&](const PageLine& piece) {
        return piece.wordCount == 1 && beginsItem(textOf(page, piece).trimmed().toString() + u' ');
    };
    const auto isBehind = [](const PageLine& mark) {
        return [&](const PageLine& piece) { return hangsBefore(mark, piece, 2); };
    };
    for (auto mark = pieces.begin(); mark != pieces.end(); ++mark) {
        const auto line = isMark(*mark) ? std::find_if(pieces.begin(), mark, isBehind(*mark)) : mark;
        std::rotate(line, mark, line == mark ? mark : std::next(mark));
    }
    for (auto mark = pieces.rbegin(); page.slideWidth > 0 && mark != pieces.rend(); ++mark) {
        const auto next = mark.base();
        const auto line = isMark(*mark) ? std::find_if(next, pieces.end(), isBehind(*mark)) : pieces.end();
        if (line != pieces.end())
            std::rotate(std::prev(next), next, line);
    }
}

/// Whether a piece stands above all of `text`, in larger type than that begins with.
bool isHeadingOf(const PageLine& piece, std::span<const PageLine> text)
{
    const auto isBelow = [&](const PageLine& other) {
        return other.kind != Kind::Text || other.box.top() > piece.box.center().y();
    };
    return !text.empty() && piece.turns % 2 == 0 && piece.turns == text.front().turns
           && shareColumn(piece.box, text.front().box) && isLarger(piece.size, text.front().size)
           && std::ranges::all_of(text, isBelow);
}

/// A formula may be drawn after all the text, and so may a heading. The order is the file's, but where a line
/// goes far back up its column and there is room for it between two lines that follow each other.
std::vector<PageLine> inPlace(std::vector<PageLine> pieces)
{
    constexpr double farBack = 2.5;     // in lines
    constexpr size_t mostPieces = 2000; // the work may grow with their square
    if (pieces.size() > mostPieces)
        return pieces;
    const auto isNear = [](const PageLine& piece, const PageLine& other) {
        return other.kind == Kind::Text && other.turns == piece.turns
               && (areLevel(other.box, piece.box) || shareColumn(other.box, piece.box));
    };
    const auto isAbove = [&](const PageLine& piece, const PageLine& other) {
        return areLevel(piece.box, other.box) ? piece.box.left() < other.box.left()
                                              : piece.box.center().y() < other.box.center().y();
    };
    std::vector<PageLine> ordered;
    // Browsers may draw the number of an item after it.
    const auto itemOf = [&](const PageLine& number) {
        return std::ranges::find_if(
            ordered, [&](const PageLine& other) { return other.isPlain() && hangsBefore(number, other, 2); });
    };
    size_t last = 0; // where the piece before went
    for (PageLine& piece : pieces) {
        // A short line may end beside what is below it.
        const auto fits = [&](size_t at) {
            return at > 0 && at < ordered.size() && isNear(piece, ordered[at - 1])
                   && (at == last + 1 || isNear(piece, ordered[at])) && isAbove(ordered[at - 1], piece)
                   && isAbove(piece, ordered[at]);
        };
        size_t place = ordered.size();
        if (piece.isPlain() && !ordered.empty()) {
            const PageLine& previous = ordered[last];
            const auto text = std::ranges::find(ordered, Kind::Text, &PageLine::kind);
            const bool isHeading = isHeadingOf(piece, {text, ordered.end()});
            const bool isFarBack = (isHeading || isNear(piece, previous))
                                   && previous.box.top() - piece.box.top() > farBack * previous.size;
            if (last + 1 < ordered.size() ? fits(last + 1) : !isFarBack) {
                place = last + 1;
            } else {
                while (place > 0 && !fits(place))
                    --place;
                if (place == 0)
                    place = size_t((isHeading ? text : itemOf(piece)) - ordered.begin());
            }
        }
        ordered.insert(ordered.begin() + std::ptrdiff_t(place), std::move(piece));
        if (ordered[place].kind == Kind::Text)
            last = place;
    }
    return ordered;
}

/// Whether two captions stand side by side, each below its figure.
bool areCaptions(const PageLetters& page, const PageLine& line, const PageLine& next)
{
    return beginsCaption(textOf(page, line)) && beginsCaption(textOf(page, next));
}

/// Whether a piece of a slide begins another column beside the last line of the one before, or stands beside
/// a sentence's last line. The rows of a table have several gaps, or some below each other.
bool beginsColumn(const std::vector<PageLine>& pieces, size_t index, const PageLetters& page,
                  const std::vector<double>& typewriterWidths)
{
    const auto isBeside = [&](size_t at) { return isInColumnBeside(pieces[at], pieces[at - 1]); };
    if (page.slideWidth == 0 || index == 0 || !isBeside(index) || !pieces[index].isPlain()
        || typewrittenShare(page, pieces[index], typewriterWidths) > 0.5)
        return false;
    const PageLine &piece = pieces[index], &previous = pieces[index - 1];
    const auto areAligned = [](const PageLine& one, const PageLine& other) {
        return std::abs(one.box.left() - other.box.left()) < 1;
    };
    for (size_t at = 1; at < pieces.size(); ++at) {
        if (at != index && isBeside(at) && areAligned(pieces[at], piece))
            return false;
    }
    const bool isAfterSentence = index > 1 && isRightBelow(previous, pieces[index - 2])
                                 && areAligned(previous, pieces[index - 2])
                                 && goesOnLower(textOf(page, previous).trimmed());
    const auto isInFormula = [&](size_t at) {
        return areLevel(pieces[at].box, piece.box)
               && pieces[at].box.left() - pieces[at - 1].box.right() < pieces[at].size;
    };
    size_t next = index + 1;
    while (next < pieces.size() && isInFormula(next))
        ++next;
    const bool goesOnBelow = next < pieces.size() && pieces[next].isPlain()
                             && pieces[next].box.left() > previous.box.right()
                             && pieces[next].box.top() > piece.box.center().y();
    return isAfterSentence || goesOnBelow || beginsWithBullet(textOf(page, piece).trimmed());
}

/// Whether `next` goes on in the line, also as a part of a formula, above or below what is before it.
bool continues(const PageLine& line, const PageLine& next)
{
    constexpr std::ptrdiff_t longestFormula = 50;
    // The "E" of "TeX" hangs so low that it reaches the next line.
    constexpr int fewestWords = 4;
    const bool isNextLine = next.wordCount >= fewestWords && next.foot - line.foot > 0.8 * next.size
                            && next.box.left() < line.box.center().x();
    const auto end = line.parts.end();
    return line.turns == next.turns && line.cell == next.cell && next.box.right() >= line.box.left()
           && !isNextLine
           && std::any_of(end - std::min(std::ssize(line.parts), longestFormula), end,
                          [&](const Part& each) { return areLevel(each.box, next.box); });
}

void append(PageLine& line, const PageLine& next)
{
    const double gap = next.box.left() - line.parts.back().box.right();
    const size_t index = line.parts.size();
    line.parts.insert(line.parts.end(), next.parts.begin(), next.parts.end());
    line.parts[index].isAfterBlank = std::abs(gap) >= leastBlank * std::max(line.size, next.size);
    line.box |= next.box;
    if (next.letterCount > line.letterCount) {
        line.size = next.size;
        line.foot = next.foot;
    }
    line.letterCount += next.letterCount;
    line.wordCount += next.wordCount;
}

/// Whether a part begins left of the end of the one that it follows.
bool isMixed(const PageLine& line)
{
    const auto isMoved = [](const Part& one, const Part& next) {
        return one.box.right() - next.box.left() > leastBlank * next.size;
    };
    return std::ranges::adjacent_find(line.parts, isMoved) != line.parts.end();
}

/// The line's letters from left to right; none if they overlap, run leftward, or are Chinese.
std::vector<ReadLetter> sortedLetters(const PageLine& line, const PageLetters& page,
                                      const std::vector<Letter>& upright)
{
    std::vector<ReadLetter> letters;
    for (const Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            if (runsLeftward(page.text[at]) || fillsSquare(page.text[at].unicode()))
                return {};
            if (!upright[at].box.isNull())
                letters.push_back({upright[at], at});
        }
    }
    return fromTheLeft(letters, page);
}

/// Some letters are drawn after the rest of their line, such as the lowered ones of "XETEX". Puts them where
/// they stand, unless letters stand above each other, as in a formula.
void sortMixedLines(std::vector<PageLine>& lines, const PageLetters& page)
{
    if (std::ranges::none_of(lines, isMixed))
        return;
    const std::vector<Letter> upright = uprighted(page);
    for (PageLine& line : lines) {
        if (!isMixed(line))
            continue;
        PageLine sorted;
        for (const PageLine& piece : PieceMaker(page).make(sortedLetters(line, page, upright))) {
            if (sorted.parts.empty())
                sorted = piece;
            else
                append(sorted, piece);
        }
        if (!sorted.parts.empty())
            line.parts = std::move(sorted.parts);
    }
}

} // namespace

std::vector<PageLine> piecesOf(const PageLetters& page, const PdfHabits& habits, const TextEdges& edges)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    const std::vector<ReadLetter> letters = inReadingOrder(page);
    std::vector<PageLine> pieces = PieceMaker(page, widths, edges).make(letters);
    if (const std::set<int> numbers = lineNumbersIn(page, pieces, widths); !numbers.empty())
        pieces = PieceMaker(page, widths, edges, numbers).make(letters);
    sortEntries(pieces, page);
    placeMarks(pieces, page);
    return pieces;
}

void joinAtWalls(std::vector<PageLine>& pieces, const PageLetters& page)
{
    std::vector<PageLine> others;
    for (PageLine& piece : pieces) {
        const auto isBeside = [&](const PageLine& last) {
            const double gap = piece.box.left() - last.box.right();
            return last.kind == piece.kind && !last.isInTable() && !piece.isInTable()
                   && areLevel(last.box, piece.box) && gap < widestBlank * std::max(last.size, piece.size)
                   && hasWallBetween(page, last.box, piece.box);
        };
        if (!others.empty() && isBeside(others.back()))
            append(others.back(), piece);
        else
            others.push_back(std::move(piece));
    }
    pieces = std::move(others);
}

std::vector<PageLine> joined(std::vector<PageLine> pieces, const PageLetters& page, const PdfHabits& habits)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    std::vector<PageLine> lines;
    pieces = inPlace(std::move(pieces));
    for (size_t index = 0; index < pieces.size(); ++index) {
        const PageLine& piece = pieces[index];
        // Notes may be drawn before the mark that ends a line and names them.
        const auto last = std::ranges::find(lines.rbegin(), lines.rend(), piece.kind, &PageLine::kind);
        if (last != lines.rend() && continues(*last, piece) && !areCaptions(page, *last, piece)
            && !beginsColumn(pieces, index, page, widths)
            && (last == lines.rbegin()
                || std::abs(piece.box.left() - last->parts.back().box.right()) < leastBlank * last->size))
            append(*last, piece);
        else
            lines.push_back(piece);
    }
    sortMixedLines(lines, page);
    return lines;
}

bool hasInitial(QStringView text, const PageLine& line)
{
    const Part& first = line.parts.front();
    return line.turns == 0 && line.parts.size() > 1 && first.size > leastInitial * line.size
           && !text[first.start].isLower() && text[first.end - 1].isLetterOrNumber();
}

bool hasIcon(QStringView text, const PageLine& line)
{
    const Part& first = line.parts.front();
    const QChar sign = text[first.start];
    return line.turns == 0 && line.parts.size() > 1 && first.size > leastInitial * line.size
           && (sign.category() == QChar::Symbol_Other || !isVisible(sign));
}

QStringView textOf(const PageLetters& page, const PageLine& line)
{
    // An initial may be drawn elsewhere, and a line that runs leftward may be stored from its end.
    const bool isApart = hasInitial(page.text, line) && std::abs(line.parts[1].start - line.parts[0].end) > 2;
    const auto [first, last] =
        std::ranges::minmax(line.parts[isApart ? 1 : 0], line.parts.back(), {}, &Part::start);
    return QStringView(page.text).sliced(first.start, last.end - first.start);
}

bool hasLetter(const PageLetters& page, const PageLine& line)
{
    return std::ranges::any_of(textOf(page, line), [](QChar each) { return each.isLetter(); });
}

double firstWordWidth(const PageLetters& page, const PageLine& line)
{
    const int start = line.parts.front().start;
    // Nobody breaks a line behind "Mrs." or "St." in a name.
    const auto isTied = [&](int blank) {
        const QStringView title = QStringView(page.text).sliced(start, std::max(blank - start, 0));
        return title.size() >= 3 && title.size() <= 5 && title.front().isUpper() && title.endsWith(u'.')
               && blank + 1 < page.text.size() && page.text[blank + 1].isUpper();
    };
    // Nor between those that a function takes.
    const auto isWithinBrackets = [&](int end) {
        const QStringView word = QStringView(page.text).sliced(start, std::max(end - start, 0)).trimmed();
        return word.endsWith(u',') && word.count(u'(') > word.count(u')');
    };
    double right = line.box.left();
    for (const Part& part : line.parts) {
        if (part.isAfterBlank && &part != &line.parts.front() && !isWithinBrackets(part.start))
            break;
        for (int at = part.start; at < part.end; ++at) {
            if (page.text[at].isSpace() && !isTied(at) && !isWithinBrackets(at))
                return right - line.box.left();
            if (const Letter& letter = page.letters[at]; !letter.box.isNull())
                right = std::max(right, turnedUpright(letter.box, line.turns).right());
            if (fillsSquare(page.text[at].unicode()))
                return right - line.box.left();
        }
    }
    return right - line.box.left();
}

std::vector<double> typewriterWidths(const PageLetters& page, const PdfHabits& habits)
{
    std::vector<double> widths;
    for (const QString& font : page.fonts)
        widths.push_back(font == steppedFont ? steppedWidth : habits.programFonts.value(font));
    return widths;
}

double typewrittenShare(const PageLetters& page, const PageLine& line, const std::vector<double>& widths)
{
    double count = 0, found = 0;
    for (const Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            const Letter& letter = page.letters[at];
            count += letter.box.isNull() ? 0 : 1;
            found += !letter.box.isNull() && letter.font >= 0 && widths[letter.font] > 0 ? 1 : 0;
        }
    }
    return found / std::max(count, 1.);
}

bool isSameSize(double one, double other, bool isScanned)
{
    return std::abs(one - other) < (isScanned ? 0.2 : 0.06) * std::max(one, other);
}

bool isLarger(double one, double other)
{
    return one > other && !isSameSize(one, other);
}

bool shareColumn(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.right(), other.right()) - std::max(one.left(), other.left());
    return shared > std::min(one.width(), other.width()) / 2;
}

bool hasWallBetween(const PageLetters& page, const QRectF& left, const QRectF& right)
{
    return std::ranges::any_of(page.walls, [&](const QRectF& wall) {
        const double x = wall.center().x(), y = right.center().y();
        return x > left.right() && x < right.left() && wall.top() < y && wall.bottom() > y;
    });
}

bool isBelow(const PageLine& line, const PageLine& other)
{
    const double shared =
        std::min(line.box.right(), other.box.right()) - std::max(line.box.left(), other.box.left());
    return line.turns == other.turns && shared > 0 && line.box.center().y() > other.box.center().y();
}

bool beginTogether(const PageLine& line, const PageLine& other)
{
    return std::abs(line.box.left() - other.box.left()) < line.size / 3;
}

bool isRightBelow(const PageLine& line, const PageLine& previous, bool isScanned)
{
    constexpr double widestPitch = 1.7;
    const double pitch = line.foot - previous.foot;
    return pitch > 0 && pitch < widestPitch * std::max(line.size, previous.size)
           && isSameSize(line.size, previous.size, isScanned);
}

bool goesOnBelow(const PageLine& line, const PageLine& previous)
{
    return line.turns == previous.turns && isRightBelow(line, previous) && beginTogether(line, previous);
}

bool fillsNarrowText(std::span<const PageLine> lines, const QRectF& box)
{
    constexpr double slack = 1, widest = 20; // in points, and in sizes of the type
    constexpr int fewest = 3;
    const auto isGap = [](const Part& part, const Part& next) {
        return next.box.left() - part.box.right() > widestBlank * next.size;
    };
    const auto fillsIt = [&](const PageLine& line) {
        return std::abs(line.box.left() - box.left()) < slack
               && std::abs(line.box.right() - box.right()) < slack && box.width() < widest * line.size
               && std::ranges::adjacent_find(line.parts, isGap) == line.parts.end();
    };
    return std::ranges::count_if(lines, fillsIt) >= fewest;
}

bool isInNextColumn(const PageLine& line, const PageLine& previous)
{
    const double gap =
        std::max(line.box.left() - previous.box.right(), previous.box.left() - line.box.right());
    return line.box.bottom() < previous.box.top() && gap > line.size;
}

bool isInColumnBeside(const PageLine& line, const PageLine& other)
{
    constexpr double leastGap = 3;
    return areLevel(line.box, other.box) && line.box.left() - other.box.right() > leastGap * line.size;
}

double edgeOf(std::span<const PageLine> lines)
{
    constexpr size_t several = 3;
    std::vector<double> ends;
    for (const PageLine& line : lines)
        ends.push_back(line.box.right());
    std::ranges::sort(ends, std::greater());
    for (size_t first = 0; first + several <= ends.size(); ++first) {
        if (ends[first] - ends[first + several - 1] < 0.1)
            return ends[first];
    }
    return ends.front();
}

bool hasRoomForNext(const PageLetters& page, const std::vector<PageLine>& lines, size_t line, double right)
{
    const PageLine& own = lines[line];
    return own.box.right() + firstWordWidth(page, lines[line + 1]) + 0.6 * own.size < right
           && std::ranges::none_of(lines, [&](const PageLine& other) {
                  return other.box.left() > own.box.right() && other.box.left() < right
                         && areLevel(other.box, own.box);
              });
}

void markEmptyLines(std::span<PageLine> block, double leastStep)
{
    const auto stepTo = [&](size_t line) { return block[line].box.bottom() - block[line - 1].box.bottom(); };
    double pitch = std::numeric_limits<double>::infinity();
    for (size_t line = 1; line < block.size(); ++line) {
        if (stepTo(line) > block[line].size / 2)
            pitch = std::min(pitch, stepTo(line));
    }
    for (size_t line = 1; line < block.size(); ++line)
        block[line].isAfterEmptyLine = stepTo(line) > leastStep * pitch;
}

bool hangsBefore(const PageLine& mark, const PageLine& line, double widestGap)
{
    const double gap = line.box.left() - mark.box.right();
    return mark.turns == line.turns && gap > 0 && gap < widestGap * line.size && areLevel(mark.box, line.box);
}

} // namespace formats
