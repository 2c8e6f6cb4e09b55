#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the footnotes. They are set in smaller type, and nothing but more of them stands below in their
/// column.
void markFootnotes(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);

} // namespace formats
