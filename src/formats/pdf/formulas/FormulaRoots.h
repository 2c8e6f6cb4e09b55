#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Finds what each root is taken of, and takes its bar out of `bars`. TeX hangs the signs of roots from their
/// bars; they are put into their lines.
void findRoots(PageLetters& page, std::vector<QRectF>& bars);

} // namespace formats
