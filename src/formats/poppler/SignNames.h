#pragma once

#include <string_view>

namespace formats {

/// A sign of a formula.
struct NamedSign
{
    char32_t character = 0; ///< 0 if the name is none that is known
    bool isLarge = false;   ///< as the name of a sum or a tall bracket tells
};

/// What TeX's fonts for formulas, and others that are made after them, have under the name of a glyph. Leaves
/// out names that poppler knows.
NamedSign signNamed(std::string_view name);

} // namespace formats
