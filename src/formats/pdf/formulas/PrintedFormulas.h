#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds the limits of sums, and the fractions, roots and lines over letters that `bars` show, which also
/// stand below words and between the rows of a table. `putSignsInLine` comes first. The numbers of items that
/// the text has amid formulas are found as well.
void findFormulaParts(PageLetters& page, std::vector<QRectF> bars);

} // namespace formats
