#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Puts the `lines` of each column of prose together where the file has them apart, what it has in two
/// columns by mistake into lines, and the left column before the right.
void sortColumns(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
