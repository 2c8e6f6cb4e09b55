#pragma once

#include "formats/pdf/LetterRows.h"

namespace formats {

/// The letters of a page as they are read. Their order is that of the page's text, but in lines with Hebrew
/// or Arabic: programs store those as they are read, as they look, or as a mixture. There it is told by where
/// the letters stand, as Unicode's bidirectional algorithm has it.
std::vector<ReadLetter> inReadingOrder(const PageLetters& page);

/// In a line with Hebrew or Arabic, a bracket may be stored as it looks, or as it is meant. Spells those that
/// are the wrong way round.
void mendBrackets(PageLetters& page);

} // namespace formats
