#pragma once

#include <QTransform>

struct _qpdf_data;

namespace formats {

/// What Qt Pdf does not tell about a file, read with qpdf. For one thread at a time.
class PdfStructure
{
public:
    /// `file` must outlive this.
    explicit PdfStructure(QByteArrayView file);
    ~PdfStructure();
    Q_DISABLE_COPY_MOVE(PdfStructure)

    /// Whether the outline is a tree of reasonable size. Qt Pdf follows one that loops until memory runs
    /// out, and offers no way to stop it, so this has to be asked first.
    bool hasSoundOutline();

    /// Qt Pdf draws a page cropped and turned, but places its text and links as if it were neither.
    /// This takes those places to where they are drawn.
    QTransform placement(int page);

private:
    _qpdf_data* m_file;
    bool m_isReadable = false;
};

} // namespace formats
