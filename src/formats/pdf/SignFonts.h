#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Some fonts have signs in the places of letters, as TeX's have "⟨" in that of "h", or under codes for
/// private use, and many files don't say which. Puts those in that the page shows, as far as the names of its
/// fonts tell.
void nameSigns(PageLetters& page);

} // namespace formats
