#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Whether it is of Hindi or another script of India.
inline bool isIndic(char32_t character)
{
    return character >= 0x0900 && character < 0x0E00;
}

/// Without the forms of letters in formulas, and those that only Chinese and Japanese fonts tell apart: those
/// of lines that run downward, and radicals that are letters as well.
QString withUsualForms(QString text);

/// Whether a font has the letters of TeX's formulas.
bool hasVariables(const QString& font);

/// Mends the characters that Qt Pdf has wrong, or as nothing but the code that a font has for them. `printed`
/// is what poppler reads in place of each, empty where it reads nothing else; `codes` are those that their
/// fonts have for them, or 0.
void correctSpelling(PageLetters& page, const std::vector<QString>& printed,
                     const std::vector<quint32>& codes);

/// Puts what one types in place of what programs and commands are printed with: "−−all" is "--all", and "’a’"
/// is "'a'" in a typewriter's font.
void typeSigns(PageLetters& page, const std::vector<quint32>& codes);

/// Closes the room that slanted letters lean into, as in "V ar" and behind the volume in "12 (3)".
void closeItalics(PageLetters& page);

} // namespace formats
