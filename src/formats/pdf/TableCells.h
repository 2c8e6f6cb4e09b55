#pragma once

#include "formats/pdf/PrintedLines.h"

namespace formats {

/// Tells the cells of the tables among a page's `lines`. The file draws one cell after the other, and so they
/// are read.
void markCells(const PageLetters& page, std::vector<PrintedLine>& lines, const PdfHabits& habits);

} // namespace formats
