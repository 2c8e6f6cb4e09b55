#include "formats/Pdf.h"

#include "formats/PassageBuilder.h"
#include "formats/PdfStructure.h"
#include "formats/text/PdfPageText.h"

#include <QPdfBookmarkModel>
#include <QPdfDocument>
#include <QPdfSelection>

namespace formats {
namespace {

constexpr int deepestLevel = 15;

/// A file states its own number of pages, and each costs time and memory whether it exists or not.
constexpr int mostPages = 100'000;

Metadata metadataOf(const QPdfDocument& document)
{
    using Field = QPdfDocument::MetaDataField;
    const auto text = [&](Field field) { return document.metaData(field).toString().simplified(); };
    Metadata metadata{.title = text(Field::Title),
                      .authors = {text(Field::Author)},
                      .date = document.metaData(Field::CreationDate).toDate().toString(Qt::ISODate),
                      .description = text(Field::Subject)};
    metadata.authors.removeAll(QString());
    return metadata;
}

void readOutline(const QPdfBookmarkModel& outline, const QModelIndex& parent, int depth,
                 std::vector<ContentsEntry>& entries)
{
    using Role = QPdfBookmarkModel::Role;
    for (int row = 0; row < outline.rowCount(parent); ++row) {
        const QModelIndex index = outline.index(row, 0, parent);
        const int page = index.data(int(Role::Page)).toInt();
        const bool isInDocument = page >= 0 && page < outline.document()->pageCount();
        entries.push_back({index.data(int(Role::Title)).toString().simplified(), depth,
                           isInDocument ? std::optional(Cfi::inPdf(page)) : std::nullopt});
        if (depth < deepestLevel)
            readOutline(outline, index, depth + 1, entries);
    }
}

std::vector<ContentsEntry> outlineOf(QPdfDocument& document)
{
    const auto lock = lockPdfLibrary();
    QPdfBookmarkModel outline;
    outline.setDocument(&document);
    std::vector<ContentsEntry> entries;
    readOutline(outline, {}, 0, entries);
    return entries;
}

QString textOf(QPdfDocument& document, int page)
{
    const auto lock = lockPdfLibrary();
    return document.getAllText(page).text();
}

/// Tells apart the entries that share a page: each after the first is put where its title stands.
void placeWithinPages(QPdfDocument& document, std::vector<ContentsEntry>& entries)
{
    std::optional<Cfi> previous;
    int pageAtHand = -1;
    QString text;
    for (ContentsEntry& entry : entries) {
        if (previous && entry.location && previous->spineIndex() == entry.location->spineIndex()) {
            const int page = previous->spineIndex();
            if (std::exchange(pageAtHand, page) != page)
                text = textOf(document, page);
            const auto at = text.indexOf(entry.title, previous->offset(), Qt::CaseInsensitive);
            entry.location = at < 0 ? *previous : Cfi::inPdf(page, int(at));
        }
        previous = entry.location;
    }
}

} // namespace

Pdf::Pdf(const QString& filePath) : m_filePath(filePath)
{
    const auto lock = lockPdfLibrary();
    const QPdfDocument::Error error = m_document->load(filePath);
    if (error == QPdfDocument::Error::IncorrectPassword
        || error == QPdfDocument::Error::UnsupportedSecurityScheme)
        throw FormatError(tr("The PDF is protected, and can't be read here."));
    m_pageCount = m_document->pageCount();
    if (error != QPdfDocument::Error::None || m_pageCount < 1 || m_pageCount > mostPages)
        throw FormatError(tr("The PDF is damaged."));
    m_metadata = metadataOf(*m_document);
}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const auto lock = lockPdfLibrary();
    const QSizeF size =
        m_document->pagePointSize(0).scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return drawPdfPage(*m_document, 0, size.toSize());
}

Navigation Pdf::readNavigation() const
{
    // The lock is taken for one step at a time, since the reader of another title may be waiting for it.
    Navigation navigation{.hasOwnPageLabels = true};
    for (int page = 0; page < m_pageCount; ++page) {
        const auto lock = lockPdfLibrary();
        navigation.pages.push_back({m_document->pageLabel(page), Cfi::inPdf(page)});
    }
    if (PdfStructure(m_filePath).hasSoundOutline()) {
        navigation.contents = outlineOf(*m_document);
        placeWithinPages(*m_document, navigation.contents);
    }
    return navigation;
}

SectionContent Pdf::readSection(int index) const
{
    if (index < 0 || index >= m_pageCount)
        return {};
    PassageBuilder builder;
    builder.append(textOf(*m_document, index), Cfi::inPdf(index));
    return {builder.finish(), {}};
}

SectionText Pdf::readText(int index) const
{
    if (index < 0 || index >= m_pageCount)
        return SectionText(index);
    return textOfPdfPage(textOf(*m_document, index), index, m_metadata.language);
}

} // namespace formats
