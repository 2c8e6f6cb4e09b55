#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/letters/ReadingOrder.h"

#include <set>

namespace formats {

/// Gathers letters that stand side by side, as `piecesOf` says, and the characters between them that have no
/// place of their own. `typewriterWidths` and `lineNumbers` as the functions have them.
std::vector<PageLine> piecesFrom(const std::vector<ReadLetter>& letters, const PageLetters& page,
                                 std::vector<double> typewriterWidths = {}, const TextEdges& edges = {},
                                 std::set<int> lineNumbers = {});

} // namespace formats
