#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Tells which parts of a line are powers and indices, by their size and where they stand, and which stand
/// within others. Puts each index before the power above it.
void markPowers(const PageLetters& page, std::vector<PageLine::Part>& parts);

} // namespace formats
