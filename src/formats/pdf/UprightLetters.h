#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// The same box as if its line ran to the right, and back.
QRectF turnedUpright(const QRectF& box, int turns);
QRectF turnedBack(const QRectF& box, int turns);

/// One for each character of the page's text, as if all of its lines ran to the right. Each has a size, and
/// is no taller than its line. Only what isn't seen has no box.
std::vector<Letter> uprightLetters(const PageLetters& page);

bool isVisible(QChar character);

} // namespace formats
