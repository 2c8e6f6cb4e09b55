#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the page's head and foot. Numbers at either end of a row, less the page's index, tell them; and so
/// do words that many pages have there, or the place where they name their sections.
void markRunning(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits);

} // namespace formats
