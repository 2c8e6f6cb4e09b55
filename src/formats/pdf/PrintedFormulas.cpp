#include "formats/pdf/PrintedFormulas.h"

#include "formats/pdf/Spelling.h"
#include "formats/pdf/UprightLetters.h"
#include "formats/text/Script.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <QRegularExpression>

#include <algorithm>
#include <climits>
#include <functional>
#include <limits>
#include <optional>
#include <span>

namespace formats {
namespace {

using Side = Fraction::Side;

constexpr QStringView opening = u"([{|∥", closing = u")]}|∥";
constexpr QChar tallRoot = u'⎷';   ///< of which this is the lowest piece
constexpr double barHeight = 0.25; ///< above the foot of its line, in sizes of the type

/// The second half of a character has no place of its own.
bool isSeen(const PageLetters& page, int at)
{
    const Letter& letter = page.letters[at];
    return !letter.box.isNull() && letter.turns == 0 && isVisible(page.text[at])
           && !page.text[at].isLowSurrogate();
}

/// The letter seen next before `at`, or after it; -1 if there is none.
int nextSeen(const PageLetters& page, int at, int step)
{
    do
        at += step;
    while (at >= 0 && at < int(page.letters.size()) && !isSeen(page, at));
    return at < int(page.letters.size()) ? at : -1;
}

bool isIntegral(QChar sign)
{
    return QStringView(u"∫∬∭∮").contains(sign);
}

/// Whether a word above it may say in which way it is meant.
bool isRelation(QChar sign)
{
    return QStringView(u"=≡≈∼≃≅∝≤≥→←↔⟶⇒⇔⇌↦↪↩").contains(sign);
}

QRectF boxOf(std::span<const Letter> letters, TextExtent extent)
{
    QRectF box;
    for (int at = extent.start; at < extent.end; ++at)
        box |= letters[at].box;
    return box;
}

/// For a sign that TeX hangs from above.
void putInLine(Letter& sign, double foot)
{
    sign.foot = foot;
    sign.hang = 0;
    sign.box.setTop(foot - 0.75 * sign.size);
    sign.box.setBottom(foot + 0.2 * sign.size);
}

/// How far TeX hangs a sign above its line where the file lacks the font, in sizes of the type, from each of
/// these codes on.
constexpr std::pair<quint32, double> hangingSigns[] = {
    {0x00, 0.81}, {0x0C, 0},    {0x0E, 0.81}, {0x10, 1.11}, {0x12, 1.41}, {0x20, 1.71},
    {0x2E, 1.11}, {0x30, 0},    {0x44, 1.11}, {0x46, 0.75}, {0x47, 0.95}, {0x48, 0.81},
    {0x49, 1.36}, {0x4A, 0.75}, {0x4B, 0.95}, {0x4C, 0.75}, {0x4D, 0.95}, {0x4E, 0.75},
    {0x4F, 0.95}, {0x50, 0.75}, {0x52, 0.81}, {0x53, 0.75}, {0x58, 0.95}, {0x5A, 1.36},
    {0x5B, 0.95}, {0x60, 0.75}, {0x61, 0.95}, {0x62, 0},    {0x68, 1.11}, {0x70, 0}};

double hangOf(quint32 code)
{
    return std::prev(std::ranges::upper_bound(hangingSigns, code, {}, &std::pair<quint32, double>::first))
        ->second;
}

/// Whether it is a sum or a bracket, in a font that may have such signs in larger type than their lines.
bool mayBeEnlarged(const PageLetters& page, int at)
{
    const int font = page.letters[at].font;
    const QChar sign = page.text[at];
    return font >= 0
           && (isBitmapFont(page.fonts[font]) || page.fonts[font] == "OpenSymbol"
               || isSymbolFont(page.fonts[font]))
           && (opening.contains(sign) || closing.contains(sign) || (hasLimits(sign) && !isRelation(sign)));
}

/// The letter next to an enlarged sign whose line it stands in; null if there is none.
const Letter* letterInLine(const PageLetters& page, int sign, int step)
{
    constexpr int farthest = 60; // letters, as of a fraction between large brackets
    const Letter& large = page.letters[sign];
    for (int at = sign; (at = nextSeen(page, at, step)) >= 0 && std::abs(at - sign) < farthest;) {
        const Letter& letter = page.letters[at];
        const double drop = large.foot - letter.foot, excess = large.size - letter.size;
        if (!mayBeEnlarged(page, at) && excess > -0.1 * letter.size && drop > -0.1 * letter.size
            && drop < 0.1 * letter.size + 0.35 * excess)
            return &letter;
    }
    return nullptr;
}

/// Whether what a bracket holds begins or ends above or below its line, as rows and fractions do.
bool holdsRows(const PageLetters& page, int bracket)
{
    const auto isMoved = [&](int step) {
        const Letter& own = page.letters[bracket];
        int at = bracket;
        do // past indices
            at = nextSeen(page, at, step);
        while (at >= 0 && page.letters[at].size < 0.85 * own.size);
        const double way = at < 0 ? 0 : std::abs(page.letters[at].foot - own.foot) / own.size;
        return way > 0.2 && way < 4;
    };
    const QChar sign = page.text[bracket];
    return (opening.contains(sign) && isMoved(1)) || (closing.contains(sign) && isMoved(-1));
}

void fitIntoLine(PageLetters& page, int sign)
{
    const Letter *before = letterInLine(page, sign, -1), *after = letterInLine(page, sign, 1);
    const Letter* beside = !before || (after && after->size > before->size) ? after : before;
    if (!beside)
        return;
    Letter& large = page.letters[sign];
    const double excess = large.size / beside->size - 1;
    if (excess > 0.01 || std::abs(large.foot - beside->foot) > 0.01 * beside->size) {
        large.size = beside->size;
        large.foot = beside->foot;
        large.box.setTop(beside->box.top());
        large.box.setBottom(beside->box.bottom());
    }
    if (excess > 0.3 || holdsRows(page, sign))
        page.largeSigns.insert(sign);
}

bool hangsSigns(const QString& font)
{
    return font.contains("CMEX") || font.contains("Extension");
}

/// A tall bracket or line, of which each piece is drawn by itself.
struct TallSign
{
    QStringView pieces; ///< the uppermost first
    QChar sign;
    double lowest; ///< how high the last piece is, in sizes of the type
};

constexpr TallSign tallSigns[] = {{u"⎛⎜⎝", u'(', 1.8}, {u"⎞⎟⎠", u')', 1.8},   {u"⎡⎢⎣", u'[', 1.8},
                                  {u"⎤⎥⎦", u']', 1.8}, {u"⎧⎪⎨⎩{", u'{', 0.9}, {u"⎫⎪⎬⎭}", u'}', 0.9},
                                  {u"|", u'|', 0.6},   {u"∥", u'∥', 0.6},     {u"‖", u'‖', 0.6}};

/// The pieces that begin at `first` become one sign. Whether there are any. They hang from where the font
/// puts them, or stand on it.
bool joinPieces(PageLetters& page, int first, bool areHanging)
{
    const auto tall = std::ranges::find(tallSigns, page.text[first],
                                        [](const TallSign& each) { return each.pieces.front(); });
    if (tall == std::end(tallSigns))
        return false;
    const Letter top = page.letters[first];
    double lowest = top.foot;
    for (int at = first; (at = nextSeen(page, at, 1)) >= 0 && tall->pieces.contains(page.text[at])
                         && std::abs(page.letters[at].box.left() - top.box.left()) < 0.1
                         && page.letters[at].foot > lowest;) {
        lowest = page.letters[at].foot;
        page.text[at] = wordJoiner;
        page.letters[at] = {};
    }
    page.text[first] = tall->sign;
    const bool isOfSymbols = isSymbolFont(page.fonts[top.font]); // whose pieces all have the same height
    const double reach = areHanging ? tall->lowest : isOfSymbols ? -0.63 : -0.83 * tall->lowest;
    putInLine(page.letters[first], (top.foot + lowest + reach * top.size) / 2 + barHeight * top.size);
    return true;
}

/// Those of fonts for formulas stand in their lines.
void findLargeBracket(PageLetters& page, int at)
{
    constexpr QStringView firstPieces = u"⎛⎞⎡⎤⎧⎫";
    const int next = nextSeen(page, at, 1);
    const bool isInPieces = firstPieces.contains(page.text[at]) && next >= 0
                            && page.letters[next].foot > page.letters[at].foot && joinPieces(page, at, false);
    if (isInPieces)
        fitIntoLine(page, at);
    if (isInPieces || holdsRows(page, at))
        page.largeSigns.insert(at);
}

/// TeX makes "⋮" and "⋱" of three dots.
void joinDots(PageLetters& page, int first)
{
    const auto next = [&](int at) { return at < 0 ? -1 : nextSeen(page, at, 1); };
    const int before = nextSeen(page, first, -1), second = next(first), third = next(second);
    const int after = next(third);
    const double step = second < 0 ? 0 : page.letters[second].box.left() - page.letters[first].box.left();
    const auto isBelow = [&](int at, int other) {
        const Letter &dot = page.letters[at], &above = page.letters[other];
        return page.text[at] == u'.' && std::abs(dot.box.left() - above.box.left() - step) < 0.1
               && dot.foot > above.foot && dot.foot < above.foot + dot.size / 2;
    };
    const bool isLonger = (before >= 0 && page.text[before] == u'.' && isBelow(first, before))
                          || (after >= 0 && isBelow(after, third)); // as a dotted rule
    const bool isSteep = step > -0.1 && step < page.letters[first].size / 2;
    if (third < 0 || isLonger || !isSteep || !isBelow(second, first) || !isBelow(third, second))
        return;
    page.text[first] = step < 0.1 ? u'⋮' : u'⋱';
    page.letters[third].box.setLeft(page.letters[first].box.left());
    page.letters[first] = page.letters[third];
    for (const int dot : {second, third}) {
        page.text[dot] = wordJoiner;
        page.letters[dot] = {};
    }
}

/// TeX makes long arrows and other signs of short ones and lines that overlap, and the bonds between atoms of
/// dashes above each other.
void joinOverlapping(PageLetters& page, int first)
{
    static constexpr std::pair<QStringView, QChar> wholes[] = {
        {u"↽⇀", u'⇌'}, {u"←→", u'↔'}, {u"⇐⇒", u'⇔'}, {u",→", u'↪'}, {u"˓→", u'↪'},
        {u"↩→", u'↪'}, {u"←-", u'↩'}, {u"←˒", u'↩'}, {u"→", u'→'},  {u"←", u'←'},
        {u"⇒", u'⇒'},  {u"⇐", u'⇐'},  {u"∼=", u'≅'}, {u"|=", u'⊨'}, {u"▷◁", u'⋈'}};
    static constexpr QStringView pieces = u"−=←→⇐⇒↽⇀–,-˓˒∼|▷◁↩", bonds = u"–=≡";
    constexpr double leastOverlap = 0.05; // in sizes of the type
    if (!pieces.contains(page.text[first]))
        return;
    Letter whole = page.letters[first];
    double highest = whole.foot, lowest = whole.foot;
    QString signs(page.text[first]);
    std::vector<int> rest;
    for (int at = first; (at = nextSeen(page, at, 1)) >= 0 && pieces.contains(page.text[at]);) {
        const Letter& letter = page.letters[at];
        if (letter.box.left() > whole.box.right() - leastOverlap * whole.size
            || std::abs(letter.foot - whole.foot) > whole.size / 2)
            break;
        whole.box |= letter.box;
        highest = std::min(highest, letter.foot);
        lowest = std::max(lowest, letter.foot);
        signs += page.text[at];
        rest.push_back(at);
    }
    const auto sign = std::ranges::find_if(wholes, [&](const auto& each) {
        return std::ranges::all_of(each.first, [&](QChar piece) { return signs.contains(piece); });
    });
    const bool isBond = highest < lowest && signs.size() <= bonds.size() && signs.count(u'–') == signs.size()
                        && whole.box.width() < page.letters[first].box.width() + 0.1;
    if (!isBond && (rest.empty() || sign == std::end(wholes)))
        return;
    whole.foot = (highest + lowest) / 2;
    page.text[first] = isBond ? bonds[signs.size() - 1] : sign->second;
    page.letters[first] = whole;
    for (const int at : rest) {
        page.text[at] = wordJoiner;
        page.letters[at] = {};
        page.spelling.erase(at); // several lines may share a blank
    }
}

void extend(TextExtent& extent, TextExtent by)
{
    extent.start = std::min(extent.start, by.start);
    extent.end = std::max(extent.end, by.end);
}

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
    const auto isUnder = [&](int at) {
        constexpr double farthest = 4;
        const Letter& letter = page.letters[at];
        const double middle = letter.box.center().x(), way = letter.foot - bar.top();
        const auto isAbove = [&](const QRectF& other) { // as that of a fraction with the root in it
            return other.left() < bar.left() - 1 && other.right() > middle && other.top() > bar.top()
                   && other.top() < letter.foot;
        };
        return middle > bar.left() && middle < bar.right() && way > 0 && way < farthest * root.size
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

std::vector<int> placesOf(const Side& side)
{
    std::vector<int> places;
    for (const TextExtent piece : side.pieces) {
        for (int at = piece.start; at < piece.end; ++at)
            places.push_back(at);
    }
    return places;
}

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
        const bool isMeant =
            above == last ? isVariable || !isInWord(covered) : hasNeighbour(covered, foot(*nearest), size);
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

    /// Whether a letter beside them stands on their foot, or is their index.
    bool hasNeighbour(TextExtent letters, double foot, double size) const
    {
        const auto isLevel = [&](int at) {
            return at >= 0 && std::abs(m_page.letters[at].foot - foot) < 0.3 * size;
        };
        return isLevel(nextSeen(m_page, letters.start, -1)) || isLevel(nextSeen(m_page, letters.end - 1, 1));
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

    /// The row next to the bar, with its powers and the fractions within it.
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
        return side;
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
        const int largest = std::ranges::max(placesOf(side), {}, rank);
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
            const bool isLargeSign = !m_page.text[at].isLetterOrNumber() && letter.size > 1.7 * side.size;
            size = std::max({size, above.size, below.size, isInLine && !isLargeSign ? letter.size : 0});
        }
        return size;
    }

    /// The box of a side's letters; null if they are not those of one part.
    QRectF boxOf(const Side& side, const QRectF& bar) const
    {
        QRectF box;
        for (const int at : placesOf(side)) {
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

    /// Whether a letter of this size stands in the line of a fraction with this bar.
    bool hasLetterBeside(const QRectF& bar, double size) const
    {
        return std::ranges::any_of(m_letters, [&](int at) {
            const QRectF& box = m_page.letters[at].box;
            const double fall = foot(at) - bar.center().y();
            const double gap = std::max(bar.left() - box.right(), box.left() - bar.right());
            return fall > 0.1 * size && fall < size / 2 && gap > 0 && gap < size
                   && m_page.letters[at].size > 0.9 * size;
        });
    }

    /// Whether a fraction is all that stands above or below the bar of another.
    bool isInOther(const QRectF& bar, double size) const
    {
        return std::ranges::any_of(m_bars, [&](const QRectF& other) {
            const double way = std::abs(other.center().y() - bar.center().y());
            return std::abs(other.center().x() - bar.center().x()) < 0.1 * size && other.width() > bar.width()
                   && way > 0.6 * size && way < 2.5 * size && hasLetterBeside(other, size);
        });
    }

    /// The size of the type that stands in the line of a fraction, but apart from it, as other cells do; 0 if
    /// there is none that is up to half as large again.
    double sizeInRow(const QRectF& bar, double size) const
    {
        double nearest = std::numeric_limits<double>::infinity(), found = 0;
        for (const int at : m_letters) {
            const Letter& letter = m_page.letters[at];
            const double fall = (letter.foot - bar.center().y()) / letter.size;
            const double gap = std::max(bar.left() - letter.box.right(), letter.box.left() - bar.right());
            if (fall > 0.1 && fall < 0.5 && gap > 0 && gap < nearest && letter.size < 1.6 * size) {
                nearest = gap;
                found = letter.size;
            }
        }
        return found;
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
        if (size == 0 && isInOther(bar, largest))
            size = largest;
        else if (size == 0 && isAlone(fraction))
            size = std::max(largest, sizeInRow(bar, largest));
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

/// An arrow over letters is drawn before them. It may be wider, and an index stands behind both.
void findArrowsOver(PageLetters& page)
{
    constexpr std::pair<QChar, QChar> marks[] = {{u'→', u'\u20D7'}, {u'←', u'\u20D6'}, {u'↔', u'\u20E1'}};
    constexpr double mostSlack = 0.15; // of letters that slant, in sizes of the type
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const auto mark = std::ranges::find(marks, page.text[at], &std::pair<QChar, QChar>::first);
        if (mark == std::end(marks) || !isSeen(page, at))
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
    return isSum ? row.start > sign.start && std::abs(left - large.right()) < size / 5 && way > 0.15
                       && way < 0.85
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
        isPair && !limits.areBelow ? highest + lowest > 1
                                   : highest > 1.6 || (highest < 0 && highest > -smallReach);
    if (hasLimits(character) && !isRelation(character) && hangs)
        limits.foot += (isSum ? 0.95 : 1.35) * large.size;
    return limits;
}

std::vector<Limits> limitsOn(const PageLetters& page)
{
    static const QRegularExpression signs(R"([∑∏∐∫∬∭∮⋃⋂⋁⋀⨁⨂⨀⨄⨆]|[)\]}⌋⌉⟩|∥]|−*[=≡≈∼≃≅∝≤≥→↔⟶⇒⇔⇌↦↪↩]|←−*|)"
                                          R"((?<!\pL)(?:arg *|lim *)?(lim|max|min|sup|inf))");
    constexpr QStringView closing = u")]}⌋⌉⟩|∥";
    std::vector<Limits> all;
    for (const auto& match : signs.globalMatch(page.text)) {
        const int start = int(match.capturedStart());
        if (!isSeen(page, start) || (closing.contains(page.text[start]) && !page.largeSigns.contains(start)))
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
        if (std::abs(letter.foot - script.foot) > script.size || gap > widestGap * script.size)
            break;
        if (script.size < 0.85 * letter.size)
            return at;
    }
    return last;
}

/// Puts what stands beyond a brace behind what the brace stretches over. TeX draws it in four pieces, between
/// the two. `bars` are those of fractions; what is braced within one stays as it is.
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
            const bool isWithin = std::ranges::any_of(page.fractions, [&](const Fraction& fraction) {
                return fraction.bar == bar && base.contains(fraction.above.start);
            });
            return !isWithin && bar.left() < box.right() && bar.right() > box.left() && way > 0
                   && way < box.height();
        };
        if (!isInMiddle(base) || std::ranges::any_of(bars, isAtBar))
            continue;
        page.limits.push_back({base, isBelow ? TextExtent() : name, isBelow ? name : TextExtent(),
                               flat.letters[isBelow ? before : after].foot, true});
        page.covered.push_back({base});
    }
}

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

/// The rows behind the large bracket at `bracket`. TeX draws one after the other. `letters` have the parts of
/// fractions and sums in their lines.
BracketedRows rowsBehind(const PageLetters& page, const std::vector<Letter>& letters, int bracket)
{
    constexpr int longest = 2000; // characters
    constexpr double leastPitch = 0.8, widestPitch = 4;
    const qsizetype kind = opening.indexOf(page.text[bracket]);
    const Letter& large = letters[bracket];
    BracketedRows found{bracket};
    double foot = 0, size = large.size; // of the latest row, which may be in smaller type
    int depth = 0;                      // of large brackets within the rows
    for (int last = bracket, at = bracket; (at = nextSeen(page, at, 1)) >= 0 && at < bracket + longest
                                           && letters[at].box.left() > large.box.left();
         last = at) {
        const Letter& letter = letters[at];
        const bool isLarge = page.largeSigns.contains(at);
        if (isLarge && depth == 0 && page.text[at] == closing[kind]) {
            found.closing = std::abs(letter.foot - large.foot) < large.size / 2 ? at : -1;
            break;
        }
        const double fall = (letter.foot - foot) / size;
        if (found.rows.empty()
            || (depth == 0 && fall > leastPitch && fall < widestPitch
                && letter.box.left() < letters[last].box.right())) {
            found.rows.push_back({at, at});
            foot = letter.foot;
            size = letter.size;
        } else if (depth == 0 && std::abs(fall) > 0.65) {
            break;
        }
        found.rows.back().end = at + 1;
        if (isLarge && page.text[at] != u'|' && page.text[at] != u'∥')
            depth += opening.contains(page.text[at]) ? 1 : closing.contains(page.text[at]) ? -1 : 0;
    }
    if (found.rows.size() < 2 || !(found.closing >= 0 || page.text[bracket] == u'{'))
        found.rows.clear();
    return found;
}

std::vector<BracketedRows> rowsOn(const PageLetters& page)
{
    std::vector<BracketedRows> all;
    if (std::ranges::any_of(page.text, runsLeftward)) // whose letters come in another order
        return all;
    std::vector<Letter> letters;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        if (!isSeen(page, at) || !page.largeSigns.contains(at) || !opening.contains(page.text[at]))
            continue;
        if (letters.empty()) {
            letters = page.letters;
            layFlat(letters, page);
        }
        if (const BracketedRows found = rowsBehind(page, letters, at); !found.rows.empty())
            all.push_back(found);
    }
    return all;
}

/// What seems to be a blank behind the sign of a matrix's entry is none, as in "−sin θ".
void closeSigns(PageLetters& page, TextExtent row)
{
    for (int at = row.start; at < row.end; ++at) {
        const int before = nextSeen(page, at, -1), after = nextSeen(page, at, 1);
        if (page.text[at] != u'−' || before < 0 || after < 0 || page.text[at + 1] != u' ')
            continue;
        Letter& sign = page.letters[at];
        const double gap = page.letters[after].box.left() - sign.box.right();
        if (at == row.start || sign.box.left() - page.letters[before].box.right() > gap + sign.size / 2) {
            page.text[at + 1] = wordJoiner;
            sign.box.setRight(page.letters[after].box.left());
        }
    }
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
void layInLine(std::vector<Letter>& letters, const Side& side, const Fraction& fraction, double left)
{
    QRectF box;
    for (const TextExtent piece : side.pieces)
        box |= boxOf(letters, piece);
    if (box.width() <= 0)
        return;
    const double narrower = fraction.bar.width() / 2 / box.width(), larger = fraction.size / side.size;
    const double foot = fraction.bar.center().y() + barHeight * fraction.size;
    for (const int at : placesOf(side)) {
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

/// Whether the number of an item stands right before what is drawn before it.
bool isLate(const PageLetters& page, TextExtent number)
{
    constexpr double highest = 0.95; // as a root's sign that hangs from its bar, in sizes of the type
    constexpr double leastPitch = 1.15, widestGap = 2;
    const Letter &first = page.letters[number.start], &last = page.letters[number.end - 1];
    const auto wayTo = [&](int at) { return std::abs(page.letters[at].foot - last.foot) / last.size; };
    const auto gapTo = [&](int at) { return (page.letters[at].box.left() - last.box.right()) / last.size; };
    const auto isBehind = [&](int at) {
        return at >= 0 && wayTo(at) < highest && page.letters[at].box.center().x() > last.box.right();
    };
    double gap = widestGap;
    int before = nextSeen(page, number.start, -1);
    for (; isBehind(before); before = nextSeen(page, before, -1))
        gap = std::min(gap, gapTo(before));
    const bool isBelowBar = // and no number, but a letter
        before >= 0 && wayTo(before) < leastPitch
        && first.box.left() - page.letters[before].box.right() < last.size;
    const int next = nextSeen(page, number.end - 1, 1);
    return gap < widestGap && !isBelowBar && !(isBehind(next) && gapTo(next) < gap);
}

std::vector<TextExtent> lateNumbersOn(const PageLetters& page)
{
    static const QRegularExpression number( // and no "V" or "X", which mostly are letters
        R"((?<!\S)(\(?(\d{1,3}|[A-Za-z]|[ivxIVX]{1,4})[.)]|I{1,3}|I[VX]|VI{1,3})(?!\S))");
    std::vector<TextExtent> found;
    if (std::ranges::any_of(page.text, runsLeftward)) // whose letters come in another order
        return found;
    for (const auto& match : number.globalMatch(page.text)) {
        const TextExtent extent{int(match.capturedStart()), int(match.capturedEnd())};
        if (isSeen(page, extent.start) && isSeen(page, extent.end - 1) && isLate(page, extent))
            found.push_back(extent);
    }
    return found;
}

/// Keeps the numbers of items out of their formulas for as long as it lives.
class WithoutNumbers
{
public:
    WithoutNumbers(std::vector<Letter>& letters, const std::vector<TextExtent>& numbers) : m_letters(letters)
    {
        for (const TextExtent number : numbers) {
            for (int at = number.start; at < number.end; ++at)
                m_taken.emplace_back(at, std::exchange(letters[at], {}));
        }
    }
    ~WithoutNumbers()
    {
        for (const auto& [at, letter] : m_taken)
            m_letters[at] = letter;
    }
    Q_DISABLE_COPY_MOVE(WithoutNumbers)

private:
    std::vector<Letter>& m_letters;
    std::vector<std::pair<int, Letter>> m_taken;
};

} // namespace

bool hasLimits(QChar sign)
{
    return QStringView(u"∑∏∐∫∬∭∮⋃⋂⋁⋀⨁⨂⨀⨄⨆").contains(sign) || isRelation(sign);
}

bool takesScripts(QChar sign)
{
    return QStringView(u"|∥∞∇∂□⊕⊗←⊢⊨⊩").contains(sign) || hasLimits(sign);
}

bool isForFormulas(const QString& font)
{
    return font.contains("Math");
}

bool isSymbolFont(const QString& font)
{
    return font.startsWith("Symbol");
}

void putSignsInLine(PageLetters& page, const std::vector<quint32>& codes)
{
    for (int at = 0; at < int(page.letters.size()); ++at) {
        Letter& letter = page.letters[at];
        if (!isSeen(page, at))
            continue;
        if (page.text[at] == u'.')
            joinDots(page, at);
        joinOverlapping(page, at);
        const bool isInTexsOrder = letter.font >= 0 && hangsSigns(page.fonts[letter.font]);
        if (letter.font >= 0 && !isInTexsOrder
            && (isForFormulas(page.fonts[letter.font]) || isSymbolFont(page.fonts[letter.font])))
            findLargeBracket(page, at);
        if (mayBeEnlarged(page, at))
            fitIntoLine(page, at);
        if (letter.hang == 0 && !isInTexsOrder)
            continue;
        page.largeSigns.insert(at);
        const double drop = letter.hang != 0 ? letter.hang : hangOf(codes[at]);
        if (!joinPieces(page, at, true) && drop > 0)
            putInLine(letter, letter.foot + drop * letter.size);
        if (isIntegral(page.text[at])) // whose upper limit has some room before it
            letter.box.setRight(letter.box.right() + 0.2 * letter.size);
    }
}

void findFormulaParts(PageLetters& page, std::vector<QRectF> bars)
{
    page.lateNumbers = lateNumbersOn(page);
    const WithoutNumbers formulas(page.letters, page.lateNumbers);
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
    findArrowsOver(page);
    page.limits = limitsOn(page);
    const std::vector<QRectF> allBars = bars;
    if (!bars.empty()) {
        BarReader reader(page);
        page.fractions = reader.findFractions(bars);
        for (Limits& limits : page.limits)
            joinFractions(limits, page.fractions);
        for (const QRectF& bar : bars) {
            if (const Covered covered = reader.besideLine(bar, bars); covered.length() > 0)
                page.covered.push_back(covered);
        }
    }
    findBraces(page, allBars);
    page.rows = rowsOn(page);
    for (const BracketedRows& matrix : page.rows)
        std::ranges::for_each(matrix.rows, std::bind_front(closeSigns, std::ref(page)));
}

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
