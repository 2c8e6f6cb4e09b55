#include "formats/pdf/PrintedLines.h"

#include "formats/pdf/ReadingOrder.h"
#include "formats/pdf/SquareLetters.h"
#include "formats/pdf/UprightLetters.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace formats {
namespace {

constexpr double thinnestBlank = 0.04; ///< that the page's text may have, in units of the type's size

/// Two letters that follow each other on the page.
struct Step
{
    double gap;  ///< between them
    double size; ///< of the larger one's type
    bool isLevel;
    bool isLoose; ///< as in Chinese
    bool isTight; ///< as between small letters of one font that touch each other otherwise

    bool isSideBySide() const { return isLevel && gap > -size && gap < widestBlank * size; }
    bool showsBlank() const { return gap >= (isLoose ? 4 : isTight ? 0.7 : 1) * leastBlank * size; }
};

/// Whether letters that follow each other are too near for a blank, though the text may have one: a full stop
/// and a note's mark stand close to their word.
bool showsNoBlank(const ReadLetter& last, const ReadLetter& letter, const QString& text)
{
    const bool isClosing = QStringView(u".,;:!?)]").contains(text[letter.place]);
    const bool isNotesMark = !text[letter.place].isLetter() && isRaisedBeside(letter, last);
    return letter.box.left() - last.box.right()
           < (isClosing || isNotesMark ? leastBlank : thinnestBlank) * std::max(letter.size, last.size);
}

/// Gathers letters, and the characters between them that have no place of their own.
class PieceMaker
{
public:
    explicit PieceMaker(const PageLetters& page) : m_page(page) {}

    std::vector<PrintedLine> make()
    {
        for (const ReadLetter& letter : inReadingOrder(m_page)) {
            // A character may stand for the letter after it, too, whose own shows nothing.
            if (!isInvisible(m_page.text[letter.place].unicode()) || letter.box != m_last.box)
                add(letter);
        }
        if (!m_pieces.empty())
            finishPiece();
        return std::move(m_pieces);
    }

private:
    void add(const ReadLetter& letter)
    {
        const int at = letter.place;
        if (m_pieces.empty()) {
            startPiece(letter);
        } else if (m_page.text[at].isLowSurrogate() && at == m_pieces.back().stretches.back().end) {
            ++m_pieces.back().stretches.back().end; // the character's second half, which has the same place
        } else {
            Stretch& stretch = m_pieces.back().stretches.back();
            const QStringView between =
                QStringView(m_page.text).sliced(stretch.end, std::max(at - stretch.end, 0));
            // Between letters that were moved, only their places tell of blanks.
            const bool isNext = at >= stretch.end && std::ranges::none_of(between, isVisible)
                                && (between.isEmpty() || !letter.isMoved);
            const QChar last = m_page.text[stretch.end - 1];
            const bool isChinese = fillsSquare(last.unicode()) && fillsSquare(m_page.text[at].unicode());
            // In "a word", no two letters touch each other yet.
            const bool isArticle =
                last == u'a'
                && (stretch.length() == 1 ? stretch.isAfterBlank : m_page.text[stretch.end - 2].isSpace());
            const bool isInTouch = m_isTouching ? stretch.length() > 1 : m_wasTouching && isArticle;
            const Step step{.gap = letter.box.left() - m_last.box.right(),
                            .size = std::max(letter.size, stretch.size),
                            .isLevel = areLevel(m_last.box, letter.box),
                            .isLoose = isChinese,
                            .isTight = isInTouch && last.isLower() && m_page.text[at].isLower()
                                       && m_page.letters[stretch.end - 1].font == letter.font};
            m_wasTouching = std::exchange(m_isTouching, std::abs(step.gap) < 0.02 * step.size);
            if (m_pieces.back().turns != letter.turns || !step.isSideBySide()) {
                finishPiece();
                startPiece(letter);
            } else if (!isNext || between.contains(u'\n') || step.showsBlank() != !between.isEmpty()
                       || !isSameSize(letter.size, stretch.size) || letter.box.left() < m_last.box.left()) {
                const bool isThin = showsNoBlank(m_last, letter, m_page.text) && !isPrintedOver(letter, step)
                                    && !isRecognised(letter);
                const bool isBlank = step.showsBlank() || (isNext && between.contains(u' ') && !isThin)
                                     || isMarkBefore(letter);
                m_pieces.back().stretches.push_back({{at, at + 1}, letter.box, letter.size, isBlank});
            } else {
                stretch.end = at + 1;
                stretch.box |= letter.box;
            }
        }
        m_last = letter;
        m_feet.push_back(letter.box.bottom());
    }

    /// Of words that were recognised in a picture, the text knows better than their places where they end.
    bool isRecognised(const ReadLetter& letter) const
    {
        return letter.font >= 0 && m_page.fonts[letter.font] == recognisedFont;
    }

    /// A table's word may be too long for its cell, and end below the next one.
    bool isPrintedOver(const ReadLetter& letter, const Step& step) const
    {
        constexpr double leastOverlap = 0.3;
        const Stretch& before = m_pieces.back().stretches.back();
        return step.gap < -leastOverlap * step.size && isSameSize(letter.size, before.size)
               && m_page.text[before.end - 1].isLower() && m_page.text[letter.place].isLetter()
               && m_page.letters[before.end - 1].font == letter.font;
    }

    /// Whether the stretch before `letter` is a note's raised letter or number, and no power, as in
    /// "ᵃUniversity".
    bool isMarkBefore(const ReadLetter& letter) const
    {
        const std::vector<Stretch>& stretches = m_pieces.back().stretches;
        const Stretch& mark = stretches.back();
        const QStringView sign = QStringView(m_page.text).sliced(mark.start, mark.length());
        const QStringView word = QStringView(m_page.text).mid(letter.place, 3);
        const auto isDigit = [](QChar each) { return each.isDigit(); };
        return (stretches.size() == 1 || mark.isAfterBlank)
               && ((sign.size() == 1 && sign.front().isLower()) || std::ranges::all_of(sign, isDigit))
               && word.size() == 3 && word[0].isLetter() && word[1].isLower() && word[2].isLower()
               && isRaisedBeside(mark, letter);
    }

    void startPiece(const ReadLetter& letter)
    {
        m_pieces.push_back({.stretches = {{{letter.place, letter.place + 1}, letter.box, letter.size}},
                            .box = letter.box,
                            .turns = letter.turns});
    }

    void finishPiece()
    {
        PrintedLine& piece = m_pieces.back();
        closeUp(piece);
        // Latin letters among Chinese or Japanese ones are often set larger.
        constexpr int chineseWeight = 3;
        std::map<long, int> sizes; // how many letters have each, by tenths of a point
        int most = 0;
        bool isInWord = false;
        for (const Stretch& each : piece.stretches) {
            piece.box |= each.box;
            int letters = 0, weight = 0;
            isInWord &= !each.isAfterBlank;
            for (int at = each.start; at < each.end; ++at) {
                const bool isSeen = isVisible(m_page.text[at]),
                           isWord = fillsSquare(m_page.text[at].unicode());
                letters += isSeen ? 1 : 0;
                weight += isWord ? chineseWeight : isSeen ? 1 : 0;
                piece.wordCount += isSeen && (isWord || !isInWord) ? 1 : 0;
                isInWord = isSeen;
            }
            piece.letterCount += letters;
            if (int& count = sizes[std::lround(10 * each.size)] += weight; count > most) {
                most = count;
                piece.size = each.size;
            }
        }
        const auto middle = m_feet.begin() + std::ssize(m_feet) / 2;
        std::ranges::nth_element(m_feet, middle);
        piece.foot = *middle;
        m_feet.clear();
    }

    /// A line of Chinese or Japanese may be set with all its letters apart, to fill it.
    void closeUp(PrintedLine& piece) const
    {
        constexpr int fewest = 5;
        const auto isChinese = [this](int at) { return fillsSquare(m_page.text[at].unicode()); };
        std::vector<Stretch*> apart;
        int together = 0;
        for (size_t index = 0; index < piece.stretches.size(); ++index) {
            Stretch& stretch = piece.stretches[index];
            if (stretch.isAfterBlank && isChinese(stretch.start)
                && isChinese(piece.stretches[index - 1].end - 1))
                apart.push_back(&stretch);
            for (int at = stretch.start + 1; at < stretch.end; ++at)
                together += isChinese(at - 1) && isChinese(at) ? 1 : 0;
        }
        if (std::ssize(apart) >= fewest && std::ssize(apart) > 3 * together)
            std::ranges::for_each(apart, [](Stretch* stretch) { stretch->isAfterBlank = false; });
    }

    const PageLetters& m_page;
    std::vector<PrintedLine> m_pieces;
    ReadLetter m_last;
    bool m_isTouching = false;  ///< as the last letter does the one before it
    bool m_wasTouching = false; ///< as those two did before
    std::vector<double> m_feet; ///< of the piece's letters
};

/// Whether a stretch stands left of the one that it follows, or amid that.
bool isMixed(const PrintedLine& line)
{
    const auto isMoved = [](const Stretch& one, const Stretch& next) {
        return next.box.left() < one.box.left()
               || (one.box.right() - next.box.right() > -leastBlank * next.size
                   && one.box.right() - next.box.left() > leastBlank * next.size);
    };
    return std::ranges::adjacent_find(line.stretches, isMoved) != line.stretches.end();
}

/// The line's letters from left to right; none if they overlap, run leftward, or are Chinese.
std::vector<ReadLetter> sortedLetters(const PrintedLine& line, const PageLetters& page,
                                      const std::vector<Letter>& upright)
{
    constexpr double mostOverlap = 0.3; // of the narrower letter
    std::vector<ReadLetter> letters;
    for (const Stretch& stretch : line.stretches) {
        for (int at = stretch.start; at < stretch.end; ++at) {
            if (runsLeftward(page.text[at]) || fillsSquare(page.text[at].unicode()))
                return {};
            if (!upright[at].box.isNull())
                letters.push_back({upright[at], at});
        }
    }
    stableSort(letters, {}, [](const ReadLetter& each) { return each.box.left(); });
    const auto overlap = [&](const ReadLetter& letter, const ReadLetter& next) {
        const bool isHalf = page.text[next.place].isLowSurrogate() && next.place == letter.place + 1;
        const double narrower = std::min(letter.box.width(), next.box.width());
        return !isHalf && letter.box.right() - next.box.left() > mostOverlap * narrower;
    };
    return std::ranges::adjacent_find(letters, overlap) == letters.end() ? letters
                                                                         : std::vector<ReadLetter>();
}

} // namespace

void sortMixedLines(std::vector<PrintedLine>& lines, const PageLetters& page)
{
    if (std::ranges::none_of(lines, isMixed))
        return;
    const UprightPage upright = uprighted(page);
    for (PrintedLine& line : lines) {
        const std::vector<ReadLetter> letters = !isMixed(line) || upright.slant != 0
                                                    ? std::vector<ReadLetter>()
                                                    : sortedLetters(line, page, upright.letters);
        if (letters.empty())
            continue;
        line.stretches.clear();
        const ReadLetter* last = nullptr;
        for (const ReadLetter& letter : letters) {
            const int at = letter.place;
            const bool isNext =
                last && at > last->place
                && std::ranges::none_of(QStringView(page.text).sliced(last->place + 1, at - last->place - 1),
                                        isVisible);
            const bool hasBlank = isNext && at > last->place + 1 && !showsNoBlank(*last, letter, page.text);
            const bool showsBlank = last && letter.box.left() - last->box.right() >= leastBlank * letter.size;
            if (isNext && hasBlank == showsBlank && isSameSize(letter.size, last->size)) {
                line.stretches.back().end = at + 1;
                line.stretches.back().box |= letter.box;
            } else {
                line.stretches.push_back({{at, at + 1}, letter.box, letter.size, hasBlank || showsBlank});
            }
            last = &letter;
        }
    }
}

QStringView textOf(const PageLetters& page, const PrintedLine& line)
{
    // A line that runs leftward may be stored from its end.
    const auto [first, last] =
        std::ranges::minmax(line.stretches.front(), line.stretches.back(), {}, &Stretch::start);
    return QStringView(page.text).sliced(first.start, last.end - first.start);
}

double firstWordWidth(const PageLetters& page, const PrintedLine& line)
{
    double right = line.box.left();
    for (const Stretch& stretch : line.stretches) {
        if (stretch.isAfterBlank && &stretch != &line.stretches.front())
            return right - line.box.left();
        for (int at = stretch.start; at < stretch.end; ++at) {
            if (page.text[at].isSpace())
                return right - line.box.left();
            if (const Letter& letter = page.letters[at]; !letter.box.isNull())
                right = std::max(right, turnedUpright(letter.box, line.turns).right());
            if (fillsSquare(page.text[at].unicode()))
                return right - line.box.left();
        }
    }
    return right - line.box.left();
}

bool isSameSize(double one, double other, bool isScanned)
{
    return std::abs(one - other) < (isScanned ? 0.2 : 0.06) * std::max(one, other);
}

bool shareColumn(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.right(), other.right()) - std::max(one.left(), other.left());
    return shared > std::min(one.width(), other.width()) / 2;
}

bool hangsBefore(const PrintedLine& mark, const PrintedLine& line, double widestGap)
{
    const double gap = line.box.left() - mark.box.right();
    return mark.turns == line.turns && gap > 0 && gap < widestGap * line.size && areLevel(mark.box, line.box);
}

void PrintedLine::append(const PrintedLine& other)
{
    const double gap = other.box.left() - stretches.back().box.right();
    const double unit = std::max(size, other.size);
    const size_t index = stretches.size();
    stretches.insert(stretches.end(), other.stretches.begin(), other.stretches.end());
    stretches[index].isAfterBlank = gap >= leastBlank * unit || gap < -leastBlank * unit;
    box |= other.box;
    if (other.letterCount > letterCount) {
        size = other.size;
        foot = other.foot;
    }
    letterCount += other.letterCount;
    wordCount += other.wordCount;
}

std::vector<PrintedLine> piecesOf(const PageLetters& page)
{
    return PieceMaker(page).make();
}

} // namespace formats
