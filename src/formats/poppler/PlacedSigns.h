#pragma once

#include "formats/poppler/SignNames.h"

namespace formats {

/// What a font has in each of its places, though it names all glyphs after the letters that other fonts have
/// there.
struct PlacedSigns
{
    std::string_view font; ///< part of its name
    std::u32string_view signs;
    bool areLarge = false; ///< sums and tall brackets

    NamedSign at(unsigned place) const;
};

/// Of TeX's own fonts for formulas: Greek letters, signs, sums and tall brackets, and that of the text, which
/// has the Greek capitals.
enum class TexOrder { Variables, Signs, Large, Text };
const PlacedSigns& signsOfTex(TexOrder order);

/// Null for most fonts: what they name their glyphs after is true.
const PlacedSigns* placedSignsOf(std::string_view font);

} // namespace formats
