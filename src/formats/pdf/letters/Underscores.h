#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Whether TeX may have drawn a line as the "_" of a name in a letter's type.
bool isUnderscore(const QRectF& bar, const Letter& letter);

/// TeX draws the "_" of a name as a short line, for which Qt Pdf has a blank, or nothing where a line of the
/// page begins or ends with it. Finds those among `bars`, and the lines that a sentence leaves to write on.
void findUnderscores(PageLetters& page, std::vector<QRectF> bars);

} // namespace formats
