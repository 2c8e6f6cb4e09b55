#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Mends the places of letters that a program recognised in a picture, and laid over it unseen. It knows
/// where each word stands, but stretches one of its own fonts to fill that.
void mendRecognisedText(PageLetters& page);

} // namespace formats
