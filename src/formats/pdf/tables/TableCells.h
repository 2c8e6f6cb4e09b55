#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"

namespace formats {

/// Tells the cells of the tables among a page's `lines`. The file draws one cell after the other, and so they
/// are read.
void markCells(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
               const TextEdges& edges);

} // namespace formats
