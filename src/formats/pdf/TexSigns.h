#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// TeX's fonts for formulas have signs in the places of letters, as "⟨" in that of "h", and many files don't
/// say so. The sign takes the letter's place.
void nameTexSigns(PageLetters& page);

} // namespace formats
