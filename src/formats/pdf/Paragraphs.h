#pragma once

#include "formats/pdf/PrintedLines.h"

namespace formats {

/// Tells which of a page's `lines`, in reading order, begin a paragraph, an item of a list, a table's row or
/// the like. Returns whether the text ends within one.
bool markBlocks(const PageLetters& page, std::vector<PrintedLine>& lines);

/// The same for a page whose letters nobody could place.
void markBlocksByLength(const QString& text, std::vector<PageLine>& lines);

} // namespace formats
