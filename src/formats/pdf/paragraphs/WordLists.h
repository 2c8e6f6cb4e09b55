#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Parts lists of words with what each means, as "la maison – the house", also where leaders lead to that.
void partWordLists(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
