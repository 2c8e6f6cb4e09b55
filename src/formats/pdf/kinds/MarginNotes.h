#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the notes beside the text, in the page's margin.
void markMargin(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                const TextEdges& edges);
/// Finds the rests of labels that stand beside a paragraph's second line, where a word goes on.
void markLabelsWithinWords(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
