#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Marks the cells of the tables that no rules tell, by the gaps between their columns. `rowCount` says how
/// many rows were found on the page before. Returns how many there are then.
int markUnruledTables(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                      const TextEdges& edges, int rowCount);

} // namespace formats
