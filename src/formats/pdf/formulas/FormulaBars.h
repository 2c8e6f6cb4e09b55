#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds the fractions that `bars` show, and the letters with a line over or under them. The roots, and the
/// limits of sums, are known by then; a limit that ends with a fraction gets all of it.
void findFractions(PageLetters& page, std::vector<QRectF> bars);

/// Finds the letters with an arrow over them. That is drawn before them. It may be wider, and an index stands
/// behind both.
void findArrowsOver(PageLetters& page);

} // namespace formats
