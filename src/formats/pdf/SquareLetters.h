#pragma once

#include "formats/decoder/Protocol.h"

namespace formats {

/// As Chinese and Japanese letters and signs do, which are as wide as their type is large.
bool fillsSquare(char32_t character);

/// Poppler doesn't always know where such letters stand. Mends that by `runs`, which does, and turns the
/// letters of lines that run downward, as if those were turned.
void placeSquareLetters(PrintedLetters& printed, const std::vector<QRectF>& runs);

} // namespace formats
