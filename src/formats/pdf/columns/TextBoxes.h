#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Office programs draw boxes of text before all the rest of a page or after it, and so they do with the
/// words of a drawing. Puts each to its height on the page, past the end of a sentence that it would
/// interrupt. It is a figure from then on, until the text around it has been put in order. One that the text
/// runs around is a note in the margin.
void placeBoxes(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);

} // namespace formats
