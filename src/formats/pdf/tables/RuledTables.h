#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Marks the cells of the tables that are told by their rules. `rowCount` says how many rows were found on
/// the page before. Returns how many there are then.
int markRuledTables(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                    int rowCount);

} // namespace formats
