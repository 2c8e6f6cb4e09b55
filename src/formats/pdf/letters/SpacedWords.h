#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds the `spacedLetters` of words that are set apart, for emphasis or in titles, and takes out the blanks
/// between them.
void joinSpacedWords(PageLetters& page);

} // namespace formats
