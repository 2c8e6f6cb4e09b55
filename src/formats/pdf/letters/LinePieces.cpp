#include "formats/pdf/letters/LinePieces.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;
using Part = PageLine::Part;

class PieceMaker
{
public:
    PieceMaker(const PageLetters& page, std::vector<double> typewriterWidths, const TextEdges& edges,
               std::set<int> lineNumbers)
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

} // namespace

std::vector<PageLine> piecesFrom(const std::vector<ReadLetter>& letters, const PageLetters& page,
                                 std::vector<double> typewriterWidths, const TextEdges& edges,
                                 std::set<int> lineNumbers)
{
    return PieceMaker(page, std::move(typewriterWidths), edges, std::move(lineNumbers)).make(letters);
}

} // namespace formats
