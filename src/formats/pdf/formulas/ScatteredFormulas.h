#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Office programs may draw the letters of a formula font by font, and those of each from the top. Puts them
/// in the order that others have: from the left, and what stands above a bar or a sum before what is below.
/// `codes` has one for each character and stays beside them.
void gatherFormulas(PageLetters& page, std::vector<quint32>& codes, const std::vector<QRectF>& bars);

} // namespace formats
