#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the figures and tables that stand within a paragraph, with their captions.
void markFigures(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);

} // namespace formats
