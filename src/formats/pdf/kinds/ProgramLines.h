#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the lines of programs: those in a typewriter's font, and those between them that only begin in it.
/// A sentence may begin a line with a word of a program, too.
void markPrograms(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits);

/// Whether some of a line is in a typewriter's font, or it begins as those of programs may in any type.
bool mayBeOfProgram(const PageLetters& page, const PageLine& line, const std::vector<double>& widths);
/// Whether a typewritten piece stands right above or below letters or blanks of a program's `line`.
bool standsInProgram(const PageLetters& page, const PageLine& piece, const PageLine& line,
                     const std::vector<double>& widths);

} // namespace formats
