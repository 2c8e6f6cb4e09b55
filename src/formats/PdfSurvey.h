#pragma once

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PdfHabits.h"

#include <optional>

namespace formats {

class PdfFile;

/// What a reader needs of a PDF before its first page. For thousands of pages it takes seconds to find
/// out, and a harmful file costs a decoder each time, so it is kept until the file changes.
struct PdfSurvey
{
    std::vector<QSizeF> pageSizes;
    std::vector<QString> pageLabels;
    std::vector<PdfOutlineEntry> outline; ///< an entry that leads to no page has -1
    std::optional<PdfHabits> habits;      ///< once its text has been read

    static PdfSurvey take(PdfFile& file);

    /// None unless `cachePath` holds that of the PDF as it is now.
    static std::optional<PdfSurvey> load(const QString& cachePath, const QString& pdfPath);
    /// One that can't be saved is merely taken again.
    void save(const QString& cachePath, const QString& pdfPath) const;

    static auto fields(auto& self)
    {
        return std::tie(self.pageSizes, self.pageLabels, self.outline, self.habits);
    }
};

} // namespace formats
