#pragma once

#include "formats/pdf/letters/ReadingOrder.h"

namespace formats {

/// An initial goes before the first of the lines beside it, whenever it is drawn.
void placeInitials(std::vector<ReadLetter>& letters, const PageLetters& page);

/// Where text was recognised, an initial seems to be as small as that and to begin its second line. It
/// doesn't if the first line ends within a word.
void placeRecognisedInitials(std::vector<ReadLetter>& letters, const PageLetters& page);

} // namespace formats
