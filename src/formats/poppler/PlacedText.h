#pragma once

#include <QRectF>

#include <poppler/TextOutputDev.h>

#include <vector>

namespace formats {

/// Reads a page's letters as poppler does, and keeps what it forgets of fractions: their bars, and that of
/// two letters in one word, one may stand below the other. All in points from the page's top left corner.
class PlacedText : public TextOutputDev
{
public:
    PlacedText() : TextOutputDev(nullptr, false, 0, false, false) {}

    /// Where a letter was drawn.
    struct Place
    {
        Unicode letter = 0;
        double left = 0, foot = 0, width = 0;
        bool isTaken = false;
    };

    /// That of the `letter` that begins at `left`, in the line whose foot is at `foot` or next to it. Each is
    /// found once, on a page that has bars.
    Place takePlace(Unicode letter, double left, double foot);
    /// Thin and level.
    const std::vector<QRectF>& bars() const { return m_bars; }

    void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                  CharCode code, int byteCount, const Unicode* characters, int count) override;
    void stroke(GfxState* state) override { addBar(*state, state->getTransformedLineWidth()); }
    void fill(GfxState* state) override { addBar(*state, 0); }
    void eoFill(GfxState* state) override { addBar(*state, 0); }

private:
    void addBar(const GfxState& state, double thickness);

    std::vector<Place> m_places;
    bool m_areSorted = false;
    std::vector<QRectF> m_bars;
};

} // namespace formats
