#include "formats/Pdf.h"

#include "formats/pdf/PublicationYear.h"

#include <QRegularExpression>

namespace formats {
namespace {

/// Many programs put in the name of the file that they printed, or of an empty page.
QString titleIn(const PdfSummary& summary)
{
    static const QRegularExpression standIn(
        R"(^(Microsoft \w+ - .*|.*\.(dvi|e?ps|pdf|tex|docx?|rtf|odt|pptx?|xlsx?|indd|qxd)|\W*(untitled|title)\W*\d*)"
        R"(|(document|slide|presentation) ?\d+|PowerPoint Presentation)$)",
        QRegularExpression::CaseInsensitiveOption);
    const QString title = summary.title.simplified();
    return title.contains(standIn) ? QString() : title;
}

Metadata metadataOf(const PdfSummary& summary)
{
    Metadata metadata{.title = titleIn(summary),
                      .authors = {summary.author.simplified()},
                      .description = summary.subject.simplified()};
    metadata.authors.removeAll(QString());
    metadata.authors.removeIf(isStandIn);
    return metadata;
}

} // namespace

Pdf::Pdf(const QString& filePath, const QString& cachePath)
    : m_file(filePath), m_metadata(metadataOf(m_file.summary())), m_survey(cachePath, filePath),
      m_text(m_file, cachePath.isEmpty() ? cachePath : cachePath + habitsSuffix, filePath)
{}

Pdf::Pdf(const QByteArray& data)
    : m_file(data), m_metadata(metadataOf(m_file.summary())), m_survey({}, {}), m_text(m_file)
{}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const QSizeF size =
        m_file.pageSizes(1).front().scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return m_file.draw(0, size.toSize());
}

QString Pdf::readDate() const
{
    return publicationYear(m_file);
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
    return {index < 0 || index >= sectionCount() ? std::vector<Passage>() : m_text.passages(index), {}};
}

SectionText Pdf::readText(int index) const
{
    if (index < 0 || index >= sectionCount())
        return SectionText(index);
    return m_text.read(index, m_metadata.language, survey().headingsOn(index, m_file.letters(index)->text));
}

} // namespace formats
