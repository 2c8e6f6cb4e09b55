#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Office programs and old fonts have letters under codes for private use, which say nothing anywhere else.
/// Puts those in that the page shows, as far as the names of its fonts tell.
void namePrivateLetters(PageLetters& page);

} // namespace formats
