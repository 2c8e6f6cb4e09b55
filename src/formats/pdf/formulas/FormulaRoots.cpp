#include "formats/pdf/formulas/FormulaRoots.h"

#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/text/Script.h"

#include <algorithm>
#include <span>

namespace formats {
namespace {

constexpr QChar tallRoot = u'⎷'; ///< of which this is the lowest piece

/// Puts the number that says which root is taken into the root's sign. Whether there is such a sign.
bool takeIndex(PageLetters& page, int sign, int index)
{
    if (page.letters[index].size > 0.75 * page.letters[sign].size)
        return false;
    const QChar number = page.text[index], lifted = Script::lifted(number, Script::Height::Raised);
    if (const qsizetype known = QStringView(u"34").indexOf(number); known >= 0)
        page.text[sign] = QStringView(u"∛∜")[known];
    else
        page.spelling[sign] = (lifted.isNull() ? QString(u'^') + number : QString(lifted)) + u'√';
    page.text[index] = wordJoiner;
    page.letters[index] = {};
    return true;
}

/// The height of the line in which a root stands: that of its largest letter, or of a fraction's bar.
double footUnder(const PageLetters& page, const Covered& covered, const QRectF& bar,
                 const std::vector<QRectF>& bars, double size)
{
    const auto letters = std::span(page.letters).subspan(covered.start, covered.length());
    const Letter& largest = *std::ranges::max_element(letters, {}, &Letter::size);
    const double bottom = boxOf(page.letters, covered).bottom();
    const auto inner = std::ranges::find_if(bars, [&](const QRectF& each) {
        return each.left() > bar.left() - 1 && each.right() < bar.right() + 1
               && each.top() > bar.top() + 0.6 * largest.size && each.top() < bottom;
    });
    return inner == bars.end() ? largest.foot : inner->top() + barHeight * size;
}

/// Finds out which bar belongs to the root at `sign`, and what that is taken of. TeX hangs the sign from its
/// bar; it is put into its line.
void takeRoot(PageLetters& page, int sign, std::vector<QRectF>& bars, double reach)
{
    constexpr int mostAbove = 50; // letters
    Letter& root = page.letters[sign];
    const auto gapTo = [&](const QRectF& each) {
        const bool isNear = each.top() < root.box.bottom() && each.top() > root.box.top() - reach * root.size;
        return isNear ? std::abs(root.box.right() - each.left()) : root.size;
    };
    const auto nearest = std::ranges::min_element(bars, {}, gapTo);
    if (nearest == bars.end() || gapTo(*nearest) > root.size / 12)
        return;
    const bool hangs = std::abs(nearest->top() - root.foot) < 0.1 * root.size;
    const auto isOverFraction = [&](const QRectF& each) { // whose own bar begins at the same place
        return !hangs && each.top() < nearest->top() && each.top() > root.box.top() - root.size
               && std::abs(each.left() - nearest->left()) < 1 && each.right() > nearest->right();
    };
    const auto outer = std::ranges::find_if(bars, isOverFraction);
    const auto found = outer == bars.end() ? nearest : outer;
    const QRectF bar = *found;
    // The lowest piece of a tall sign hangs from its foot.
    const double farthest = std::max(4 * root.size, root.foot + 1.8 * root.size - bar.top());
    const auto isUnder = [&](int at) {
        const Letter& letter = page.letters[at];
        const double middle = letter.box.center().x(), way = letter.foot - bar.top();
        const auto isAbove = [&](const QRectF& other) { // as that of a fraction with the root in it
            return other.left() < bar.left() - 1 && other.right() > middle && other.top() > bar.top()
                   && other.top() < letter.foot;
        };
        return middle > bar.left() && middle < bar.right() && way > 0 && way < farthest
               && std::ranges::none_of(bars, isAbove);
    };
    int first = nextSeen(page, sign, 1);
    // What the root divides may come first, as in "1/√2".
    while (first >= 0 && first < sign + mostAbove && page.letters[first].foot < bar.top())
        first = nextSeen(page, first, 1);
    if (first >= 0 && !isUnder(first) && takeIndex(page, sign, first))
        first = nextSeen(page, first, 1);
    if (first < 0 || !isUnder(first))
        return;
    Covered covered{{first, first + 1}, sign};
    for (int at = first; (at = nextSeen(page, at, 1)) >= 0 && isUnder(at);)
        covered.end = at + 1;
    bars.erase(found);
    const double foot = footUnder(page, covered, bar, bars, root.size);
    putInLine(root, foot);
    root.box.setRight(boxOf(page.letters, covered).left()); // a fraction has some room before it
    page.covered.push_back(covered);
}

} // namespace

void findRoots(PageLetters& page, std::vector<QRectF>& bars)
{
    // The signs of some fonts rise above the boxes of their letters, up to a bar that none within reach has.
    for (const double reach : {0.25, 1.5, 3.}) {
        for (int at = int(page.letters.size()); at-- > 0;) { // a root within another comes after its sign
            const bool isTall = page.text[at] == tallRoot;
            if ((isTall || page.text[at] == u'√')
                && std::ranges::count(page.covered, at, &Covered::root) == 0)
                takeRoot(page, at, bars, isTall ? 6 : reach);
        }
    }
    page.text.replace(tallRoot, u'√');
}

} // namespace formats
