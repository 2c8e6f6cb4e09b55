/*
 * Gathers Hebrew and Arabic text whose glyphs stand for several characters or for points, hands
 * its letters to PlacedText as one piece and keeps the points apart. beginActualText opens a
 * cluster, drawChar widens it by the glyphs that follow, and endActualText draws it; a glyph that
 * stands for such text by itself is drawn at once. Other text, and text that is not upright, goes
 * on to PlacedText. Boxes of letters and points are noted in drawing order, from which takePoints
 * works out at the end which letter a lone point belongs to.
 */
#include "formats/poppler/LeftwardText.h"

#include <poppler/GfxFont.h>
#include <poppler/GfxState.h>
#include <poppler/PDFDoc.h>
#include <poppler/SplashOutputDev.h>
#include <poppler/UTF.h>
#include <poppler/splash/SplashFont.h>
#include <poppler/splash/SplashPath.h>

#include <algorithm>

namespace formats {
namespace {

bool isUpright(const GfxState& state)
{
    std::array<double, 4> matrix{};
    state.getFontTransMat(&matrix[0], &matrix[1], &matrix[2], &matrix[3]);
    // Text has to run rightwards and be turned by less than 45 degrees: at 30 degrees 0.75 is more
    // than 0.25 and passes, at 60 it is the other way round. The boxes made here are level and
    // would not fit steeper text.
    return matrix[0] > 0 && matrix[0] * std::abs(matrix[3]) > std::abs(matrix[1] * matrix[2]);
}

/// Whether it is more than one plain letter, of Hebrew or Arabic.
bool isCluster(std::u32string_view text)
{
    // A point counts even by itself, but a single letter does not, nor does a Latin ligature such
    // as "fi".
    return std::ranges::any_of(text, isPoint) || (text.size() > 1 && std::ranges::any_of(text, isLeftward));
}

/// As a PDF has it.
std::string textString(std::u32string_view text)
{
    // The two bytes mark UTF-16 with the high byte first, so U+05D0 follows as 05 D0. Characters
    // beyond 16 bits become two units in QString.
    std::string bytes = "\xFE\xFF";
    for (const QChar unit : QString::fromUcs4(text.data(), int(text.size())))
        bytes += {char(unit.row()), char(unit.cell())};
    return bytes;
}

/// As high as poppler has a line that is drawn there.
QRectF boxAt(const GfxState& state, double x, double y, double width)
{
    const double size = state.getTransformedFontSize();
    const GfxFont& font = *state.getFont();
    double left = 0, base = 0, right = 0, end = 0;
    state.transform(x, y, &left, &base);
    state.transform(x + width, y, &right, &end);
    // Y grows downwards here, and a descent is usually negative: with a base of 100, a size of 10,
    // an ascent of 0.8 and a descent of -0.2, the box goes from 92 to 102.
    return {QPointF(left, base - font.getAscent() * size), QPointF(right, base - font.getDescent() * size)};
}

} // namespace

/// Of a document's fonts. Poppler keeps them for drawing.
class GlyphOutlines : public SplashOutputDev
{
public:
    explicit GlyphOutlines(PDFDoc& document) : SplashOutputDev(splashModeMono1, 4, false, paper.data())
    {
        startDoc(&document);
    }

    /// From the left to the right end of a glyph's ink, counted from where it is drawn; none if the file
    /// lacks its font.
    std::optional<std::pair<double, double>> inkOf(GfxState& state, CharCode code)
    {
        Ref file{};
        if (!state.getFont()->getEmbeddedFontID(&file))
            return {};
        doUpdateFont(&state);
        SplashFont* font = getCurrentFont();
        const std::unique_ptr<SplashPath> path(font ? font->getGlyphPath(int(code)) : nullptr);
        if (!path || path->getLength() == 0)
            return {};
        std::pair ink(std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest());
        for (int index = 0; index < path->getLength(); ++index) {
            double x = 0, y = 0;
            unsigned char flags = 0;
            path->getPoint(index, &x, &y, &flags);
            ink = {std::min(ink.first, x), std::max(ink.second, x)};
        }
        return ink;
    }

private:
    static inline std::array<unsigned char, 4> paper{};
};

LeftwardText::Cluster::Cluster(std::u32string shown) : text(std::move(shown))
{
    for (const char32_t character : text) {
        // A point belongs to the letter before it in reading order. One that comes before any
        // letter gets index 0, as the maximum keeps the subtraction from wrapping around.
        if (isPoint(character))
            points.emplace_back(character, std::max<size_t>(letters.size(), 1) - 1);
        else
            letters.push_back(character);
    }
    // Letters are kept from left to right, so a purely leftward text is turned round and the
    // owners with it: of two letters, owner 0 becomes 2 - 1 - 0 = 1. Text mixed with other
    // characters keeps its order. all_of also holds for no letters, where the owners would wrap
    // around, hence the first test.
    if (!letters.empty() && std::ranges::all_of(letters, isLeftward)) {
        std::ranges::reverse(letters);
        for (auto& [point, owner] : points)
            owner = letters.size() - 1 - owner;
    }
}

void LeftwardText::Cluster::add(double start, double end, double y)
{
    // The glyph of a point takes no room, and is drawn from anywhere.
    if (right <= left) {
        // An extent without width is replaced rather than widened: after a point at 5, a letter
        // from 10 to 16 gives 10 to 16, not 5 to 16. The base line comes from the same glyph.
        left = start;
        right = end;
        base = y;
    } else if (end > start) {
        left = std::min(left, start);
        right = std::max(right, end);
    }
}

LeftwardText::LeftwardText(PDFDoc& document) : m_document(document) {}

LeftwardText::~LeftwardText() = default;

void LeftwardText::drawChar(GfxState* state, double x, double y, double dx, double dy, double originX,
                            double originY, CharCode code, int byteCount, const Unicode* characters,
                            int count)
{
    // PlacedText gets the whole text back as if it had begun there. The cluster must be gone by
    // then, so that this glyph takes the ordinary way below and endActualText closes the text in
    // PlacedText, too.
    if (m_cluster && !isUpright(*state)) {
        const GooString text(textString(m_cluster->text));
        m_cluster.reset();
        PlacedText::beginActualText(state, &text);
    }
    if (m_cluster) {
        m_cluster->byteCount += byteCount;
        return add(*m_cluster, *state, x, y, dx, code);
    }
    std::u32string text(characters, characters + count);
    // Plain letters are noted as well, since a lone point may belong to one of them.
    if (text.size() == 1 && isLeftward(text.front()))
        m_letters.push_back(boxAt(*state, x, y, dx));
    if (!isCluster(text) || !isUpright(*state))
        return PlacedText::drawChar(state, x, y, dx, dy, originX, originY, code, byteCount, characters,
                                    count);
    Cluster cluster(std::move(text));
    cluster.byteCount = byteCount;
    add(cluster, *state, x, y, dx, code);
    draw(*state, cluster);
}

void LeftwardText::beginActualText(GfxState* state, const GooString* text)
{
    Unicode* characters = nullptr;
    const int count = TextStringToUCS4(text->toStr(), &characters);
    std::u32string shown(characters, characters + count);
    gfree(characters);
    if (isCluster(shown))
        m_cluster.emplace(std::move(shown));
    else
        PlacedText::beginActualText(state, text);
}

void LeftwardText::endActualText(GfxState* state)
{
    // Without a cluster, the text was left to PlacedText, which needs the matching end. Emptying
    // m_cluster here keeps later glyphs from being added to a finished text.
    const std::optional<Cluster> cluster = std::exchange(m_cluster, {});
    if (!cluster)
        PlacedText::endActualText(state);
    else if (cluster->byteCount > 0) // or there may be no font
        draw(*state, *cluster);
}

void LeftwardText::add(Cluster& cluster, GfxState& state, double x, double y, double width, CharCode code)
{
    // Letters are measured by the room they take. Points alone may take none, so their ink has to
    // tell where they are.
    if (!cluster.letters.empty())
        return cluster.add(x, x + width, y);
    if (!m_outlines)
        m_outlines = std::make_unique<GlyphOutlines>(m_document);
    // Most fonts draw a point to the right, to stand in the middle of its letter.
    const double usualReach = 0.33 * state.getFontSize();
    // Without an outline, both ends are the same, and the point gets a place but no width: at size
    // 12, 3.96 to the right of x.
    const auto [left, right] = m_outlines->inkOf(state, code).value_or(std::pair(usualReach, usualReach));
    cluster.add(x + left, x + right, y);
}

void LeftwardText::draw(GfxState& state, const Cluster& cluster)
{
    const double width = cluster.right - cluster.left;
    if (!cluster.letters.empty()) {
        PlacedText::drawChar(&state, cluster.left, cluster.base, width, 0, 0, 0, 0, cluster.byteCount,
                             cluster.letters.data(), int(cluster.letters.size()));
        m_letters.push_back(boxAt(state, cluster.left, cluster.base, width));
    }
    // Letters are taken to be equally wide: in a cluster from 100 to 112 with two of them, a point
    // of owner 1 gets 106 to 112. Without letters, the points share the whole width.
    const double share = width / double(std::max<size_t>(cluster.letters.size(), 1));
    for (const auto& [character, owner] : cluster.points) {
        const double left = cluster.left + double(owner) * share;
        // The letters of this cluster are noted already, so next - 1 is the letter drawn last and
        // next the one still to come. That one may not exist until more is drawn, which is why
        // lone points are settled in takePoints.
        m_points.push_back({.letter = {.character = character,
                                       .box = boxAt(state, left, cluster.base, share),
                                       .size = state.getTransformedFontSize()},
                            .font = QByteArray::fromStdString(state.getFont()->getName().value_or("")),
                            .next = m_letters.size(),
                            .isAlone = cluster.letters.empty()});
    }
}

std::vector<LeftwardText::Point> LeftwardText::takePoints()
{
    constexpr int fewest = 5;
    const auto letterOf = [this](const Point& point, bool isDrawnBefore) {
        // For a point before the first letter, 0 - 1 becomes a huge index, which the next line
        // turns into an empty box. A letter further away than the size of the type, as on another
        // line, is no match either.
        const size_t at = point.next - (isDrawnBefore ? 0 : 1); // may wrap around
        const QRectF box = at < m_letters.size() ? m_letters[at] : QRectF();
        const QPointF way = box.center() - point.letter.box.center();
        const bool isNear = std::abs(way.x()) < point.letter.size && std::abs(way.y()) < point.letter.size;
        return isNear ? box : QRectF();
    };
    // Programs draw each point right before its letter, or right after. Where the ink leaves no doubt, it
    // shows which.
    std::array<int, 2> counts{};
    for (const Point& point : m_points) {
        const auto isAtLetter = [&](bool isDrawnBefore) {
            const QRectF box = letterOf(point, isDrawnBefore);
            const double middle = point.letter.box.center().x();
            return box.left() < middle && middle < box.right();
        };
        // Points whose middle lies within both neighbours or neither say nothing about the order
        // and are not counted.
        if (point.isAlone && isAtLetter(false) != isAtLetter(true))
            ++counts[isAtLetter(true) ? 1 : 0];
    }
    const bool areDrawnBefore = counts[1] > counts[0];
    // One order has to win clearly, or the boxes stay as drawn: 9 against 2 is enough, 8 against 2
    // is not, nor is 4 against 0.
    if (counts[areDrawnBefore] >= fewest && counts[areDrawnBefore] > 4 * counts[!areDrawnBefore]) {
        for (Point& point : m_points) {
            // Points that came with their letters already have their share of the width. Lone ones
            // take the letter's left and right ends but keep their own height, and those without a
            // letter nearby stay put.
            const QRectF box = point.isAlone ? letterOf(point, areDrawnBefore) : QRectF();
            if (!box.isNull()) {
                point.letter.box.setLeft(box.left());
                point.letter.box.setRight(box.right());
            }
        }
    }
    return std::move(m_points);
}

} // namespace formats
