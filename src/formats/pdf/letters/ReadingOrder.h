#pragma once

#include "formats/pdf/letters/UprightLetters.h"

#include <span>

namespace formats {

/// A letter of a page where it would stand if its line ran to the right, whichever way it runs or is turned.
struct ReadLetter : Letter
{
    int place = 0;        ///< in the page's text
    bool isMoved = false; ///< as all letters of a line with Hebrew or Arabic
};

/// The letters of a line from left to right, each with its marks; none if some would then overlap.
std::vector<ReadLetter> fromTheLeft(std::span<const ReadLetter> letters, const PageLetters& page);

/// The letters of a page as they are read. Their order is that of the page's text, but for initials and the
/// numbers of items, which may be drawn at any time, and lines with Hebrew or Arabic: programs store those as
/// they are read, as they look, or as a mixture. There it is told by where the letters stand, as Unicode's
/// bidirectional algorithm has it.
std::vector<ReadLetter> inReadingOrder(const PageLetters& page);

/// In a line with Hebrew or Arabic, a bracket may be stored as it looks, or as it is meant. Spells those that
/// are the wrong way round.
void mendBrackets(PageLetters& page);

} // namespace formats
