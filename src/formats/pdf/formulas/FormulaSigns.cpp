#include "formats/pdf/formulas/FormulaSigns.h"

#include <algorithm>

namespace formats {
namespace {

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
           && (openingBrackets.contains(sign) || closingBrackets.contains(sign)
               || (hasLimits(sign) && !isRelation(sign)));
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
    return (openingBrackets.contains(sign) && isMoved(1)) || (closingBrackets.contains(sign) && isMoved(-1));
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

} // namespace

bool isIntegral(QChar sign)
{
    return QStringView(u"∫∬∭∮").contains(sign);
}

bool isRelation(QChar sign)
{
    return QStringView(u"=≡≈∼≃≅∝≤≥→←↔⟶⇒⇔⇌↦↪↩").contains(sign);
}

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

void putInLine(Letter& sign, double foot)
{
    sign.foot = foot;
    sign.hang = 0;
    sign.box.setTop(foot - 0.75 * sign.size);
    sign.box.setBottom(foot + 0.2 * sign.size);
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

} // namespace formats
