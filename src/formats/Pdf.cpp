#include "formats/Pdf.h"

#include "formats/PassageBuilder.h"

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

std::vector<ContentsEntry> outlineOf(PdfFile& file)
{
    std::vector<ContentsEntry> entries;
    for (const auto& [title, depth, page] : file.outline()) {
        const bool isInDocument = page >= 0 && page < file.summary().pageCount;
        entries.push_back({title.simplified(), std::clamp(depth, 0, entries.empty() ? 0 : entries.back().depth + 1),
                           isInDocument ? std::optional(Cfi::inPdf(page)) : std::nullopt});
    }
    return entries;
}

/// Tells apart the entries that share a page: each after the first is put where its title stands.
void placeWithinPages(PdfFile& file, std::vector<ContentsEntry>& entries)
{
    std::optional<Cfi> previous;
    int pageAtHand = -1;
    QString text;
    for (ContentsEntry& entry : entries) {
        if (previous && entry.location && previous->spineIndex() == entry.location->spineIndex()) {
            const int page = previous->spineIndex();
            if (std::exchange(pageAtHand, page) != page)
                text = file.text(page);
            const auto at = text.indexOf(entry.title, previous->offset(), Qt::CaseInsensitive);
            entry.location = at < 0 ? *previous : Cfi::inPdf(page, int(at));
        }
        previous = entry.location;
    }
}

} // namespace

Pdf::Pdf(const QString& filePath) : m_file(filePath), m_metadata(metadataOf(m_file.summary())) {}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const QSizeF size = m_file.pageSizes().front().scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return m_file.draw(0, size.toSize());
}

Navigation Pdf::readNavigation() const
{
    Navigation navigation{.contents = outlineOf(m_file), .hasOwnPageLabels = true};
    placeWithinPages(m_file, navigation.contents);
    for (QString& label : m_file.pageLabels())
        navigation.pages.push_back({std::move(label), Cfi::inPdf(int(navigation.pages.size()))});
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

} // namespace formats
