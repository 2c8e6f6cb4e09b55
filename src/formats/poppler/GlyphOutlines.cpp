#include "formats/poppler/GlyphOutlines.h"

#include <poppler/GfxFont.h>
#include <poppler/GfxState.h>
#include <poppler/PDFDoc.h>
#include <poppler/splash/SplashFont.h>
#include <poppler/splash/SplashPath.h>

#include <algorithm>
#include <array>

namespace formats {
namespace {

std::array<unsigned char, 4> paper{};

} // namespace

GlyphOutlines::GlyphOutlines(PDFDoc& document) : SplashOutputDev(splashModeMono1, 4, false, paper.data())
{
    startDoc(&document);
}

std::optional<std::pair<double, double>> GlyphOutlines::inkOf(GfxState& state, CharCode code)
{
    Ref file{};
    if (!state.getFont()->getEmbeddedFontID(&file))
        return {};
    doUpdateFont(&state);
    SplashFont* font = getCurrentFont();
    const std::unique_ptr<SplashPath> path(font ? font->getGlyphPath(int(code)) : nullptr);
    if (!path || path->getLength() == 0)
        return {};
    // An arc of a TrueType font has one control point, of which Splash makes two that are nearer.
    const GfxFontType type = state.getFont()->getType();
    const bool hasArcs =
        type == fontTrueType || type == fontTrueTypeOT || type == fontCIDType2 || type == fontCIDType2OT;
    std::pair ink(std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest());
    double last = 0;
    bool wasControl = false;
    for (int index = 0; index < path->getLength(); ++index) {
        double x = 0, y = 0;
        unsigned char flags = 0;
        path->getPoint(index, &x, &y, &flags);
        const bool isControl = (flags & splashPathCurve) != 0;
        const double edge = hasArcs && isControl && !wasControl ? (3 * x - last) / 2 : x;
        ink = {std::min(ink.first, edge), std::max(ink.second, edge)};
        last = x;
        wasControl = isControl;
    }
    return ink;
}

} // namespace formats
