#include "formats/pdf/Underscores.h"

#include "formats/pdf/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <algorithm>
#include <cmath>

namespace formats {
namespace {

/// In sizes of the type: how far from its letter a "_" may begin, if that is slanted.
constexpr double widestGap = 0.25;

struct Underscores
{
    QRectF box; ///< null if there are none
    QString signs;
};

/// Those between two places in a letter's line. `bars` go from the left.
Underscores underscoresBetween(double left, double right, const Letter& letter,
                               const std::vector<QRectF>& bars)
{
    const double size = letter.size, slack = size / 20;
    Underscores found;
    for (const QRectF& bar : bars) {
        if (bar.left() < left - slack || bar.right() > right + slack || !isUnderscore(bar, letter))
            continue;
        if (!found.signs.isEmpty() && bar.left() - found.box.right() > leastBlank * size)
            found.signs += u' ';
        found.signs += u'_';
        found.box |= QRectF(bar.left(), letter.box.top(), bar.width(), letter.box.height());
    }
    return found;
}

/// A longer line is one if it fills the gap between two letters.
bool fillsGap(const QRectF& bar, const Letter& before, const Letter& after)
{
    const double slack = before.size / 8;
    return std::abs(bar.left() - before.box.right()) < slack
           && std::abs(after.box.left() - bar.right()) < slack
           && std::abs(bar.center().y() - before.foot) < slack;
}

void findAtBlank(PageLetters& page, int at, const std::vector<QRectF>& bars)
{
    const Letter &before = page.letters[at - 1], &after = page.letters[at + 1];
    const double left = before.box.right(), right = after.box.left();
    auto [box, signs] = underscoresBetween(left, right, before.size < after.size ? after : before, bars);
    if (signs.isEmpty()
        && std::ranges::any_of(bars, [&](const QRectF& bar) { return fillsGap(bar, before, after); })) {
        box = {left, before.box.top(), right - left, before.box.height()};
        signs = u'_';
    }
    const double gapBefore = box.left() - left, gapAfter = right - box.right();
    const Letter& beside = gapBefore < gapAfter ? before : after;
    if (signs.isEmpty() || std::min(gapBefore, gapAfter) > widestBlank * beside.size)
        return;
    if (gapBefore < widestGap * beside.size)
        box.setLeft(left);
    if (gapAfter < leastBlank * beside.size)
        box.setRight(right);
    page.text[at] = u'_';
    page.letters[at] = beside;
    page.letters[at].box = box;
    if (signs.size() > 1)
        page.spelling[at] = signs;
}

/// The letter at a line's start or end stands for those beside it, too.
void findBeside(PageLetters& page, int at, bool isAtEnd, const std::vector<QRectF>& bars)
{
    constexpr double reach = 0.8; // in sizes of the type: two of them
    Letter& letter = page.letters[at];
    const double edge = isAtEnd ? letter.box.right() : letter.box.left(), way = reach * letter.size;
    const auto [box, signs] =
        underscoresBetween(isAtEnd ? edge : edge - way, isAtEnd ? edge + way : edge, letter, bars);
    const double gap = isAtEnd ? box.left() - edge : edge - box.right();
    if (signs.isEmpty() || gap > (isAtEnd ? widestGap : leastBlank) * letter.size)
        return;
    QString& spelling = page.spelling.try_emplace(at, page.text[at]).first->second;
    spelling = isAtEnd ? spelling + signs : signs + spelling;
    letter.box |= box;
}

} // namespace

bool isUnderscore(const QRectF& bar, const Letter& letter)
{
    constexpr double narrowest = 0.28, widest = 0.36, farthestOff = 0.05; // in sizes of the type
    const double size = letter.size;
    return bar.width() > narrowest * size && bar.width() < widest * size
           && std::abs(bar.center().y() - letter.foot) < farthestOff * size;
}

void findUnderscores(PageLetters& page, std::vector<QRectF> bars)
{
    std::ranges::sort(bars, {}, &QRectF::left);
    const int last = int(page.letters.size()) - 1;
    for (int at = 0; at <= last && !bars.empty(); ++at) {
        const bool isFirst = at == 0 || page.text[at - 1] == u'\n';
        const bool isLast = at == last || page.text[at + 1] == u'\r';
        const bool isLetter = page.text[at].isLetterOrNumber(); // the sign of a root has a line beside it
        if (isFirst && isLetter)
            findBeside(page, at, false, bars);
        if (isLast && isLetter)
            findBeside(page, at, true, bars);
        if (page.text[at] == u' ' && !isFirst && !isLast && isVisible(page.text[at - 1])
            && isVisible(page.text[at + 1]))
            findAtBlank(page, at, bars);
    }
}

} // namespace formats
