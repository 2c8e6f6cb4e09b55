#include "formats/pdf/formulas/FormulaLimits.h"

#include "formats/pdf/formulas/FlatFormulas.h"
#include "formats/pdf/formulas/FormulaSigns.h"

#include <QRegularExpression>

#include <algorithm>

namespace formats {
namespace {

constexpr double largestLimit = 0.89; ///< of the size of the sign, which may be less than that of the line

/// The rows in smaller type next to `sign`, first those before it. One that is centred above it may be drawn
/// in two pieces, on either side of the sign.
std::vector<TextExtent> rowsBeside(const PageLetters& page, TextExtent sign)
{
    constexpr double widestGap = 0.7; // between its words, in sizes of the sign's type
    const double size = page.letters[sign.start].size;
    std::vector<TextExtent> rows;
    for (const int step : {-1, 1}) {
        int at = nextSeen(page, step < 0 ? sign.start : sign.end - 1, step);
        for (int row = 0; row < 2 && at >= 0 && page.letters[at].size < largestLimit * size; ++row) {
            const Letter& first = page.letters[at];
            TextExtent extent{at, at + 1};
            const auto isInRow = [&](const Letter& letter) {
                const bool isScript = letter.size < 0.85 * first.size; // as a prime
                const bool isBeforeScript = step < 0 && first.size < 0.85 * letter.size;
                const double reach = isScript || isBeforeScript ? 0.5 : 0.3;
                return letter.size < largestLimit * size && std::abs(letter.foot - first.foot) < reach * size;
            };
            const auto isApart = [&](const QRectF& box) {
                const QRectF known = boxOf(page.letters, extent);
                return std::max(known.left() - box.right(), box.left() - known.right()) > widestGap * size;
            };
            for (; at >= 0 && isInRow(page.letters[at]); at = nextSeen(page, at, step)) {
                if (isApart(page.letters[at].box)) { // as the charge of an ion before an arrow
                    at = -1;
                    break;
                }
                extend(extent, {at, at + 1});
            }
            const auto begun = std::ranges::find_if(rows, [&](TextExtent other) {
                const QRectF box = boxOf(page.letters, other);
                return step > 0 && other.end <= sign.start
                       && std::abs(page.letters[other.start].foot - first.foot) < 0.4 * size
                       && first.box.left() > box.left() && first.box.left() < box.right() + 0.1 * size;
            });
            if (begun == rows.end())
                rows.push_back(extent);
            else
                extend(*begun, extent);
        }
    }
    return rows;
}

constexpr double smallReach = 0.75; ///< of the limits beside a small sign, in sizes of its type

/// How far a row stands below the foot of the sign, in sizes of its type.
double wayTo(const PageLetters& page, TextExtent sign, TextExtent row)
{
    const Letter& large = page.letters[sign.start];
    return (page.letters[row.start].foot - large.foot) / large.size;
}

bool isCentred(const PageLetters& page, TextExtent sign, TextExtent row)
{
    const double apart = boxOf(page.letters, row).center().x() - boxOf(page.letters, sign).center().x();
    return std::abs(apart) < page.letters[sign.start].size / 3;
}

/// What stands level with a small sum is what it is taken of, in small type.
bool isBehind(const PageLetters& page, TextExtent sign, TextExtent row, bool isSum)
{
    const double size = page.letters[sign.start].size, way = std::abs(wayTo(page, sign, row));
    const QRectF large = boxOf(page.letters, sign);
    const double left = boxOf(page.letters, row).left();
    return isSum ? std::abs(left - large.right()) < size / 5 && way > 0.15 && way < 0.85
                 : left > large.left() && left < large.right() + size;
}

/// Those of a sum are centred above and below it. Those of an integral, a large bracket or a small sum stand
/// behind it.
Limits limitsOf(const PageLetters& page, TextExtent sign)
{
    constexpr double farthest = 2.6, middle = 0.5;
    const Letter& large = page.letters[sign.start];
    const QChar first = page.text[sign.start]; // of a long arrow, which TeX makes of several
    const QChar character = hasLimits(first) ? first : page.text[sign.end - 1];
    const bool isSum = character.isLetter() || (hasLimits(character) && !isIntegral(character));
    const auto way = [&](TextExtent row) { return wayTo(page, sign, row); };
    const auto isOfOther = [&](TextExtent row) { // as the index of a sum above the fraction's bar
        const int before = nextSeen(page, row.start, -1);
        return row.end <= sign.start && before >= 0 && isBehind(page, {before, before + 1}, row, true);
    };
    std::vector<TextExtent> rows = rowsBeside(page, sign);
    std::erase_if(rows, [&](TextExtent row) {
        const bool isAtSign = (isSum || isIntegral(character)) && isCentred(page, sign, row);
        return !(isAtSign || isBehind(page, sign, row, isSum)) || std::abs(way(row)) > farthest
               || isOfOther(row);
    });
    if (rows.empty())
        return {};
    const auto [upper, lower] = std::ranges::minmax(rows, {}, way);
    const double highest = way(upper), lowest = way(lower);
    const bool isPair = highest < lowest;
    // What stands at the foot of a large bracket is below its line sooner.
    const bool isTall =
        std::max(std::abs(highest), isIntegral(character) ? std::abs(lowest) : 1.4 * lowest) > smallReach;
    // Those of a small integral are in its line already, and so is a single one beside a small sum.
    if (isSum ? !isPair && !isCentred(page, sign, upper) : !isTall)
        return {};
    Limits limits{.sign = sign, .foot = large.foot, .areBelow = isPair && highest >= middle};
    if (isPair || highest < middle)
        limits.above = upper;
    if (isPair || highest >= middle)
        limits.below = lower;
    const bool hangs = // from above its line
        isPair && !limits.areBelow ? highest + lowest > 1 : (highest < 0 && highest > -smallReach);
    if (hasLimits(character) && !isRelation(character) && hangs)
        limits.foot += (isSum ? 0.95 : 1.35) * large.size;
    return limits;
}

bool isSameType(const Letter& one, const Letter& other)
{
    return std::min(one.size, other.size) > 0.85 * std::max(one.size, other.size);
}

/// The place of the letter whose power or index ends at `last`, or else `last` itself.
int withoutScripts(const PageLetters& page, int last)
{
    constexpr double widestGap = 0.3; // behind a slanted letter
    for (int at = last, next = last; at >= 0; next = std::exchange(at, nextSeen(page, at, -1))) {
        const Letter &letter = page.letters[at], &script = page.letters[last];
        const double gap = page.letters[next].box.left() - letter.box.right();
        if (gap > widestGap * script.size)
            break;
        if (script.size < 0.85 * letter.size)
            return at;
    }
    return last;
}

} // namespace

std::vector<Limits> limitsOn(const PageLetters& page)
{
    static const QRegularExpression signs(R"([∑∏∐∫∬∭∮⋃⋂⋁⋀⨁⨂⨀⨄⨆]|[)\]}⌋⌉⟩|∥]|−*[=≡≈∼≃≅∝≤≥→↔⟶⇒⇔⇌↦↪↩]|←−*|)"
                                          R"((?<!\pL)(?:arg *|lim *)?(lim|max|min|sup|inf))");
    constexpr QStringView closing = u")]}⌋⌉⟩|∥";
    std::vector<Limits> all;
    for (const auto& match : signs.globalMatch(page.text)) {
        const int start = int(match.capturedStart());
        if (closing.contains(page.text[start]) && !page.largeSigns.contains(start))
            continue;
        for (const int word :
             {0, match.lastCapturedIndex()}) { // it may stand below "arg min", or below "min"
            const Limits limits =
                limitsOf(page, {int(match.capturedStart(word)), int(match.capturedEnd(word))});
            if (limits.above.length() + limits.below.length() > 0) {
                all.push_back(limits);
                break;
            }
        }
    }
    return all;
}

void findBraces(PageLetters& page, const std::vector<QRectF>& bars)
{
    // Hidden lines are made of the same, but of more words.
    static const QRegularExpression braces(
        R"((?<!\x{2060}|\x{2060}\s)\x{2060}\s?\x{2060}{2,}\s?\x{2060}(?!\s?\x{2060}))");
    PageLetters flat; // which has the parts of fractions and sums in their lines
    for (const auto& brace : braces.globalMatch(page.text)) {
        if (flat.letters.empty()) {
            flat = page;
            layFlat(flat.letters, page);
        }
        const int last = nextSeen(page, int(brace.capturedStart()), -1);
        const int before = withoutScripts(flat, last);
        const int after = nextSeen(page, int(brace.capturedEnd()) - 1, 1);
        if (before < 0 || after < 0 || isSameType(flat.letters[before], flat.letters[after])
            || isRelation(page.text[before])) // an arrow of several pieces
            continue;
        const bool isBelow = flat.letters[after].size < flat.letters[before].size;
        const auto rowFrom = [&](int first, int step, const auto& isWhole) {
            TextExtent row{first, step < 0 ? last + 1 : first + 1};
            const Letter& letter = flat.letters[first];
            for (int at = first; !isWhole(row) && (at = nextSeen(page, at, step)) >= 0
                                 && std::abs(flat.letters[at].foot - letter.foot) < letter.size / 2;)
                extend(row, {at, at + 1});
            return row;
        };
        const TextExtent name =
            rowFrom(isBelow ? after : before, isBelow ? 1 : -1, [](TextExtent) { return false; });
        const double middle = boxOf(flat.letters, name).center().x();
        const auto isInMiddle = [&](TextExtent row) {
            return std::abs(boxOf(flat.letters, row).center().x() - middle) < 0.5;
        };
        const TextExtent base = rowFrom(isBelow ? before : after, isBelow ? -1 : 1, isInMiddle);
        const QRectF box = boxOf(flat.letters, base);
        // The brace is drawn with bars as well.
        const auto isAtBar = [&](const QRectF& bar) {
            const double way = (bar.top() - box.center().y()) * (isBelow ? -1 : 1);
            return bar.left() < box.right() && bar.right() > box.left() && way > 0 && way < box.height();
        };
        if (!isInMiddle(base) || std::ranges::any_of(bars, isAtBar))
            continue;
        page.limits.push_back({base, isBelow ? TextExtent() : name, isBelow ? name : TextExtent(),
                               flat.letters[isBelow ? before : after].foot, true});
        page.covered.push_back({base});
    }
}

} // namespace formats
