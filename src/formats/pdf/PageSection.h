#pragma once

#include "formats/pdf/PageLayout.h"

namespace formats {

/// What helps to read a PDF's page.
struct PageContext
{
    QString language;
    QString elsewhere;               ///< shows how the title spells the words that lines break
    std::vector<TextBlock> headings; ///< their extents, and the next ones, are among the page's characters
    std::vector<TextSpan> spans;
};

/// Puts `lines` of a page into paragraphs, as they are read out, copied and searched.
SectionText readLines(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
                      const PageContext& context);

} // namespace formats
