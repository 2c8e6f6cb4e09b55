#include "formats/pdf/letters/UprightLetters.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/formulas/FlatFormulas.h"
#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/text/VisibleRuns.h"

#include <algorithm>
#include <limits>

namespace formats {
namespace {

QRectF inMirror(const QRectF& box)
{
    return {-box.right(), box.y(), box.width(), box.height()};
}

/// Counterclockwise, by quarters.
QRectF turned(const QRectF& box, int turns)
{
    switch (turns & 3) {
    case 1:
        return {box.top(), -box.right(), box.height(), box.width()};
    case 2:
        return {-box.right(), -box.bottom(), box.width(), box.height()};
    case 3:
        return {-box.bottom(), box.left(), box.height(), box.width()};
    default:
        return box;
    }
}

constexpr double usualHeight = 1.2; // in sizes of the type

/// A letter without a place is taken to follow the one before it.
std::vector<Letter> placedLetters(const PageLetters& page)
{
    std::vector<Letter> letters = page.letters;
    const Letter* last = nullptr;
    for (int at = 0; at < int(letters.size()); ++at) {
        Letter& letter = letters[at];
        if (!letter.box.isNull()) {
            letter.box = turnedUpright(letter.box, letter.turns);
            letter.size = std::max(letter.size, 1.);
        } else if (last && isVisible(page.text[at])) {
            letter = *last;
            const double blank = page.text[at - 1].isSpace() ? last->size / 3 : 0;
            letter.box.translate(last->box.width() + blank, 0);
        }
        if (!letter.box.isNull())
            last = &letter;
    }
    return letters;
}

/// How far the lines of a page's fonts stand below each other, by the size of their type. The rows of
/// formulas are no lines.
class LinePitches
{
public:
    LinePitches(const std::vector<Letter>& letters, const PageLetters& page)
    {
        constexpr size_t leastLines = 2;
        std::map<Type, std::vector<double>> steps; // down from a line to the next
        std::map<int, std::map<int, int>> counts;  // of each font's letters, by their size
        const Letter* last = nullptr;
        for (int at = 0; at < int(letters.size()); ++at) {
            const Letter& letter = letters[at];
            if (letter.box.isNull() || (letter.font >= 0 && isForFormulas(page.fonts[letter.font])))
                continue;
            ++counts[letter.font][qRound(letter.size)];
            const double step = last ? letter.box.bottom() - last->box.bottom() : 0;
            const double back = last ? last->box.left() - letter.box.left() : 0;
            const bool isInitial = last && letter.size > leastInitial * last->size;
            // An index may come after the power above it.
            if (step > letter.size / 2 && letter.font == last->font && !isInitial
                && (runsLeftward(page.text[at]) ? -back : back) > letter.size / 4) {
                for (const int size : {qRound(letter.size), anySize})
                    steps[{letter.font, size}].push_back(step);
            }
            last = &letter;
        }
        for (const auto& [type, all] : steps) {
            if (all.size() >= leastLines)
                m_pitches[type] = quantile(all);
        }
        for (const auto& [font, sizes] : counts)
            m_usual[font] = std::ranges::max_element(sizes, {}, &std::pair<const int, int>::second)->first;
    }

    /// Infinite if there are too few lines to tell.
    double of(const Letter& letter) const
    {
        auto pitch = m_pitches.find({letter.font, qRound(letter.size)});
        if (pitch == m_pitches.end() && !isHeading(letter))
            pitch = m_pitches.find({letter.font, anySize});
        return pitch == m_pitches.end() ? std::numeric_limits<double>::infinity() : pitch->second;
    }

    /// Whether a letter is as large as most of its font.
    bool isUsual(const Letter& letter) const { return qRound(letter.size) == usualSize(letter); }

    /// Whether it is smaller, and no line has that size, as an index or a power.
    bool isScript(const Letter& letter) const
    {
        return qRound(letter.size) < usualSize(letter)
               && !m_pitches.contains({letter.font, qRound(letter.size)});
    }

private:
    using Type = std::pair<int, int>; ///< a font and a size
    static constexpr int anySize = 0;

    /// 0 if the font is one for formulas.
    int usualSize(const Letter& letter) const
    {
        const auto found = m_usual.find(letter.font);
        return found == m_usual.end() ? 0 : found->second;
    }

    /// Or an initial.
    bool isHeading(const Letter& letter) const
    {
        constexpr double largest = 1.3;
        return usualSize(letter) > 0 && letter.size > largest * usualSize(letter);
    }

    std::map<Type, double> m_pitches;
    std::map<int, int> m_usual; ///< the size of most letters of each font
};

/// Some fonts, of pictures above all, say that their letters are larger than the way from line to line.
void fitIntoLines(std::vector<Letter>& letters, const PageLetters& page)
{
    const LinePitches pitches(letters, page);
    std::map<int, double> shares; // of its size that the usual type of each font keeps
    for (const Letter& letter : letters) {
        if (pitches.isUsual(letter) && letter.box.height() >= pitches.of(letter))
            shares[letter.font] = std::min(1., pitches.of(letter) / usualHeight / letter.size);
    }
    for (Letter& letter : letters) {
        const double pitch = pitches.of(letter), excess = letter.box.height() - pitch;
        if (pitches.isScript(letter) && shares.contains(letter.font))
            letter.size *= shares[letter.font]; // so it stays smaller than its word
        if (excess >= 0) {
            letter.box.adjust(0, excess / 2, 0, -excess / 2);
            letter.size = std::min(letter.size, pitch / usualHeight);
        }
    }
}

/// How large recognised lines are was only estimated. One that begins where the line above does stands below
/// that, though it may seem to reach into it.
void keepBelowLineAbove(std::vector<Letter>& letters)
{
    const Letter *last = nullptr, *start = nullptr; // of the line
    double above = 0;                               // the foot of the other one
    for (Letter& letter : letters) {
        if (letter.box.isNull() || !letter.isRecognised())
            continue;
        if (!last || letter.box.left() < last->box.left()) {
            const bool isNext = last && std::abs(letter.box.left() - start->box.left()) < letter.size / 2;
            above = isNext ? last->foot : 0;
            start = &letter;
        }
        last = &letter;
        const double way = letter.foot - above, share = way / letter.size;
        if (share > 0.5 && share < 1) {
            letter.size = way;
            letter.box.setTop(letter.foot - share * (letter.foot - letter.box.top()));
            letter.box.setBottom(letter.foot + share * (letter.box.bottom() - letter.foot));
        }
    }
}

bool areBeside(const QRectF& left, const QRectF& right)
{
    const double reach = std::max(left.height(), right.height()) / 3;
    return left.top() < right.bottom() && right.top() < left.bottom()
           && std::abs(right.left() - left.right()) < reach;
}

/// An initial stands in its first line, and so does a sign that is said to be taller than that.
void levelWithNeighbours(std::vector<Letter>& letters)
{
    constexpr double tallest = 1.45, tallestBeside = 1.9, leastExcess = 0.12; // TeX's letters have less
    const Letter* previous = nullptr;
    double lineSize = 0; // of the largest letter before it in its line, which may end with a power
    for (auto letter = letters.begin(); letter != letters.end(); ++letter) {
        QRectF& box = letter->box;
        if (box.isNull())
            continue;
        lineSize = previous && areBeside(previous->box, box) ? lineSize : 0;
        const double excess = box.height() - usualHeight * letter->size;
        if (box.height() > tallest * letter->size)
            box.adjust(0, excess / 2, 0, -excess / 2);

        const auto next = std::find_if(std::next(letter), letters.end(),
                                       [](const Letter& each) { return !each.box.isNull(); });
        const Letter* neighbour = previous && areBeside(previous->box, box)            ? previous
                                  : next != letters.end() && areBeside(box, next->box) ? &*next
                                                                                       : nullptr;
        // A power is lower than its line, which stays where it is.
        const bool isLarger = neighbour && letter->size > tallest * std::max(neighbour->size, lineSize);
        if (neighbour && box.height() > tallestBeside * neighbour->box.height()
            && (excess > leastExcess * letter->size || isLarger)) {
            box.setTop(neighbour->box.top());
            box.setBottom(neighbour->box.bottom());
            if (letter->foot > neighbour->foot + neighbour->size)
                letter->foot = neighbour->foot;
        } else {
            lineSize = std::max(lineSize, letter->size);
        }
        previous = &*letter;
    }
}

bool isMostlyRecognised(const PageLetters& page)
{
    const auto isSeen = [](const Letter& letter) { return !letter.box.isNull(); };
    return std::ranges::count_if(page.letters, &Letter::isRecognised)
           > std::ranges::count_if(page.letters, isSeen) / 2;
}

} // namespace

double quantile(std::vector<double> numbers, double share)
{
    const auto at = numbers.begin() + std::ptrdiff_t(share * double(numbers.size()));
    std::ranges::nth_element(numbers, at);
    return *at;
}

bool runsLeftward(QChar character)
{
    return isLeftward(character.unicode());
}

double slantOf(const PageLetters& page)
{
    const std::vector<Letter> letters = placedLetters(page);
    constexpr size_t reach = 20; // letters: far enough to tell, and mostly in one line
    constexpr double steepest = 0.06, least = 0.002;
    std::vector<double> rightward, leftward; // one of them goes along the lines, and the other one across
    for (size_t at = reach; at < letters.size(); ++at) {
        const QRectF &first = letters[at - reach].box, &last = letters[at].box;
        const double way = last.center().x() - first.center().x();
        const double slant = (last.bottom() - first.bottom()) / way;
        if (!first.isNull() && !last.isNull() && letters[at].turns == letters[at - reach].turns
            && std::abs(way) > 5 * letters[at].size && std::abs(slant) < steepest)
            (way > 0 ? rightward : leftward).push_back(slant);
    }
    const std::vector<double>& slants = rightward.size() < leftward.size() ? leftward : rightward;
    if (slants.size() < reach)
        return 0;
    const double slant = quantile(slants);
    const bool isEven = quantile(slants, 0.3) * quantile(slants, 0.7) > 0; // unlike in an index
    return isEven && std::abs(slant) >= least ? slant : 0;
}

bool wasScanned(const PageLetters& page)
{
    return page.slant != 0 || isMostlyRecognised(page);
}

std::vector<Letter> uprighted(const PageLetters& page)
{
    std::vector<Letter> letters = placedLetters(page);
    layFlat(letters, page);
    for (Letter& letter : letters) {
        const double fall = page.slant * letter.box.center().x();
        letter.box.translate(0, -fall);
        letter.foot -= fall;
    }
    keepBelowLineAbove(letters);
    fitIntoLines(letters, page);
    levelWithNeighbours(letters);
    return letters;
}

QRectF turnedUpright(const QRectF& box, int turns)
{
    const QRectF upright = turned(box, turns);
    return turns & mirrored ? inMirror(upright) : upright;
}

QRectF turnedBack(const QRectF& box, int turns)
{
    return turned(turns & mirrored ? inMirror(box) : box, 4 - (turns & 3));
}

bool areLevel(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.bottom(), other.bottom()) - std::max(one.top(), other.top());
    return shared > 0.25 * std::min(one.height(), other.height());
}

bool isUprightLine(const QRectF& box)
{
    return box.height() > std::max(3 * box.width(), 15.0);
}

} // namespace formats
