#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds the fractions, roots and lines over letters that `bars` show, which also stand below words and
/// between the rows of a table. TeX hangs the signs of roots from their bars; they are put into their lines.
void readBars(PageLetters& page, std::vector<QRectF> bars);

/// Puts what is above and below each bar side by side into its line, where it is read.
void layFlat(std::vector<Letter>& letters, const std::vector<Fraction>& fractions);

} // namespace formats
