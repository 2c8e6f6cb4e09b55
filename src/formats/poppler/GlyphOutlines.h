#pragma once

#include <poppler/SplashOutputDev.h>
#include <poppler/splash/SplashPath.h>

#include <array>
#include <memory>
#include <optional>
#include <utility>

namespace formats {

/// The outlines of a document's glyphs, which poppler keeps for drawing.
class GlyphOutlines : public SplashOutputDev
{
public:
    explicit GlyphOutlines(PDFDoc& document) : SplashOutputDev(splashModeMono1, 4, false, m_paper.data())
    {
        startDoc(&document);
    }

    /// From the left to the right end of a glyph's ink, counted from where it is drawn; none if the file
    /// lacks its font.
    std::optional<std::pair<double, double>> inkOf(GfxState& state, CharCode code);

    struct Shape
    {
        int parts = 0;   ///< closed lines
        double foot = 0; ///< negative below the line
    };

    /// Without parts if the file lacks the glyph's font.
    Shape shapeOf(GfxState& state, CharCode code);

    /// How far a sign that has its middle in line with that of "+" is drawn above its line, in sizes of the
    /// type.
    double hangOf(GfxState& state, CharCode code);

private:
    /// Null if there is none.
    std::unique_ptr<SplashPath> outlineOf(GfxState& state, CharCode code);

    static inline std::array<unsigned char, 4> m_paper{};
};

} // namespace formats
