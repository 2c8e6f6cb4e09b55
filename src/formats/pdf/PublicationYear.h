#pragma once

#include <QString>

namespace formats {

class PdfFile;

/// When a PDF's text was published, by its first pages: the file itself may be many years younger, as that of
/// a scan. Empty if they don't tell.
QString publicationYear(PdfFile& file);

} // namespace formats
