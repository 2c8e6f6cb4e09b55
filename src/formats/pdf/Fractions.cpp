/*
 * Tells which bars on a page are fraction bars by the letters right above and below them, and
 * moves the parts of such fractions into the line. `find` tries each bar with `addFraction`, which
 * gets the two sides from `sideOf` and compares them with the line around. Fractions already found
 * feed back into `sideOf`, since a wider one may contain them. `layFlat` needs letters indexed as
 * on the page that was searched, and the fractions in the order that `find` gives them. Vertical
 * positions grow downward.
 */
#include "formats/pdf/Fractions.h"

#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <span>

namespace formats {
namespace {

using Side = Fraction::Side;

constexpr double barHeight = 0.25; ///< above the foot of its line, in sizes of the type

class FractionFinder
{
public:
    explicit FractionFinder(const PageLetters& page) : m_page(page)
    {
        for (int at = 0; at < int(page.letters.size()); ++at) {
            if (isSeen(at))
                m_letters.push_back(at);
        }
        // `sideOf` does binary searches in this list, which needs it ordered by the same `foot`.
        std::ranges::sort(m_letters, {}, [&](int at) { return foot(at); });
    }

    std::vector<Fraction> find(std::vector<QRectF> bars)
    {
        // A bar within a side of another is narrower, so it is tried first, and `sideOf` can then
        // take in its whole fraction. Refused bars are tried again until a round finds nothing
        // more.
        std::ranges::sort(bars, {}, &QRectF::width);
        // One may be told by that which stands beside it.
        while (std::erase_if(bars, [this](const QRectF& bar) { return addFraction(bar); }) > 0)
            continue;
        // A later round may have added a narrow bar after a wider one, but `layFlat` has to move
        // inner fractions before those that contain them.
        stableSort(m_fractions, {}, [](const Fraction& each) { return each.bar.width(); });
        return std::move(m_fractions);
    }

private:
    double foot(int at) const { return m_page.letters[at].foot; }

    /// The second half of a character has no place of its own.
    bool isSeen(int at) const
    {
        const Letter& letter = m_page.letters[at];
        return !letter.box.isNull() && letter.turns == 0 && isVisible(m_page.text[at])
               && !m_page.text[at].isLowSurrogate();
    }

    /// The letter seen next before `at`, or after it; -1 if there is none.
    int nextSeen(int at, int step) const
    {
        do
            at += step;
        while (at >= 0 && at < int(m_page.letters.size()) && !isSeen(at));
        return at < int(m_page.letters.size()) ? at : -1;
    }

    bool isWithin(const QRectF& bar, int at) const
    {
        const Letter& letter = m_page.letters[at];
        const double slack = letter.size / 4;
        return letter.box.left() > bar.left() - slack && letter.box.right() < bar.right() + slack;
    }

    /// Whether it stands right above the bar, or right below.
    bool isBeside(const QRectF& bar, int at, bool isAbove) const
    {
        // Positive if the foot is above the bar. With type of size 10 and a bar at 100, a foot
        // between 91 and 99.5 is above, and one between 106.5 and 115 is below, where the letter's
        // own height lies between the bar and its foot.
        const double way = (bar.center().y() - foot(at)) / m_page.letters[at].size;
        return isWithin(bar, at) && (isAbove ? way > 0.05 && way < 0.9 : way < -0.65 && way > -1.5);
    }

    /// The row next to the bar, with its powers and the fractions within it.
    std::optional<Side> sideOf(const QRectF& bar, bool isAbove) const
    {
        constexpr double reach = 30;
        const auto footOf = std::bind_front(&FractionFinder::foot, this);
        const auto first = std::ranges::lower_bound(m_letters, bar.top() - reach, {}, footOf);
        const auto last = std::ranges::upper_bound(m_letters, bar.bottom() + reach, {}, footOf);
        const auto wayTo = [&](int at) { return std::abs(foot(at) - bar.center().y()); };
        std::vector<int> beside;
        std::copy_if(first, last, std::back_inserter(beside),
                     [&](int at) { return isBeside(bar, at, isAbove); });
        if (beside.empty())
            return std::nullopt;
        const int nearest = *std::ranges::min_element(beside, {}, wayTo);
        Side side{{nearest, nearest + 1}, m_page.letters[nearest].size, foot(nearest)};
        for (const int at : beside) {
            const double size = m_page.letters[at].size;
            if (wayTo(at) > wayTo(nearest) + 0.6 * size) // which is the next line, and the nearest no power
                continue;
            extend(side, {at, at + 1});
            // The largest letter gives the row its size and foot. Below a bar, a power of size 7
            // may be nearest, with its foot 8 away; its letter of size 10, with a foot 12 away, is
            // still within 8 + 6 and takes over.
            if (size > side.size) {
                side.size = size;
                side.foot = foot(at);
            }
        }

        const auto belongs = [&](int at) {
            const double size = m_page.letters[at].size;
            // In a row of size 10, the foot of a letter of size 7 may be almost 7 away, that of a
            // letter of size 10 less than 1.
            const double most = (size < 0.9 * side.size ? 0.7 : 0.1) * side.size; // as a power is
            return isWithin(bar, at) && std::abs(foot(at) - side.foot) < most;
        };
        // New letters may reach a fraction found before, and that may reach more letters, so this
        // repeats until a round changes nothing.
        for (TextExtent before; before != side;) {
            before = side;
            for (const Fraction& inner : m_fractions) {
                if (inner.above.start < side.end && inner.below.end > side.start) {
                    extend(side, {inner.above.start, inner.below.end});
                    side.size = std::max(side.size, inner.size);
                    // `layInLine` will put the inner fraction on this same foot, so the letters
                    // beside it are compared with that and not with its raised or lowered parts.
                    side.foot = inner.bar.center().y() + barHeight * inner.size;
                }
            }
            for (int at; (at = nextSeen(side.start, -1)) >= 0 && belongs(at);)
                side.start = at;
            for (int at; (at = nextSeen(side.end - 1, 1)) >= 0 && belongs(at);)
                side.end = at + 1;
        }
        // `isSeen` passes over the second half of a character, and without this the side would end
        // between the two halves.
        if (side.end < m_page.text.size() && m_page.text[side.end].isLowSurrogate())
            ++side.end;
        return side;
    }

    static void extend(Side& side, TextExtent by)
    {
        side.start = std::min(side.start, by.start);
        side.end = std::max(side.end, by.end);
    }

    /// The size of the type in the line that a bar stands in; 0 if nothing stands there besides.
    double sizeBeside(const QRectF& bar, const Side& above, const Side& below) const
    {
        constexpr double widestGap = 2, farthest = 1.2;
        double size = 0;
        // The text has the upper side first, so the line around is looked for before that side and
        // after the lower one.
        const std::pair<int, const Side&> neighbours[] = {{nextSeen(above.start, -1), above},
                                                          {nextSeen(below.end - 1, 1), below}};
        for (const auto& [at, side] : neighbours) {
            if (at < 0)
                continue;
            const Letter& letter = m_page.letters[at];
            const double largest = std::max(letter.size, side.size);
            const double apart = std::max(bar.left() - letter.box.right(), letter.box.left() - bar.right());
            const double height = foot(at) - bar.center().y();
            const bool isSameRow = std::abs(foot(at) - side.foot) < largest / 5;
            if (apart < -largest / 4 || apart > widestGap * largest || std::abs(height) > farthest * largest
                || isSameRow)
                continue;
            // What is next may stand below "lim", or be a large bracket, which hangs from above.
            const bool isInLine = height < 0 ? m_page.text[at].isPunct() : height < letter.size / 2;
            // Some fonts have brackets and roots only in larger type.
            const bool isLargeSign = !m_page.text[at].isLetterOrNumber() && letter.size > 1.7 * side.size;
            // A neighbour that gets this far makes the result at least the size of the larger
            // side, even if its own size does not count.
            size = std::max({size, above.size, below.size, isInLine && !isLargeSign ? letter.size : 0});
        }
        return size;
    }

    /// The box of a side's letters; null if they are not those of one part.
    QRectF boxOf(const Side& side, const QRectF& bar) const
    {
        constexpr double widestBlank = 1.5;
        QRectF box;
        for (int at = side.start; at < side.end; ++at) {
            if (!isSeen(at))
                continue;
            const QRectF& letter = m_page.letters[at].box;
            // One letter beyond the bar, or a gap of more than 1.5 sizes, gives a null box, and
            // `isInMiddle` then refuses the bar.
            if (!isWithin(bar, at)
                || (!box.isNull() && letter.left() - box.right() > widestBlank * side.size))
                return {};
            box |= letter;
        }
        return box;
    }

    bool addFraction(const QRectF& bar)
    {
        const auto above = sideOf(bar, true), below = sideOf(bar, false);
        // No seen letter may stand between the two sides. `sideOf` relies on this order when it
        // takes in an inner fraction from `above.start` to `below.end`.
        if (!above || !below || above->end > below->start || nextSeen(above->end - 1, 1) != below->start)
            return false;
        const double size = sizeBeside(bar, *above, *below), largest = std::max(above->size, below->size);
        const QRectF top = boxOf(*above, bar), bottom = boxOf(*below, bar);
        const auto isInMiddle = [&](const QRectF& box) {
            return !box.isNull() && std::abs(box.center().x() - bar.center().x()) < largest / 4;
        };
        // The line below a word is nearer to it, and nothing else stands in that.
        const bool isUnderline =
            size == 0 || (largest > 0.9 * size && bar.center().y() - above->foot < 0.15 * above->size);
        // If the wider part is 16 wide and the type has size 10, the bar has to be shorter than
        // 24, so a long rule between two lines is refused.
        const bool isTight = bar.width() < std::max(top.width(), bottom.width()) + 0.8 * largest;
        if (isUnderline || !isTight || !isInMiddle(top) || !isInMiddle(bottom))
            return false;
        m_fractions.push_back({*above, *below, bar, size});
        return true;
    }

    const PageLetters& m_page;
    std::vector<int> m_letters; ///< from top to bottom
    std::vector<Fraction> m_fractions;
};

/// Puts one side into the line, from `left` on.
void layInLine(std::span<Letter> letters, const Side& side, const Fraction& fraction, double left)
{
    QRectF box;
    for (const Letter& letter : letters)
        box |= letter.box;
    // This also keeps the division below from being by zero.
    if (box.width() <= 0)
        return;
    // Each side gets half of the bar's width: one that is 16 wide at a bar of 20 shrinks to 0.625
    // of its width. Type of size 7 in a line of size 10 grows by 10/7, and its powers grow in
    // proportion.
    const double narrower = fraction.bar.width() / 2 / box.width(), larger = fraction.size / side.size;
    const double foot = fraction.bar.center().y() + barHeight * fraction.size;
    for (Letter& letter : letters) {
        if (letter.box.isNull())
            continue;
        letter.box = {left + (letter.box.left() - box.left()) * narrower,
                      foot + (letter.box.top() - side.foot) * larger, letter.box.width() * narrower,
                      letter.box.height() * larger};
        letter.foot = foot + (letter.foot - side.foot) * larger;
        letter.size *= larger;
    }
}

} // namespace

std::vector<Fraction> fractionsOn(const PageLetters& page, std::vector<QRectF> bars)
{
    return bars.empty() ? std::vector<Fraction>() : FractionFinder(page).find(std::move(bars));
}

void layFlat(std::vector<Letter>& letters, const std::vector<Fraction>& fractions)
{
    for (const Fraction& fraction : fractions) {
        const auto part = [&](TextExtent extent) {
            return std::span(letters).subspan(size_t(extent.start), size_t(extent.length()));
        };
        // The upper side fills the left half of the bar's width and the lower one the right half,
        // so that they stand one after the other.
        layInLine(part(fraction.above), fraction.above, fraction, fraction.bar.left());
        layInLine(part(fraction.below), fraction.below, fraction, fraction.bar.center().x());
    }
}

} // namespace formats
