#pragma once

#include "formats/pdf/paragraphs/LineSteps.h"

namespace formats {

/// Parts lines that end early though their text goes on: those of verses, lists, indexes, addresses and the
/// like, of which each is read by itself. `edges` are those of the text on such pages.
void partShortLines(const PageLetters& page, std::vector<PageLine>& lines, const LineSteps& steps,
                    const TextEdges& edges);

/// Finds the stanzas of poems among lines that are parted. Unlike lists and addresses, these have sentences
/// that go on in the next line.
void markStanzas(const PageLetters& page, std::vector<PageLine>& lines);

} // namespace formats
