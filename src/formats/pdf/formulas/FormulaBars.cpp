#include "formats/pdf/formulas/FormulaBars.h"

#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/letters/Spelling.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "platform/StableSort.h"

#include <QRegularExpression>

#include <algorithm>
#include <functional>
#include <optional>

namespace formats {
namespace {

using Side = Fraction::Side;

class BarReader
{
public:
    explicit BarReader(const PageLetters& page) : m_page(page)
    {
        for (int at = 0; at < int(page.letters.size()); ++at) {
            if (isSeen(m_page, at))
                m_letters.push_back(at);
        }
        std::ranges::sort(m_letters, {}, [&](int at) { return foot(at); });
        std::vector<double> sizes;
        for (const int at : m_letters)
            sizes.push_back(page.letters[at].size);
        m_typeSize = sizes.empty() ? 0 : quantile(std::move(sizes));
    }

    /// Takes those of the fractions out of `bars`.
    std::vector<Fraction> findFractions(std::vector<QRectF>& bars)
    {
        std::ranges::sort(bars, {}, &QRectF::width);
        m_bars = bars;
        // One may be told by that which stands beside it.
        while (std::erase_if(bars, [this](const QRectF& bar) { return addFraction(bar); }) > 0)
            continue;
        stableSort(m_fractions, {}, [](const Fraction& each) { return each.bar.width(); });
        return std::move(m_fractions);
    }

    /// The letters of a formula right below a bar that is as long as they are, or right above it.
    Covered besideLine(const QRectF& bar, const std::vector<QRectF>& bars) const
    {
        constexpr double reach = 30;
        constexpr QChar lineAbove(0x0304), lineBelow(0x0332);
        const auto footOf = std::bind_front(&BarReader::foot, this);
        const auto first = std::ranges::lower_bound(m_letters, bar.top() - reach, {}, footOf);
        const auto last = std::ranges::upper_bound(m_letters, bar.top() + reach, {}, footOf);
        const auto isBetween = [&](double least, double most) {
            return [&bar, this, least, most](int at) {
                const double way = (foot(at) - bar.center().y()) / m_page.letters[at].size;
                return isWithin(bar, at) && way > least && way < most;
            };
        };
        const auto above = std::find_if(first, last, isBetween(-0.37, 0));
        const auto nearest = above == last ? std::find_if(first, last, isBetween(0.45, 0.87)) : above;
        const int font = nearest == last ? -1 : m_page.letters[*nearest].font;
        const bool isVariable = font >= 0 && hasVariables(m_page.fonts[font]);
        // Such a bar underlines words, or strikes them out.
        if (nearest == last || (above != last && !isVariable) || std::any_of(first, last, isBetween(0, 0.45)))
            return {};
        const Covered covered{rowWithin(bar, *nearest), -1, above == last ? lineAbove : lineBelow};
        const double size = m_page.letters[*nearest].size;
        // A number may be part of a fraction that stands alone.
        const bool isMeant = above != last || isVariable || !isInWord(covered);
        return isMeant && !isAfterRoot(covered) && !isInFrame(bar, size, bars)
                       && endTogether(formats::boxOf(m_page.letters, covered), bar, size / 4)
                   ? covered
                   : Covered();
    }

private:
    static bool endTogether(const QRectF& one, const QRectF& other, double slack)
    {
        return std::abs(one.left() - other.left()) < slack && std::abs(one.right() - other.right()) < slack;
    }

    /// Whether another bar is the opposite side of a frame.
    static bool isInFrame(const QRectF& bar, double size, const std::vector<QRectF>& bars)
    {
        return std::ranges::any_of(bars, [&](const QRectF& other) {
            const double way = std::abs(other.top() - bar.top());
            return endTogether(other, bar, 1) && way > 0.4 * size && way < 1.5 * size;
        });
    }

    double foot(int at) const { return m_page.letters[at].foot; }

    /// The letters side by side with the one at `letter` that are no wider than the bar.
    TextExtent rowWithin(const QRectF& bar, int letter) const
    {
        TextExtent row{letter, letter + 1};
        for (const int step : {-1, 1}) {
            for (int at = letter; (at = nextSeen(m_page, at, step)) >= 0 && isWithin(bar, at)
                                  && std::abs(foot(at) - foot(letter)) < m_page.letters[at].size / 2;)
                extend(row, {at, at + 1});
        }
        return row;
    }

    bool isInWord(TextExtent letters) const
    {
        static const QRegularExpression word(R"(\p{Ll}{3}|\p{L}{4})",
                                             QRegularExpression::UseUnicodePropertiesOption);
        return m_page.text.mid(std::max(letters.start - 2, 0), letters.length() + 4).contains(word);
    }

    bool isAfterRoot(TextExtent letters) const
    {
        const int start = std::max(letters.start - 2, 0);
        return m_page.text.mid(start, 2).contains(u'√');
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
        const double way = (bar.center().y() - foot(at)) / m_page.letters[at].size;
        return isWithin(bar, at) && (isAbove ? way > 0.05 && way < 0.9 : way < -0.65 && way > -1.5);
    }

    /// The row next to the bar, with all that is part of it.
    std::optional<Side> sideOf(const QRectF& bar, bool isAbove) const
    {
        constexpr double reach = 30;
        const auto footOf = std::bind_front(&BarReader::foot, this);
        const auto first = std::ranges::lower_bound(m_letters, bar.top() - reach, {}, footOf);
        const auto last = std::ranges::upper_bound(m_letters, bar.bottom() + reach, {}, footOf);
        const auto wayTo = [&](int at) { return std::abs(foot(at) - bar.center().y()); };
        std::vector<int> beside;
        std::copy_if(first, last, std::back_inserter(beside),
                     [&](int at) { return isBeside(bar, at, isAbove); });
        if (beside.empty())
            return std::nullopt;
        const int nearest = *std::ranges::min_element(beside, {}, wayTo);
        Side side{{nearest, nearest + 1}, {}, m_page.letters[nearest].size, foot(nearest)};
        const double farthest = isAbove ? 0.5 : 0.65; // an index is nearer to its letter than a power
        for (const int at : beside) {
            const double size = m_page.letters[at].size;
            if (wayTo(at) > wayTo(nearest) + farthest * size) // which is the next line
                continue;
            extend(side, {at, at + 1});
            if (size > side.size) {
                side.size = size;
                side.foot = foot(at);
            }
        }
        takeParts(side, bar);
        return side;
    }

    /// Adds the powers of a side's row, and the fractions, sums and roots that are part of it.
    void takeParts(Side& side, const QRectF& bar) const
    {
        const auto belongs = [&](int at) {
            const double size = m_page.letters[at].size;
            const bool isPower = size < 0.9 * side.size;
            const double most = (isPower ? 0.8 : 0.1) * side.size;
            return isWithin(bar, at) && std::abs(foot(at) - side.foot) < most;
        };
        for (TextExtent before; before != side;) {
            before = side;
            for (const Fraction& inner : m_fractions) {
                const TextExtent extent = inner.extent();
                if (extent.start < side.end && extent.end > side.start) {
                    extend(side, extent);
                    if (inner.size < 0.9 * side.size) // as in a power
                        continue;
                    side.size = std::max(side.size, inner.size);
                    side.foot = inner.bar.center().y() + barHeight * inner.size;
                }
            }
            for (const Limits& limits : m_page.limits) // which may be nearer to the bar than their sum
                takeSum(side, limits, bar);
            for (const Covered& covered : m_page.covered) { // whose root may be drawn long before
                if (covered.root >= 0 && side.contains(covered.start) && isWithin(bar, covered.root)
                    && isWithin(bar, covered.end - 1))
                    extend(side, {covered.root, covered.root + 1});
            }
            for (int at; (at = nextSeen(m_page, side.start, -1)) >= 0 && belongs(at);)
                side.start = at;
            for (int at; (at = nextSeen(m_page, side.end - 1, 1)) >= 0 && belongs(at);)
                side.end = at + 1;
        }
    }

    void takeSum(Side& side, const Limits& limits, const QRectF& bar) const
    {
        const auto isPartOf = [&](TextExtent row) { return row.start < side.end && side.start < row.end; };
        if (!isWithin(bar, limits.sign.start) || !(isPartOf(limits.above) || isPartOf(limits.below)))
            return;
        for (const TextExtent row : {limits.sign, limits.above, limits.below}) {
            if (row.length() > 0)
                extend(side, row);
        }
        const Letter& sign = m_page.letters[limits.sign.start];
        if (sign.size > side.size) {
            side.size = sign.size;
            side.foot = limits.foot;
        }
    }

    /// TeX has its large signs in one size only, so the letters beside them tell that of the type.
    void measureLetters(Side& side) const
    {
        const auto isInside = [&](const Fraction& other) { return side.contains(other.above.start); };
        if (std::ranges::any_of(m_fractions, isInside))
            return;
        const auto rank = [this](int at) {
            return std::pair(isSeen(m_page, at) && !m_page.largeSigns.contains(at), m_page.letters[at].size);
        };
        const int largest = std::ranges::max(side.places(), {}, rank);
        side.size = m_page.letters[largest].size;
        side.foot = foot(largest);
    }

    /// The sign of the sum whose limit has the letter at `at`, or else that letter.
    int signOf(int at) const
    {
        const auto sum = std::ranges::find_if(m_page.limits, [at](const Limits& limits) {
            return limits.above.contains(at) || limits.below.contains(at);
        });
        return sum == m_page.limits.end() ? at : sum->sign.start;
    }

    /// The size of the type in the line of a fraction; 0 if nothing stands there besides.
    double sizeBeside(const Fraction& fraction) const
    {
        const auto& [above, below, bar, _] = fraction;
        constexpr double widestGap = 2;
        double size = 0;
        const TextExtent extent = fraction.extent();
        const std::pair<int, const Side&> neighbours[] = {
            {signOf(nextSeen(m_page, extent.start, -1)), above},
            {signOf(nextSeen(m_page, extent.end - 1, 1)), below}};
        for (const auto& [at, side] : neighbours) {
            if (at < 0)
                continue;
            const Letter& letter = m_page.letters[at];
            const double largest = std::max(letter.size, side.size);
            const double farthest = m_page.largeSigns.contains(at) ? 2 : 1.2; // as of a power
            const double apart = std::max(bar.left() - letter.box.right(), letter.box.left() - bar.right());
            const double height = foot(at) - bar.center().y();
            const bool isSameRow = std::abs(foot(at) - side.foot) < largest / 5;
            if (apart < -largest / 4 || apart > widestGap * largest || std::abs(height) > farthest * largest
                || isSameRow)
                continue;
            // And not that of an index, or one below "lim".
            const bool isInLine = height > 0.1 * letter.size && height < letter.size / 2;
            // Some fonts have brackets and roots only in larger type.
            const bool isLargeSign = letter.size > 1.7 * side.size;
            size = std::max({size, above.size, below.size, isInLine && !isLargeSign ? letter.size : 0});
        }
        return size;
    }

    /// The box of a side's letters; null if they are not those of one part.
    QRectF boxOf(const Side& side, const QRectF& bar) const
    {
        QRectF box;
        for (const int at : side.places()) {
            if (!isSeen(m_page, at))
                continue;
            const QRectF& letter = m_page.letters[at].box;
            if (!isWithin(bar, at))
                return {};
            box |= letter;
        }
        return box;
    }

    /// The bar tells which letter belongs to which side. Whether none belongs to neither.
    bool findPieces(Fraction& fraction) const
    {
        const Side* last = nullptr;
        const TextExtent extent = fraction.extent();
        const auto isRootBelow = [&](int at) { // whose sign comes before the end of the line above
            return std::ranges::any_of(m_page.covered, [&](const Covered& covered) {
                return covered.root == at && covered.start >= extent.end;
            });
        };
        for (int at = extent.start; at < extent.end; ++at) {
            if (!isSeen(m_page, at) || isRootBelow(at))
                continue;
            Side& side = foot(at) < fraction.bar.center().y() ? fraction.above : fraction.below;
            if (!side.contains(at))
                return false;
            if (std::exchange(last, &side) != &side)
                side.pieces.push_back({at, at});
            side.pieces.back().end = at + (m_page.text[at].isHighSurrogate() ? 2 : 1);
        }
        for (Side* side : {&fraction.above, &fraction.below}) {
            side->start = side->pieces.front().start;
            side->end = side->pieces.back().end;
            measureLetters(*side);
        }
        return fraction.above.start < fraction.below.end; // unlike what stands at an arrow
    }

    /// Whether another row stands as near as the two of a fraction are to each other, as where numbers are
    /// added or divided in writing. That of a table may do so, too, with a rule between them.
    bool isInWrittenSum(const Fraction& fraction, double size) const
    {
        const double step = fraction.below.foot - fraction.above.foot;
        return std::ranges::any_of(m_letters, [&](int at) {
            const QRectF& box = m_page.letters[at].box;
            const double own = foot(at);
            const double next = own < fraction.bar.top() ? fraction.above.foot : fraction.below.foot;
            const double way = std::abs(own - next);
            const auto isBetween = [&](const QRectF& rule) {
                return (rule.top() > own) != (rule.top() > next) && rule.left() < box.left()
                       && rule.right() > box.right();
            };
            return m_page.letters[at].size > 0.9 * size && way > size && way < 1.05 * step
                   && box.right() > fraction.bar.left() && box.left() < fraction.bar.right()
                   && std::ranges::none_of(m_bars, isBetween);
        });
    }

    /// Whether a fraction is all that a line or a table's cell holds. Words may be underlined, and numbers
    /// have a frame, or be added in writing, though not in small type.
    bool isAlone(const Fraction& fraction) const
    {
        const auto& [above, below, bar, _] = fraction;
        const double size = std::max(above.size, below.size);
        const auto hasWord = [this](const Side& side) {
            return std::ranges::any_of(side.pieces, [this](TextExtent piece) { return isInWord(piece); });
        };
        return bar.center().y() - above.foot > 0.15 * above.size
               && below.foot - bar.center().y() < 1.1 * below.size && !hasWord(above) && !hasWord(below)
               && !isInFrame(bar, size, m_bars)
               && (size < 0.85 * m_typeSize || !isInWrittenSum(fraction, size));
    }

    bool addFraction(const QRectF& bar)
    {
        const auto above = sideOf(bar, true), below = sideOf(bar, false);
        if (!above || !below)
            return false;
        Fraction fraction{*above, *below, bar};
        if (!findPieces(fraction))
            return false;
        const double largest = std::max(fraction.above.size, fraction.below.size);
        double size = sizeBeside(fraction);
        if (size == 0 && isAlone(fraction))
            size = largest;
        fraction.size = size;
        const QRectF top = boxOf(fraction.above, bar), bottom = boxOf(fraction.below, bar);
        const auto isInMiddle = [&](const QRectF& box) {
            return !box.isNull() && std::abs(box.center().x() - bar.center().x()) < largest / 4;
        };
        // The line below a word is nearer to it, and nothing else stands in that.
        const bool isUnderline =
            size == 0
            || (largest > 0.9 * size && bar.center().y() - fraction.above.foot < 0.15 * fraction.above.size);
        const bool isTight = bar.width() < std::max(top.width(), bottom.width()) + 0.8 * largest;
        if (isUnderline || !isTight || !isInMiddle(top) || !isInMiddle(bottom))
            return false;
        m_fractions.push_back(fraction);
        return true;
    }

    const PageLetters& m_page;
    std::vector<QRectF> m_bars;
    std::vector<int> m_letters; ///< from top to bottom
    double m_typeSize = 0;      ///< of most of them
    std::vector<Fraction> m_fractions;
};

/// A row may end with a fraction, whose sides seem to be the rows above and below, as of the power "1/2".
void joinFractions(Limits& limits, const std::vector<Fraction>& fractions)
{
    for (const Fraction& fraction : fractions) {
        if (fraction.extent().contains(limits.sign.start))
            continue;
        const bool isAbove = fraction.extent().contains(limits.above.end - 1);
        const bool isBelow = fraction.extent().contains(limits.below.end - 1);
        if (isAbove || isBelow)
            extend(isAbove ? limits.above : limits.below, fraction.extent());
        if (isAbove && isBelow)
            limits.below = {};
    }
}

} // namespace

void findFractions(PageLetters& page, std::vector<QRectF> bars)
{
    if (bars.empty())
        return;
    BarReader reader(page);
    page.fractions = reader.findFractions(bars);
    for (Limits& limits : page.limits)
        joinFractions(limits, page.fractions);
    for (const QRectF& bar : bars) {
        if (const Covered covered = reader.besideLine(bar, bars); covered.length() > 0)
            page.covered.push_back(covered);
    }
}

void findArrowsOver(PageLetters& page)
{
    constexpr std::pair<QChar, QChar> marks[] = {{u'→', u'\u20D7'}, {u'←', u'\u20D6'}, {u'↔', u'\u20E1'}};
    constexpr double mostSlack = 0.15; // of letters that slant, in sizes of the type
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const auto mark = std::ranges::find(marks, page.text[at], &std::pair<QChar, QChar>::first);
        if (mark == std::end(marks))
            continue;
        const Letter arrow = page.letters[at];
        const double slack = mostSlack * arrow.size;
        const auto isUnder = [&](int place) {
            const Letter& letter = page.letters[place];
            const double fall = (letter.foot - arrow.foot) / arrow.size;
            return fall > 0.4 && fall < 1 && letter.size > 0.9 * arrow.size
                   && letter.box.right() < arrow.box.right() + slack;
        };
        TextExtent row{at + 1, at + 1};
        for (int next = at; (next = nextSeen(page, next, 1)) >= 0 && isUnder(next);)
            row.end = next + 1;
        const QRectF box = boxOf(page.letters, row);
        if (box.isNull() || std::abs(box.center().x() - arrow.box.center().x()) > slack)
            continue;
        row.start = nextSeen(page, at, 1);
        page.letters[row.start].box.setLeft(arrow.box.left());
        page.letters[row.end - 1].box.setRight(arrow.box.right());
        page.covered.push_back({row, -1, mark->second});
        page.text[at] = wordJoiner;
        page.letters[at] = {};
    }
}

} // namespace formats
