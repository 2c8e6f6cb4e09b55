#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Programs that recognise text read most of a column before the next one, but may take the first lines of
/// two for one, go back to a column's end, or pass over a short heading above both. Puts the lines of each
/// column together.
void partRecognisedColumns(std::vector<PageLine>& lines);

} // namespace formats
