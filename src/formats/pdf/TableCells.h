#pragma once

#include "formats/pdf/PrintedLines.h"

namespace formats {

/// Finds the tables among a page's `lines` that have cells of several lines, and tells each of their cells.
/// The file draws one cell after the other, and so they are read.
void markCells(const PageLetters& page, std::vector<PrintedLine>& lines, const PdfHabits& habits);

} // namespace formats
