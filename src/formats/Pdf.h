#pragma once

#include "formats/PdfFile.h"
#include "formats/Publication.h"

namespace formats {

/// A PDF, whose sections are its pages. Whatever reads the file throws DecoderUnavailable.
class Pdf final : public Publication
{
public:
    /// Throws FormatError.
    explicit Pdf(const QString& filePath);

    Format format() const override { return Format::Pdf; }
    const Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return m_file.summary().pageCount; }
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;

private:
    mutable PdfFile m_file;
    const Metadata m_metadata;
};

} // namespace formats
