#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// What the letters of a program that LaTeX sets in columns are said to be in, and how wide each of them is
/// then, in sizes of the type, unless an author wants otherwise.
constexpr QStringView steppedFont = u"Steps";
constexpr double steppedWidth = 0.6;

/// LaTeX may set a program in proportional type, or in columns that are wider than a typewriter's letters.
/// Each word then takes as many steps of one width as it has letters, which stand evenly in it. Gives every
/// letter of such lines a step of its own, as a typewriter would. `bars` are short lines, some of which stand
/// for underscores.
void placeOnSteps(PageLetters& page, const std::vector<QRectF>& bars);

} // namespace formats
