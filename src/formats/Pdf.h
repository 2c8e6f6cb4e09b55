#pragma once

#include "formats/PdfFile.h"
#include "formats/PdfSurvey.h"
#include "formats/Publication.h"
#include "formats/pdf/PdfText.h"

namespace formats {

/// A PDF, whose sections are its pages.
class Pdf final : public Publication
{
public:
    /// Added to `cachePath`, it names a second file, with what tells how the text is read.
    static constexpr auto habitsSuffix = "-habits";

    /// Both throw FormatError.
    explicit Pdf(const QString& filePath, const QString& cachePath = {});
    explicit Pdf(const QByteArray& data);

    Format format() const override { return Format::Pdf; }
    const Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return m_file.summary().pageCount; }
    QString readDate() const override;
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;
    int prepareForManyThreads() const override { return m_file.prepareForManyThreads(); }
    SectionText readText(int index) const override;

    /// In points.
    const std::vector<QSizeF>& pageSizes() const { return survey().pageSizes; }
    PdfFile& file() const { return m_file; }
    const PdfText& text() const { return m_text; }

private:
    const PdfSurvey& survey() const
    {
        return m_survey.get([this] { return PdfSurvey::take(m_file, m_text); });
    }

    mutable PdfFile m_file;
    const Metadata m_metadata;
    const PdfCache<PdfSurvey> m_survey;
    const PdfText m_text;
};

} // namespace formats
