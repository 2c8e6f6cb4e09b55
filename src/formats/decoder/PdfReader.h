#pragma once

#include "formats/decoder/PdfStructure.h"
#include "formats/decoder/Protocol.h"
#include "platform/process/FileDescriptor.h"

#include <QBuffer>
#include <QFile>
#include <QHash>
#include <QPdfDocument>

#include <optional>

namespace formats {

/// The one PDF that a decoder has open. Places are in points from the top left corner of a page as it
/// is shown.
class PdfReader
{
public:
    explicit PdfReader(FileDescriptor file);

    PdfSummary summary() const;
    std::vector<QSizeF> pageSizes(int first, int count) const;
    std::vector<QString> pageLabels() const;
    std::vector<PdfOutlineEntry> outline();

    QString text(int page);
    /// What the file has from the character `start` to `end`, with its runs where they are shown.
    PrintedText textBetween(int page, int start, int end);
    std::vector<PdfLink> links(int page);
    /// As it looks on white paper, with its annotations. Null if it cannot be drawn.
    QImage draw(int page, QSize pixels);

private:
    PdfStructure& structure();
    QTransform placement(int page);
    QString withItsEnd(const QString& text, int page, int missing);
    void prepareToDraw();

    FileDescriptor m_descriptor;
    QFile m_file;
    QBuffer m_bytes; ///< as the file is mapped
    QPdfDocument m_document;
    unsigned m_textsRead = 0;
    /// Qt Pdf leaves form fields out. The pages of such a file are drawn from a copy with its fields in the
    /// page, while places still count in the text of the file itself.
    QBuffer m_withFields;
    QPdfDocument m_drawn;
    bool m_isReadyToDraw = false;
    std::optional<PdfStructure> m_structure;
    QHash<int, QTransform> m_placements;
};

} // namespace formats
