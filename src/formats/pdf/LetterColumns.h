#pragma once

#include "formats/decoder/Protocol.h"

namespace formats {

/// Turns upright letters that stand right below each other, and short numbers between them, as if their line
/// were turned.
void turnColumns(std::vector<PrintedLetter>& letters);

} // namespace formats
