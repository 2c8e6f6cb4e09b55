#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"

// Each of these looks at a page's lines that were taken for text so far, and tells some of them from it.

namespace formats {

/// Takes out the small letters beside a Japanese word that say how it is read.
void removeReadings(const PageLetters& page, std::vector<PageLine>& lines);
void markRunning(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits);
void markMargin(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                const TextEdges& edges);
/// The rest of a label may stand beside a paragraph's second line, where a word goes on.
void markLabelsWithinWords(const PageLetters& page, std::vector<PageLine>& lines);
void markLineNumbers(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                     const TextEdges& edges);
void markPrograms(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);
void markFigures(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);
void markFootnotes(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);
/// Numbers the formulas that have several lines.
void markFormulas(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
