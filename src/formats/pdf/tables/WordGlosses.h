#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Finds the sentences whose words each have their meaning right below, as linguists set them. Files draw a
/// word with all that is below it, and then the next one. Puts the `pieces` of each line together, and makes
/// it a table's row that has a single cell. Returns how many rows there are.
int markGlosses(const PageLetters& page, std::vector<PageLine>& pieces);

/// Takes out the small letters beside a Japanese word that say how it is read.
void removeReadings(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
