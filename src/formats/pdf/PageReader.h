#pragma once

#include "formats/SectionText.h"
#include "formats/pdf/PageLines.h"

namespace formats {

/// What helps to read a PDF's page.
struct PageContext
{
    QString language;
    QString elsewhere;               ///< shows how the title spells the words that lines break
    bool breaksWords = true;         ///< whether it does so but at hyphens of their own
    QStringList links;               ///< the web addresses to which the page's links lead
    std::vector<TextBlock> headings; ///< their extents, and the next ones, are among the page's characters
    std::vector<TextSpan> spans;
    bool goesOnOverleaf = false; ///< in the paragraph with which it ends
    bool partsStanzas = false;   ///< with an empty line, which is copied, but neither found nor read out
};

/// Puts `lines` of a page into paragraphs, as they are read out, copied and searched.
SectionText readLines(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
                      const PageContext& context);

} // namespace formats
