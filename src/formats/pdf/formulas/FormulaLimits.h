#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds what stands above and below the signs of sums and the like, or behind them.
std::vector<Limits> limitsOn(const PageLetters& page);

/// Puts what stands beyond a brace behind what the brace stretches over. TeX draws it in four pieces, between
/// the two. `bars` are those of fractions; what is braced within one stays as it is.
void findBraces(PageLetters& page, const std::vector<QRectF>& bars);

} // namespace formats
