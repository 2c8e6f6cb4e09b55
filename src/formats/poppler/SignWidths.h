#pragma once

#include "formats/poppler/PlacedSigns.h"

class GfxFont;

namespace formats {

/// What a font of single bytes has in one of its places.
struct Glyph
{
    char32_t character = 0; ///< 0 if the font doesn't tell
    double width = 0;
};

Glyph glyphAt(const GfxFont& font, int place);

struct FormulaFont
{
    const PlacedSigns* signs = nullptr; ///< null if it is none
    double size = 0;                    ///< of its type, in units of its own; 0 for that of the text
};

/// A bitmap font of TeX's formulas has no name, and neither have its glyphs, but it is known by how wide
/// these are.
FormulaFont formulaFontByWidths(const GfxFont& font);

} // namespace formats
