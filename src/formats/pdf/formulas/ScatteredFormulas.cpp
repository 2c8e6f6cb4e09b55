/*
 * Puts the letters of a formula into reading order where the order on the page jumps back to the
 * left. The letters that can be seen and aren't turned are scanned for such a jump, which is
 * widened to all that stands at its height. That range is sorted from the left, with fractions and
 * sums taken out first as wholes, and written back into the same places. Text, letters, codes and
 * spelling share one index, so they move together and the page keeps its length. A range that
 * can't be sorted without collisions stays as it was.
 */
#include "formats/pdf/formulas/ScatteredFormulas.h"

#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Places = std::vector<int>;

/// What is read as a whole, and its left edge.
struct Part
{
    // That of the bar for a fraction and of the sign for a sum, even if a limit reaches further
    // left.
    double left;
    Places places;
};

void append(Places& places, const Places& others)
{
    places.insert(places.end(), others.begin(), others.end());
}

class FormulaGatherer
{
public:
    FormulaGatherer(PageLetters& page, std::vector<quint32>& codes, std::vector<QRectF> bars)
        : m_page(page), m_codes(codes), m_bars(std::move(bars))
    {
        // An outer fraction must be taken before those within it, which would otherwise be torn
        // out of their side.
        std::ranges::sort(m_bars, std::greater(), &QRectF::width);
        for (int at = 0; at < int(page.letters.size()); ++at) {
            if (!letter(at).box.isNull() && letter(at).turns == 0 && isVisible(page.text[at]))
                m_seen.push_back(at);
        }
        std::vector<double> sizes;
        std::ranges::transform(m_seen, std::back_inserter(sizes), [this](int at) { return letter(at).size; });
        m_typeSize = sizes.empty() ? 0 : quantile(std::move(sizes));
    }

    void gather()
    {
        // Compares neighbours among the seen letters, so blanks between them don't hide a jump.
        for (size_t index = 1; index < m_seen.size(); ++index) {
            if (!goesBack(m_seen[index - 1], m_seen[index]))
                continue;
            const std::span<const int> formula = formulaAround(index);
            const Places sorted = isFormula(formula) ? inOrder({formula.begin(), formula.end()}) : Places();
            // An ordering that fails is empty, also for one side of a fraction or sum deep inside,
            // so its letters are missing from the count and nothing is written.
            if (sorted.size() == formula.size())
                write(sorted, formula.front(), formula.back() + 1);
            // Goes on from the last letter of the range, which is then compared with the one
            // behind it.
            index = size_t(&formula.back() - m_seen.data());
        }
    }

private:
    const Letter& letter(int at) const { return m_page.letters[at]; }
    // An estimate from the type size, as the box isn't used for heights: with a foot at 100 and
    // size 10 it is 93.
    double top(int at) const { return letter(at).foot - 0.7 * letter(at).size; }

    /// Whether it is one of a large bracket.
    bool isPiece(int at) const { return m_page.text[at] >= u'⎛' && m_page.text[at] <= u'⎭'; }

    /// Whether `next` begins the letters of another type, which go on from the left, though not in a new
    /// line.
    bool goesBack(int last, int next) const
    {
        constexpr double highest = 5, lowest = 0.9; // in sizes of the type
        const Letter &one = letter(last), &other = letter(next);
        // Heights grow downward, so a positive rise means that the next one is higher. At size 10,
        // a step from foot 700 to 680 is a rise of 2 and may go back; one to 712 is -1.2 and
        // counts as a new line.
        const double size = std::max(one.size, other.size), rise = (one.foot - other.foot) / size;
        return (one.font != other.font || std::abs(one.size - other.size) > 0.1 * size || isPiece(next))
               && other.box.right() < one.box.left() && std::abs(rise) > 0.1 && rise < highest
               && rise > -lowest;
    }

    /// What is drawn one after the other at the same height. The limits of a sum may come before all that
    /// stands beside them.
    std::span<const int> formulaAround(size_t index) const
    {
        constexpr size_t longestLimit = 10;
        size_t first = index - 1, end = index + 1;
        // Each pass may make the band of heights taller, which lets in further letters, until the
        // range stops growing. From 93 to 100, a letter of size 10 with its foot at 105 begins at
        // 98 and is let in; the next pass then reaches down to 105.
        for (size_t length = 0; length != end - first;) {
            length = end - first;
            const std::span found = std::span(m_seen).subspan(first, length);
            const double highest =
                std::ranges::min(found | std::views::transform([this](int at) { return top(at); }));
            const double lowest =
                std::ranges::max(found | std::views::transform([this](int at) { return letter(at).foot; }));
            const auto isLevel = [&](int at) { return letter(at).foot > highest && top(at) < lowest; };
            const size_t least = first - std::min(first, longestLimit);
            const size_t most = std::min(end + longestLimit, m_seen.size());
            for (size_t near = least; near < most; ++near) {
                if (isLevel(m_seen[near])) {
                    // What lies between a level letter and the range comes along even if it isn't
                    // level itself, since the range must stay in one piece.
                    first = std::min(first, near);
                    end = std::max(end, near + 1);
                }
            }
        }
        return std::span(m_seen).subspan(first, end - first);
    }

    bool isFormula(std::span<const int> places) const
    {
        constexpr size_t longest = 300;
        const auto isSymbol = [this](int at) {
            return letter(at).font >= 0 && isSymbolFont(m_page.fonts[letter(at).font]);
        };
        // A surrogate pair takes two places, which sorting could separate.
        return places.size() < longest && std::ranges::any_of(places, isSymbol)
               && std::ranges::none_of(places, [this](int at) { return m_page.text[at].isSurrogate(); });
    }

    /// The pieces of a bracket may not stand quite below each other.
    double leftOf(int at, const Places& places) const
    {
        double left = letter(at).box.left();
        for (const int other : places) {
            if (isPiece(at) && isPiece(other)
                && std::abs(letter(other).box.left() - letter(at).box.left()) < 0.1)
                left = std::min(left, letter(other).box.left());
        }
        return left;
    }

    /// From the left; none if some would then stand on each other, as those of two lines do.
    Places inOrder(Places places) const
    {
        std::vector<Part> parts;
        // The sides of a fraction come back here and try all bars again, which finds the fractions
        // within them. This ends because each side has fewer letters than the whole.
        for (const QRectF& bar : m_bars)
            takeFraction(places, bar, parts);
        // Goes over a copy, as taking a sum replaces the list.
        for (const int at : Places(places)) {
            if (hasLimits(m_page.text[at]) && letter(at).size > 1.2 * m_typeSize)
                takeSum(places, at, parts);
        }
        // Pieces of one bracket share a left edge, so their feet put them in order from the top.
        stableSort(places, {}, [&](int at) { return std::pair(leftOf(at, places), letter(at).foot); });
        if (std::ranges::adjacent_find(places, std::bind_front(&FormulaGatherer::collide, this))
            != places.end())
            return {};
        for (const int at : places)
            parts.push_back({leftOf(at, places), {at}});
        stableSort(parts, {}, &Part::left);
        Places sorted;
        for (const Part& part : parts)
            append(sorted, part.places);
        return sorted;
    }

    /// A power and an index may well stand above each other.
    bool collide(int at, int next) const
    {
        constexpr double mostOverlap = 0.3; // of the narrower letter
        const Letter &one = letter(at), &other = letter(next);
        const double overlap = one.box.right() - other.box.left();
        // With type of size 10, this takes two letters above size 8.5 whose feet are more than 5
        // apart. Powers of size 7 are exempt.
        return std::min(one.size, other.size) > 0.85 * m_typeSize
               && std::abs(one.foot - other.foot) > m_typeSize / 2
               && overlap > mostOverlap * std::min(one.box.width(), other.box.width()) && !isPiece(at)
               && !isPiece(next);
    }

    void takeFraction(Places& places, const QRectF& bar, std::vector<Part>& parts) const
    {
        Places above, below, rest;
        for (const int at : places) {
            const double middle = letter(at).box.center().x();
            const bool isBeside = middle < bar.left() || middle > bar.right();
            (isBeside ? rest : letter(at).foot < bar.center().y() ? above : below).push_back(at);
        }
        // A bar with letters on one side only is no fraction here, such as a line over letters or
        // the outer bar when one of its sides is sorted.
        if (above.empty() || below.empty())
            return;
        Places fraction = inOrder(above);
        append(fraction, inOrder(below));
        parts.push_back({bar.left(), fraction});
        places = rest;
    }

    void takeSum(Places& places, int sign, std::vector<Part>& parts) const
    {
        const Letter& sum = letter(sign);
        Places above, below, rest;
        for (const int at : places) {
            const double fall = (letter(at).foot - sum.foot) / sum.size;
            const double way = std::abs(letter(at).box.center().x() - sum.box.center().x());
            // For a sign of size 20 and width 20 with its foot at 100, limits are smaller than 10
            // and centred within 12 of its centre. Those above have their feet before 88, those
            // below beyond 104.
            const bool isLimit = letter(at).size < sum.size / 2 && way < 0.6 * sum.box.width();
            if (isLimit && fall < -0.6)
                above.push_back(at);
            else if (isLimit && fall > 0.2)
                below.push_back(at);
            else if (at != sign)
                rest.push_back(at);
        }
        Places whole = inOrder(above);
        whole.push_back(sign);
        append(whole, inOrder(below));
        parts.push_back({sum.box.left(), whole});
        places = rest;
    }

    bool isBlankBetween(int at, int next) const
    {
        const double gap = letter(next).box.left() - letter(at).box.right();
        return gap > leastBlank * std::max(letter(at).size, letter(next).size);
    }

    /// Puts them side by side into the text from `start` to `end`, with as many blanks as there is room for.
    void write(const Places& sorted, int start, int end)
    {
        constexpr int blank = -1, nothing = -2;
        // Places in the range that held no sorted letter, such as blanks. With six places and four
        // letters, two blanks at most fit in, and word joiners fill what is left.
        int room = end - start - int(sorted.size());
        Places places;
        for (const int at : sorted) {
            if (room > 0 && !places.empty() && isBlankBetween(places.back(), at)) {
                places.push_back(blank);
                --room;
            }
            places.push_back(at);
        }
        places.resize(end - start, nothing);

        // Places are overwritten while others are still to be read, so all is taken from copies.
        const PageLetters old = m_page;
        const std::vector<quint32> codes = m_codes;
        for (int to = start; to < end; ++to) {
            const int from = places[to - start];
            m_page.text[to] = from == blank ? QChar(u' ') : from == nothing ? wordJoiner : old.text[from];
            m_page.letters[to] = from < 0 ? Letter() : old.letters[from];
            m_codes[to] = from < 0 ? 0 : codes[from];
            // Spelling is kept by place, so the old entry must go even if the new character has
            // none.
            m_page.spelling.erase(to);
            if (const auto spelled = old.spelling.find(from); spelled != old.spelling.end())
                m_page.spelling.insert({to, spelled->second});
        }
    }

    PageLetters& m_page;
    std::vector<quint32>& m_codes;
    std::vector<QRectF> m_bars; ///< the widest first
    Places m_seen;
    double m_typeSize = 0; ///< of most letters
};

} // namespace

void gatherFormulas(PageLetters& page, std::vector<quint32>& codes, const std::vector<QRectF>& bars)
{
    // Without such a font no range would count as a formula, so the scan can be spared.
    if (std::ranges::any_of(page.fonts, isSymbolFont))
        FormulaGatherer(page, codes, bars).gather();
}

} // namespace formats
