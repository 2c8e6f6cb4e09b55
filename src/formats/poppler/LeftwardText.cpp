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
    return matrix[0] > 0 && matrix[0] * std::abs(matrix[3]) > std::abs(matrix[1] * matrix[2]);
}

/// Whether it is more than one plain letter, of Hebrew or Arabic.
bool isCluster(std::u32string_view text)
{
    return std::ranges::any_of(text, isPoint) || (text.size() > 1 && std::ranges::any_of(text, isLeftward));
}

/// As a PDF has it.
std::string textString(std::u32string_view text)
{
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
        if (isPoint(character))
            points.emplace_back(character, std::max<size_t>(letters.size(), 1) - 1);
        else
            letters.push_back(character);
    }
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
        left = start;
        right = end;
        base = y;
    } else if (end > start) {
        left = std::min(left, start);
        right = std::max(right, end);
    }
}

LeftwardText::LeftwardText(PDFDoc& document)
    : TextOutputDev(nullptr, false, 0, false, false), m_document(document)
{}

LeftwardText::~LeftwardText() = default;

void LeftwardText::drawChar(GfxState* state, double x, double y, double dx, double dy, double originX,
                            double originY, CharCode code, int byteCount, const Unicode* characters,
                            int count)
{
    if (m_cluster && !isUpright(*state)) {
        const GooString text(textString(m_cluster->text));
        m_cluster.reset();
        TextOutputDev::beginActualText(state, &text);
    }
    if (m_cluster) {
        m_cluster->byteCount += byteCount;
        return add(*m_cluster, *state, x, y, dx, code);
    }
    std::u32string text(characters, characters + count);
    if (!isCluster(text) || !isUpright(*state))
        return TextOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code, byteCount, characters,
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
        TextOutputDev::beginActualText(state, text);
}

void LeftwardText::endActualText(GfxState* state)
{
    const std::optional<Cluster> cluster = std::exchange(m_cluster, {});
    if (!cluster)
        TextOutputDev::endActualText(state);
    else if (cluster->byteCount > 0) // or there may be no font
        draw(*state, *cluster);
}

void LeftwardText::add(Cluster& cluster, GfxState& state, double x, double y, double width, CharCode code)
{
    if (!cluster.letters.empty())
        return cluster.add(x, x + width, y);
    if (!m_outlines)
        m_outlines = std::make_unique<GlyphOutlines>(m_document);
    const auto [left, right] = m_outlines->inkOf(state, code).value_or(std::pair(0., 0.));
    cluster.add(x + left, x + right, y);
}

void LeftwardText::draw(GfxState& state, const Cluster& cluster)
{
    const double width = cluster.right - cluster.left;
    if (!cluster.letters.empty())
        TextOutputDev::drawChar(&state, cluster.left, cluster.base, width, 0, 0, 0, 0, cluster.byteCount,
                                cluster.letters.data(), int(cluster.letters.size()));
    const double share = width / double(std::max<size_t>(cluster.letters.size(), 1));
    for (const auto& [character, owner] : cluster.points) {
        const double left = cluster.left + double(owner) * share;
        m_points.push_back({.letter = {.character = character,
                                       .box = boxAt(state, left, cluster.base, share),
                                       .size = state.getTransformedFontSize()},
                            .font = QByteArray::fromStdString(state.getFont()->getName().value_or(""))});
    }
}

} // namespace formats
