#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// The raised number that a line begins with; empty if there is none.
QStringView noteNumber(const PageLetters& page, const PageLine& line);

/// Tells which of a page's `lines`, in reading order, begin a paragraph, an item of a list, a table's row or
/// the like. Returns whether the text ends within one.
bool markBlocks(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits);

/// The same for a page whose letters nobody could place.
void markBlocksByLength(const QString& text, std::vector<PageLine>& lines);

} // namespace formats
