#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Puts the parts of fractions and the limits of sums side by side into their lines, where they are read.
void layFlat(std::vector<Letter>& letters, const PageLetters& page);

} // namespace formats
