#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"

namespace formats {

/// The raised number that a line begins with; empty if there is none.
QStringView noteNumber(const PageLetters& page, const PageLine& line);

/// Tells which of a page's `lines`, in reading order, begin a paragraph, an item of a list, a table's row or
/// the like. `edges` are those of the text on other pages. Returns whether the text ends within one.
bool markBlocks(const PageLetters& page, std::vector<PageLine>& lines, const TextEdges& edges);

/// The same for a page whose letters nobody could place.
void markBlocksByLength(const QString& text, std::vector<PageLine>& lines);

} // namespace formats
