#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Mends the characters that Qt Pdf has wrong, or as nothing but the code that a font has for them. `printed`
/// is what poppler reads in place of each character; empty where it reads nothing.
void correctSpelling(PageLetters& page, const std::vector<QString>& printed);

} // namespace formats
