#pragma once

#include "formats/SectionText.h"
#include "formats/decoder/Protocol.h"

namespace formats {

class PdfFile;
class PdfText;

/// What a reader needs of a PDF before its first page. For thousands of pages it takes seconds to find
/// out, and a harmful file costs a decoder each time, so it is kept until the file changes.
struct PdfSurvey
{
    std::vector<QSizeF> pageSizes;
    std::vector<QString> pageLabels;
    std::vector<PdfOutlineEntry> outline; ///< an entry that leads to no page has -1

    static PdfSurvey take(PdfFile& file, const PdfText& text);

    /// The headings among the characters of a page. Only the contents know of any.
    std::vector<TextBlock> headingsOn(int page, const QString& characters) const;

    /// To be raised whenever the fields, or the way they are found, change.
    static constexpr int version = 8;

    static auto fields(auto& self) { return std::tie(self.pageSizes, self.pageLabels, self.outline); }
};

} // namespace formats
