#pragma once

#include <poppler/SplashOutputDev.h>

#include <optional>

namespace formats {

/// Of a document's fonts. Poppler keeps them for drawing.
class GlyphOutlines : public SplashOutputDev
{
public:
    explicit GlyphOutlines(PDFDoc& document);

    /// From the left to the right end of a glyph's ink, counted from where it is drawn; none if the file
    /// lacks its font.
    std::optional<std::pair<double, double>> inkOf(GfxState& state, CharCode code);
};

} // namespace formats
