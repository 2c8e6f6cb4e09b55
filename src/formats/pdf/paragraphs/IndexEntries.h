#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Parts the entries of indexes, as they stand at the ends of textbooks: columns of which most lines end with
/// the numbers of pages. Each entry is a paragraph with all of its pages, and so are those below it.
void partIndexes(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
