#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Some files draw two columns of prose level by level, such as a text and its translation. Puts the `lines`
/// of each column together.
void partColumns(const PageLetters& page, std::vector<PageLine>& lines);

/// Programs that lay out magazines draw a page's boxes in any order. Puts the left one of two columns first
/// if the heading above them comes last.
void sortColumns(std::vector<PageLine>& lines);

} // namespace formats
