#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds the rows in large brackets, as of a matrix, or of the cases of a function.
void findRows(PageLetters& page);

} // namespace formats
