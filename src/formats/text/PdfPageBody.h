#pragma once

#include "formats/PdfFile.h"
#include "formats/SectionText.h"

namespace formats {

/// The characters of a PDF's page without its running head and foot. These are known by a page nearby that
/// has them too, with its own number.
TextExtent bodyOfPdfPage(int page, PdfFile& file);

/// Of the page's characters, those of a word that began on the page before, and of one that goes on overleaf.
std::vector<TextSpan> wordsOverPageEnds(int page, PdfFile& file);

} // namespace formats
