#pragma once

#include "formats/pdf/PageLines.h"

#include <set>

namespace formats {

/// The letters of the numbers that count lines of prose, as a manuscript has them beside each line or every
/// fifth. They may stand so close to the text that `pieces` has them among its words. Those of programs,
/// whose fonts are in `typewriterWidths`, tell more than that, and are left alone.
std::set<int> lineNumbersIn(const PageLetters& page, const std::vector<PageLine>& pieces,
                            const std::vector<double>& typewriterWidths);

/// Finds the numbers in a column beside a program or a poem. Not every line needs to have one. But a
/// program's line without, between two that follow each other, is the rest of the first.
void markLineNumbers(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                     const TextEdges& edges);

} // namespace formats
