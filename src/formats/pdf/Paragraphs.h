#pragma once

#include "formats/pdf/PrintedLines.h"

namespace formats {

/// Whether a line has a bullet before its first word, or the number or letter of an item.
bool beginsItem(QStringView line);
/// Whether it begins with a footnote's mark: a sign, or a number right before its words.
bool beginsNote(QStringView line);
/// The raised number that a line begins with; empty if there is none.
QStringView noteNumber(const PageLetters& page, const PrintedLine& line);
/// Whether dots lead from a line to its page.
bool isEntryOfContents(QStringView line);

/// Tells which of a page's `lines`, in reading order, begin a paragraph, an item of a list, a table's row or
/// the like. Returns whether the text ends within one.
bool markBlocks(const PageLetters& page, std::vector<PrintedLine>& lines);

/// The same for a page whose letters nobody could place.
void markBlocksByLength(const QString& text, std::vector<PageLine>& lines);

} // namespace formats
