#include "formats/pdf/formulas/FlatFormulas.h"

#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/formulas/LateNumbers.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <climits>

namespace formats {
namespace {

/// Whether one of the rows above and below sums, or the like, holds a fraction, or what a brace stretches
/// over.
bool isIn(const std::vector<Limits>& all, TextExtent fraction)
{
    const auto holds = [&](TextExtent row) {
        return row.contains(fraction.start) && row.contains(fraction.end - 1);
    };
    return std::ranges::any_of(all, [&](const Limits& limits) {
        return holds(limits.above) || holds(limits.below) || (limits.isName && holds(limits.sign));
    });
}

/// Squeezes a part into the room from `left` to `right`, with the foot of its first letter at `foot`.
void layAt(std::vector<Letter>& letters, TextExtent part, double left, double right, double foot)
{
    const QRectF box = boxOf(letters, part);
    if (box.width() <= 0)
        return;
    const double narrower = (right - left) / box.width(), way = foot - letters[part.start].foot;
    for (int at = part.start; at < part.end; ++at) {
        Letter& letter = letters[at];
        if (letter.box.isNull())
            continue;
        letter.box = {left + (letter.box.left() - box.left()) * narrower, letter.box.top() + way,
                      letter.box.width() * narrower, letter.box.height()};
        letter.foot += way;
    }
}

/// Puts the sign and both rows side by side, in the order of the text.
void layInLine(std::vector<Letter>& letters, const Limits& limits)
{
    const QRectF sign = boxOf(letters, limits.sign);
    const QRectF rows = boxOf(letters, limits.above) | boxOf(letters, limits.below), box = sign | rows;
    const bool isIndex = rows.left() > sign.center().x() // of a bracket, unlike what has room behind it
                         && (limits.above.length() == 0 || limits.below.length() == 0);
    const double middle = box.center().x(), last = isIndex ? box.right() : (middle + box.right()) / 2;
    const auto orderOf = [](TextExtent row) { return row.length() == 0 ? INT_MAX : row.start; };
    const bool isAboveFirst = orderOf(limits.above) < orderOf(limits.below);
    const auto [left, right] = isAboveFirst ? std::pair(last, middle) : std::pair(middle, last);
    const double size = letters[limits.below.start].size, fall = 0.18 * size;
    const double rise = limits.areBelow ? -fall : 0.45 * letters[limits.above.start].size;
    const double blank = limits.areBelow ? 0.3 * size : 0;
    layAt(letters, limits.below, left + blank, left + last - middle, limits.foot + fall);
    layAt(letters, limits.above, right, right + last - middle, limits.foot - rise);
    layAt(letters, limits.sign, box.left(), middle, limits.foot); // which may lie within the row above
}

/// Puts one side into the line, from `left` on.
void layInLine(std::vector<Letter>& letters, const Fraction::Side& side, const Fraction& fraction,
               double left)
{
    QRectF box;
    for (const TextExtent piece : side.pieces)
        box |= boxOf(letters, piece);
    if (box.width() <= 0)
        return;
    const double narrower = fraction.bar.width() / 2 / box.width(), larger = fraction.size / side.size;
    const double foot = fraction.bar.center().y() + barHeight * fraction.size;
    for (const int at : side.places()) {
        Letter& letter = letters[at];
        if (letter.box.isNull())
            continue;
        letter.box = {left + (letter.box.left() - box.left()) * narrower,
                      foot + (letter.box.top() - side.foot) * larger, letter.box.width() * narrower,
                      letter.box.height() * larger};
        const bool isLargeSign = letter.size > side.size;
        // TeX has no smaller type for the powers and indices of its smallest.
        const bool isScript =
            letter.size > 0.9 * side.size && std::abs(letter.foot - side.foot) > 0.15 * side.size;
        letter.foot = isLargeSign ? foot : foot + (letter.foot - side.foot) * larger;
        letter.size = isLargeSign ? fraction.size : letter.size * larger * (isScript ? 0.7 : 1);
    }
}

/// Squeezes the letters of a row into the room from `left` to `right`, but of the gaps between them only what
/// is more than a blank.
void layRow(std::vector<Letter>& letters, TextExtent row, double left, double right, double foot)
{
    constexpr double widestGap = 0.25;
    std::vector<Letter*> sorted;
    for (int at = row.start; at < row.end; ++at) {
        if (!letters[at].box.isNull())
            sorted.push_back(&letters[at]);
    }
    const double way = foot - sorted.front()->foot;
    stableSort(sorted, {}, [](const Letter* letter) { return letter->box.left(); });
    const auto kept = [](const Letter* letter, double gap) {
        return std::min(gap, widestGap * letter->size);
    };
    std::vector<double> gaps; // before each letter
    double end = sorted.front()->box.left(), width = 0, room = right - left;
    for (const Letter* letter : sorted) {
        gaps.push_back(std::max(letter->box.left() - end, 0.));
        width += std::max(letter->box.right() - end - gaps.back(), 0.);
        room -= kept(letter, gaps.back());
        end = std::max(end, letter->box.right());
    }
    const double narrower = std::max(room / std::max(width, 1.), 0.1);
    double from = sorted.front()->box.left(), to = left; // the same place before and after
    for (size_t index = 0; index < sorted.size(); ++index) {
        Letter& letter = *sorted[index];
        if (const double gap = gaps[index]; gap > 0) {
            to += (letter.box.left() - gap - from) * narrower + kept(&letter, gap);
            from = letter.box.left();
        }
        letter.box = {to + (letter.box.left() - from) * narrower, letter.box.top() + way,
                      letter.box.width() * narrower, letter.box.height()};
        letter.foot += way;
    }
}

/// Puts the rows side by side, into the line of their bracket.
void layInLine(std::vector<Letter>& letters, const BracketedRows& matrix)
{
    const Letter& bracket = letters[matrix.bracket];
    const double right =
        matrix.closing < 0 ? boxOf(letters, matrix.extent()).right() : letters[matrix.closing].box.left();
    const double step = (right - bracket.box.right()) / double(matrix.rows.size());
    double start = bracket.box.right();
    for (const TextExtent row : matrix.rows) {
        layRow(letters, row, start, start + step, bracket.foot);
        start += step;
    }
}

} // namespace

void layFlat(std::vector<Letter>& letters, const PageLetters& page)
{
    const WithoutNumbers formulas(letters, page.lateNumbers);
    const auto layFractions = [&](bool areInLimits) {
        for (const Fraction& fraction : page.fractions) {
            if (isIn(page.limits, fraction.extent()) != areInLimits)
                continue;
            layInLine(letters, fraction.above, fraction, fraction.bar.left());
            layInLine(letters, fraction.below, fraction, fraction.bar.center().x());
        }
    };
    layFractions(true);
    for (const Limits& limits : page.limits)
        layInLine(letters, limits);
    layFractions(false);
    for (const BracketedRows& matrix : page.rows)
        layInLine(letters, matrix);
}

} // namespace formats
