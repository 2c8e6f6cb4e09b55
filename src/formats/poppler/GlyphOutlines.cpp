/*
 * Measures single glyphs from the outlines that Splash keeps for drawing: how far the ink reaches
 * sideways, its parts and lowest point, and how its middle lies against that of "+". All three
 * measures start from outlineOf, which sets up the state's font first. Where that yields null,
 * they return no value or zeros.
 */
#include "formats/poppler/GlyphOutlines.h"

#include <QPointF>

#include <poppler/GfxFont.h>
#include <poppler/GfxState.h>
#include <poppler/splash/SplashFont.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <limits>

namespace formats {

std::optional<std::pair<double, double>> GlyphOutlines::inkOf(GfxState& state, CharCode code)
{
    const std::unique_ptr<SplashPath> path = outlineOf(state, code);
    if (!path)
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
        // Splash's first control point lies two thirds of the way from the last point to the
        // file's own, and this goes back to the latter: after 0, an x of 200 gives (600 - 0) / 2 =
        // 300. The second lies between that and the arc's end, so it can stay as it is.
        const double edge = hasArcs && isControl && !wasControl ? (3 * x - last) / 2 : x;
        ink = {std::min(ink.first, edge), std::max(ink.second, edge)};
        last = x;
        wasControl = isControl;
    }
    return ink;
}

GlyphOutlines::Shape GlyphOutlines::shapeOf(GfxState& state, CharCode code)
{
    const std::unique_ptr<SplashPath> path = outlineOf(state, code);
    Shape shape;
    for (int index = 0; path && index < path->getLength(); ++index) {
        double x = 0, y = 0;
        unsigned char flags = 0;
        path->getPoint(index, &x, &y, &flags);
        shape.parts += (flags & splashPathFirst) != 0 ? 1 : 0;
        // The foot starts at 0, so a glyph wholly above the line keeps 0.
        shape.foot = std::min(shape.foot, y);
    }
    return shape;
}

double GlyphOutlines::hangOf(GfxState& state, CharCode code)
{
    constexpr double barHeight = 0.25; // of "+" above the foot of its line, in units of the type's size
    const std::unique_ptr<SplashPath> path = outlineOf(state, code);
    const QPointF up = state.getFontSize() * QPointF(state.getTextMat()[2], state.getTextMat()[3]);
    double foot = DBL_MAX, top = -DBL_MAX; // in sizes of the type
    for (int index = 0; path && index < path->getLength(); ++index) {
        QPointF point;
        unsigned char flags = 0;
        path->getPoint(index, &point.rx(), &point.ry(), &flags);
        const double height = QPointF::dotProduct(point, up) / QPointF::dotProduct(up, up);
        foot = std::min(foot, height);
        top = std::max(top, height);
    }
    const double hang = barHeight - (foot + top) / 2;
    // Without points, foot stays above top and their sum is 0, which would pass for a hang of
    // 0.25; the first test makes it 0. Ink from 0 to 0.1 hangs 0.2.
    return foot <= top && std::isfinite(hang) ? hang : 0;
}

std::unique_ptr<SplashPath> GlyphOutlines::outlineOf(GfxState& state, CharCode code)
{
    Ref file{};
    if (!state.getFont()->getEmbeddedFontID(&file))
        return {};
    doUpdateFont(&state);
    // Has to follow doUpdateFont, which makes the state's font the current one.
    SplashFont* font = getCurrentFont();
    std::unique_ptr<SplashPath> path(font ? font->getGlyphPath(int(code)) : nullptr);
    return path && path->getLength() > 0 ? std::move(path) : nullptr;
}

} // namespace formats
