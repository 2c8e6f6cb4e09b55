#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Numbers the formulas that have several lines.
void markFormulas(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
