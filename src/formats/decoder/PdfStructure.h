#pragma once

#include "formats/decoder/Protocol.h"

#include <QTransform>

struct _qpdf_data;

namespace formats {

/// What Qt Pdf does not tell about a file, or only slowly, read with qpdf.
class PdfStructure
{
public:
    /// `file` must outlive this.
    explicit PdfStructure(QByteArrayView file);
    ~PdfStructure();
    Q_DISABLE_COPY_MOVE(PdfStructure)

    /// Empty unless it is a tree of reasonable size.
    std::vector<PdfOutlineEntry> outline();

    bool hasFormFields();

    /// Whether the page has letters that are pictures, as TeX's older fonts have them.
    bool hasBitmapFonts(int page);

    /// Qt Pdf draws a page cropped and turned, but places its text and links as if it were neither.
    /// This takes those places to where they are drawn.
    QTransform placement(int page);

    /// A PDF of that page alone, with so many dots in a line after its text. Empty if that fails.
    QByteArray withDots(int page, int count);

private:
    _qpdf_data* m_file;
    bool m_isReadable = false;
};

} // namespace formats
