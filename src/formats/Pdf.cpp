#include "formats/Pdf.h"

#include "formats/PassageBuilder.h"
#include "formats/PdfStructure.h"

#include <QPainter>
#include <QPdfBookmarkModel>
#include <QPdfDocument>
#include <QPdfSelection>

namespace formats {
namespace {

constexpr int deepestLevel = 15;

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

/// Tells apart the entries that share a page: each after the first is put where its title stands.
void placeWithinPages(QPdfDocument& document, std::vector<ContentsEntry>& entries)
{
    std::optional<Cfi> previous;
    for (ContentsEntry& entry : entries) {
        if (previous && entry.location && previous->spineIndex() == entry.location->spineIndex()) {
            const int page = previous->spineIndex();
            const auto at = document.getAllText(page).text().indexOf(entry.title, previous->offset(),
                                                                     Qt::CaseInsensitive);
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
    if (error != QPdfDocument::Error::None || m_pageCount < 1)
        throw FormatError(tr("The PDF is damaged."));
    m_metadata = metadataOf(*m_document);
}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const auto lock = lockPdfLibrary();
    const QSizeF size =
        m_document->pagePointSize(0).scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    QImage cover = m_document->render(0, size.toSize());
    if (!cover.isNull()) {
        QPainter painter(&cover);
        painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
        painter.fillRect(cover.rect(), Qt::white);
    }
    return cover;
}

Navigation Pdf::readNavigation() const
{
    const auto lock = lockPdfLibrary();
    Navigation navigation{.hasOwnPageLabels = true};
    for (int page = 0; page < m_pageCount; ++page)
        navigation.pages.push_back({m_document->pageLabel(page), Cfi::inPdf(page)});
    if (!PdfStructure(m_filePath).hasSoundOutline())
        return navigation;

    QPdfBookmarkModel outline;
    outline.setDocument(m_document.get());
    readOutline(outline, {}, 0, navigation.contents);
    placeWithinPages(*m_document, navigation.contents);
    return navigation;
}

SectionContent Pdf::readSection(int index) const
{
    if (index < 0 || index >= m_pageCount)
        return {};
    const auto lock = lockPdfLibrary();
    PassageBuilder builder;
    builder.append(m_document->getAllText(index).text(), Cfi::inPdf(index));
    return {builder.finish(), {}};
}

} // namespace formats
