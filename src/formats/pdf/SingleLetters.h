#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// As Chinese and Japanese letters and signs do, which are as wide as their type is large.
bool fillsSquare(QChar character);

/// Some programs draw Chinese and Japanese letter by letter, in fonts of which poppler knows neither height
/// nor size. Places those letters by their runs, in the order of the text, and finds the lines that run
/// downward.
void placeSingleLetters(PageLetters& page, const std::vector<QRectF>& runs);

} // namespace formats
