#include "formats/pdf/letters/Underscores.h"

#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace formats {
namespace {

/// In sizes of the type: how far from its letter a "_" may begin, if that is slanted.
constexpr double widestGap = 0.25;

/// What is read for a line to write on.
constexpr QStringView toFillIn = u"____";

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

/// Whether nothing stands on a line, nor right below it, as in a fraction or a root.
bool isFree(const PageLetters& page, const QRectF& line, double size)
{
    return std::ranges::none_of(page.letters, [&](const Letter& letter) {
        const double shared =
            std::min(letter.box.right(), line.right()) - std::max(letter.box.left(), line.left());
        const double drop = (letter.foot - line.center().y()) / size;
        return !letter.box.isNull() && shared > size / 10 && drop > -0.9 && drop < 0.95;
    });
}

/// The line to write on that stands behind the letter at a place, up to `right`, as in "The sea is ____."
/// Office programs draw it in pieces, and it may be dashed. Null if there is none.
QRectF lineToFillIn(const PageLetters& page, int at, double right, const std::vector<QRectF>& bars)
{
    constexpr double shortest = 1.5, widestGap = 1, highest = 0.1, lowest = 0.35; // in sizes of the type
    constexpr double widestBetweenDashes = 0.3;
    constexpr double thickest = 1;
    const Letter& before = page.letters[at];
    const double size = before.size, slack = highest * size, left = before.box.right();
    QRectF line;
    for (const QRectF& bar : bars) {
        const double drop = bar.center().y() - before.foot;
        const bool isWithin = bar.left() > left - slack && bar.right() < right + slack;
        const bool goesOn = bar.left() < (line.isNull() ? left + widestGap * size
                                                        : line.right() + widestBetweenDashes * size);
        if (isWithin && goesOn && drop > -slack && drop < lowest * size && bar.height() < thickest)
            line |= bar;
    }
    if (line.width() < shortest * size || !isFree(page, line, size))
        return {};
    return {line.left(), before.box.top(), line.width(), before.box.height()};
}

/// Whether a sign wants something behind it, as in "7 · 8 = ____" and "Name: ____".
bool asksForMore(QChar sign)
{
    return sign == u'=' || sign == u':';
}

/// Where a sentence has such a line, the page has but blanks, from `at` on.
void findToFillIn(PageLetters& page, int at, const std::vector<QRectF>& bars)
{
    constexpr double widestGap = 3;
    int next = at;
    while (next < page.text.size() && page.text[next].isSpace() && page.text[next] != u'\r')
        ++next;
    if (next == page.text.size() || !isVisible(page.text[next]))
        return;
    const Letter &before = page.letters[at - 1], &after = page.letters[next];
    const QRectF box = lineToFillIn(page, at - 1, after.box.left(), bars);
    const bool isTooFar = after.box.left() - box.right() > widestGap * before.size;
    if (box.isNull() || (isTooFar && !asksForMore(page.text[at - 1])) || !areLevel(before.box, after.box))
        return;
    page.text[at] = u'_';
    page.spelling[at] = toFillIn.toString();
    page.letters[at] = before;
    page.letters[at].box = box;
}

/// A line that ends with one has no blank there, so its last letter stands for that, too. Diagrams have lines
/// behind single words, and frames on both sides of their titles.
void findToFillInAtEnd(PageLetters& page, int at, const std::vector<QRectF>& bars)
{
    const int start = int(page.text.lastIndexOf(u'\n', at)) + 1;
    const QStringView words = QStringView(page.text).sliced(start, at + 1 - start);
    const QRectF box = lineToFillIn(page, at, std::numeric_limits<double>::infinity(), bars);
    const bool isAskedFor = asksForMore(page.text[at]);
    if (box.isNull() || (!isAskedFor && !words.contains(u' ') && !words.back().isPunct()))
        return;
    Letter& letter = page.letters[at];
    const Letter& first = page.letters[start];
    const bool isOfFrame = std::ranges::any_of(bars, [&](const QRectF& bar) {
        const double gap = first.box.left() - bar.right();
        return gap > 0 && gap < 2 * first.size
               && std::abs(bar.center().y() - letter.foot) < 0.4 * letter.size;
    });
    if (isOfFrame && !isAskedFor)
        return;
    page.spelling.try_emplace(at, page.text[at]).first->second += u' ' + toFillIn.toString();
    letter.box |= box;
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
        if (page.text[at].isSpace() && !isFirst && isVisible(page.text[at - 1]))
            findToFillIn(page, at, bars);
        if (isLast && isVisible(page.text[at]))
            findToFillInAtEnd(page, at, bars);
    }
}

} // namespace formats
