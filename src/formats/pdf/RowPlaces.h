#pragma once

#include "formats/pdf/LetterUnits.h"

namespace formats {

/// Some Arabic fonts name most of their letters wrongly, and are right only about where they stand. This
/// finds the row that each line of the text fits, and pairs their letters from left to right. `letters` are
/// those of `unitsByRow`. There is a box for each character of the text, null where no row fits; or none at
/// all.
std::vector<QRectF> placesByRow(const QString& text, const std::vector<LetterUnit>& letters);

} // namespace formats
