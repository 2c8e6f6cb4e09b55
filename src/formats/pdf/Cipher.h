#pragma once

#include "formats/pdf/LetterUnits.h"

namespace formats {

/// Some files number their letters as they come up, and Qt Pdf's text has nothing but those numbers. This
/// finds out which number it has for each letter, and puts them into `letters`.
std::vector<LetterUnit> enciphered(const std::vector<LetterUnit>& text,
                                   const std::vector<LetterUnit>& letters);

} // namespace formats
