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
    const QString characters = m_file.text(index);
    builder.append(withoutLeaders(withOwnHyphens(characters, spellingsFor(characters, index))),
                   Cfi::inPdf(index));
    return {builder.finish(), {}};
}

SectionText Pdf::readText(int index) const
{
    if (index < 0 || index >= sectionCount())
        return SectionText(index);
    const QString characters = m_file.text(index);
    const TextExtent body = bodyOfPdfPage(index, m_file);
    return textOfPdfPage(characters, index,
                         {.language = m_metadata.language,
                          .elsewhere = spellingsFor(characters, index),
                          .body = body,
                          .headings = headingsOn(index, characters, body),
                          .spans = wordsOverPageEnds(index, m_file)});
}

QString Pdf::spellingsFor(QStringView text, int index) const
{
    if (!text.contains(brokenWord))
        return {};
    constexpr int reach = 5;
    const int last = std::min(index + reach, sectionCount() - 1);
    QString pages;
    for (int page = std::max(index - reach, 0); page <= last; ++page)
        pages += m_file.text(page) + u'\n';
    return pages;
}

/// Only the contents know of any.
std::vector<TextBlock> Pdf::headingsOn(int index, const QString& characters, TextExtent body) const
{
    std::vector<TextBlock> headings;
    for (const PdfOutlineEntry& entry : survey().outline) {
        if (entry.page != index)
            continue;
        for (const auto& match : headingPattern(entry.title).globalMatch(characters, body.start)) {
            const TextExtent lines{int(match.capturedStart(1)), int(match.capturedEnd(1))};
            const bool isTaken = std::ranges::any_of(headings, [&](const TextBlock& each) {
                return each.start < lines.end && lines.start < each.end;
            });
            const bool isOnBody = body.length() == 0 || lines.end <= body.end;
            if (lines.start >= entry.offset && isOnBody && !isTaken) {
                headings.push_back({lines, TextBlock::Role::Heading, entry.depth + 1});
                headings.back().language = m_metadata.language;
                break;
            }
        }
    }
    return headings;
}

} // namespace formats
