#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Spreadsheets draw the cells that have several lines after all others, and perhaps the page's foot before
/// them. Puts both where they stand.
void sortSheet(std::vector<PageLine>& lines);

} // namespace formats
