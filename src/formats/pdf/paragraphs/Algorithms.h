#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the steps of algorithms that are set in the type of the text, parts them, and keeps their indents.
void partAlgorithms(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
