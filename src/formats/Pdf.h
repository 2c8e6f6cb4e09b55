#pragma once

#include "formats/PdfLibrary.h"
#include "formats/Publication.h"

#include <QCoreApplication>

namespace formats {

/// A PDF, whose sections are its pages.
class Pdf final : public Publication
{
    Q_DECLARE_TR_FUNCTIONS(Pdf)

public:
    /// Throws FormatError.
    explicit Pdf(const QString& filePath);

    Format format() const override { return Format::Pdf; }
    const Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return m_pageCount; }
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;
    SectionText readText(int index) const override;

private:
    const QString m_filePath;
    const PdfDocumentPtr m_document = makePdfDocument();
    Metadata m_metadata;
    int m_pageCount = 0;
};

} // namespace formats
