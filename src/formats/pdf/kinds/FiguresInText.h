#pragma once

#include "formats/pdf/PageLines.h"

#include <functional>

namespace formats {

/// Finds the figures and tables that stand within a paragraph, with their captions. `isAfterCutSentence`
/// tells whether one may go on from the page before, and is only asked of a page that begins with a figure.
void markFigures(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                 const std::function<bool()>& isAfterCutSentence);

} // namespace formats
