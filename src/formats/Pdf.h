#pragma once

#include "formats/Publication.h"

#include <QCoreApplication>

class QPdfDocument;

namespace formats {

/// A PDF, whose sections are its pages.
class Pdf final : public Publication
{
    Q_DECLARE_TR_FUNCTIONS(Pdf)

public:
    /// Throws FormatError.
    explicit Pdf(const QString& filePath);
    ~Pdf() override;

    Format format() const override { return Format::Pdf; }
    const Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return m_pageCount; }
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;

private:
    const QString m_filePath;
    std::unique_ptr<QPdfDocument> m_document;
    Metadata m_metadata;
    int m_pageCount = 0;
};

} // namespace formats
