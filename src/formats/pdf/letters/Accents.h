#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Puts accents on their letters where the page draws each as a glyph of its own, as TeX's older fonts and
/// all formulas have them: "Poincar´e" becomes "Poincaré", "ˆθ" "θ̂", and "◯c" "©". An accent leaves an
/// invisible character behind. Those over nothing are signs in a word or a typewriter's font: "xˆ2" becomes
/// "x^2".
void joinAccents(PageLetters& page);

/// Whether all letters around are as wide as the sign, as in a typewriter's font.
bool isTypewritten(const PageLetters& page, int sign);

} // namespace formats
