#include "formats/Pdf.h"

#include "formats/PassageBuilder.h"
#include "formats/text/PdfPageBody.h"
#include "formats/text/PdfPageText.h"

namespace formats {
namespace {

Metadata metadataOf(const PdfSummary& summary)
{
    Metadata metadata{.title = summary.title.simplified(),
                      .authors = {summary.author.simplified()},
                      .date = summary.date,
                      .description = summary.subject.simplified()};
    metadata.authors.removeAll(QString());
    return metadata;
}

} // namespace

Pdf::Pdf(const QString& filePath, QString cachePath)
    : m_file(filePath), m_metadata(metadataOf(m_file.summary())), m_filePath(filePath),
      m_cachePath(std::move(cachePath))
{}

Pdf::Pdf(const QByteArray& data) : m_file(data), m_metadata(metadataOf(m_file.summary())) {}

const PdfSurvey& Pdf::survey() const
{
    const std::scoped_lock lock(m_surveying);
    if (!m_survey)
        m_survey = PdfSurvey::load(m_cachePath, m_filePath);
    if (!m_survey || std::ssize(m_survey->pageSizes) != sectionCount()) {
        m_survey = PdfSurvey::take(m_file);
        m_survey->save(m_cachePath, m_filePath);
    }
    return *m_survey;
}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const QSizeF size =
        m_file.pageSizes(1).front().scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return m_file.draw(0, size.toSize());
}

Navigation Pdf::readNavigation() const
{
    Navigation navigation{.hasOwnPageLabels = true};
    for (const PdfOutlineEntry& entry : survey().outline) {
        const auto place =
            entry.page < 0 ? std::nullopt : std::optional(Cfi::inPdf(entry.page, entry.offset));
        navigation.contents.push_back({entry.title, entry.depth, place});
    }
    for (const QString& label : survey().pageLabels)
        navigation.pages.push_back({label, Cfi::inPdf(int(navigation.pages.size()))});
    return navigation;
}

SectionContent Pdf::readSection(int index) const
{
    if (index < 0 || index >= sectionCount())
        return {};
    PassageBuilder builder;
    builder.append(m_file.text(index), Cfi::inPdf(index));
    return {builder.finish(), {}};
}

SectionText Pdf::readText(int index) const
{
    if (index < 0 || index >= sectionCount())
        return SectionText(index);
    return textOfPdfPage(m_file.text(index), index, m_metadata.language, bodyOfPdfPage(index, m_file));
}

} // namespace formats
