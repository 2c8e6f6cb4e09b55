/*
 * Gives cards one interface over two kinds of title: a book of the library, or an Explore title
 * that may not have been borrowed yet. Each method asks whether `m_book` is set and forwards to
 * it, or otherwise to `m_explore`, so exactly one of them must be non-null. Nothing is cached
 * here; texts are read afresh on each call, while cover and download state are handed out as
 * streams to subscribe to.
 */
#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"

#include "features/covers/CoverName.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/shelves/cards/ExploreTitle.h"

void LXCollectionDataSourceItem::activate() const
{
    if (!m_book)
        return m_explore->loadCoverImage();
    m_book->setActive(true);
    m_book->loadCover(); // an earlier attempt may have been made offline

    // An unset state counts as being in the cloud, so a book without a file keeps its unset state.
    const DownloadState known = m_book->downloadState.value().value_or(DownloadState::bookInCloud);
    const auto actual =
        m_book->book->isDownloaded() ? DownloadState::bookOnDevice : DownloadState::bookInCloud;
    // Brings a stale state into line with the file: if the state says in the cloud but the book is
    // downloaded, it becomes on device. A running download is left alone, because its progress
    // would be lost.
    if (!known.isDownloading() && known != actual)
        m_book->downloadState.set(actual);
}

QString LXCollectionDataSourceItem::displayTitle() const
{
    // An Explore title takes the library's wording as soon as the library holds it; until then the
    // record's title is shown in full.
    const BookViewModelPtr& owned = m_book ? m_book : m_explore->libraryTitle();
    return owned ? owned->book->titleNoEdition() : fullTitle();
}

QString LXCollectionDataSourceItem::fullTitle() const
{
    return m_book ? m_book->book->title() : m_explore->record.title;
}

QString LXCollectionDataSourceItem::author() const
{
    if (!m_book)
        return m_explore->record.author;
    const MetadataPtr metadata = m_book->book->metadata();
    return metadata ? metadata->getAuthor() : QString();
}

std::optional<QString> LXCollectionDataSourceItem::editionText() const
{
    return m_book ? m_book->editionText() : m_explore->editionText();
}

QList<ResourceKind> LXCollectionDataSourceItem::resourceKinds() const
{
    // Explore titles count as e-books, so `isEBook` holds for them as well.
    return m_book ? m_book->resourceKinds() : QList{ResourceKind::eBook};
}

bool LXCollectionDataSourceItem::isBookDownloaded() const
{
    return m_book ? m_book->downloadState.value() == DownloadState::bookOnDevice
                  : m_explore->status().isDownloaded;
}

QString LXCollectionDataSourceItem::cardName(const QString& title) const
{
    return coverAccessibleName(title, isBookDownloaded());
}

QString LXCollectionDataSourceItem::optionsName() const
{
    return (isBookDownloaded() ? tr("Book options for downloaded book: %1") : tr("Book options for: %1"))
        .arg(fullTitle());
}

Stream<QByteArray> LXCollectionDataSourceItem::bookCover() const
{
    if (!m_book)
        return m_explore->coverImage;
    return m_book->coverItem.map(
        [](const std::optional<BookCoverItem>& cover) { return cover ? cover->pngData : QByteArray(); });
}

Stream<std::optional<DownloadState>> LXCollectionDataSourceItem::downloadStatePublisher() const
{
    return m_book ? m_book->downloadState : m_explore->downloadStatePublisher();
}

void LXCollectionDataSourceItem::performPrimaryAction(LibraryActions& library) const
{
    if (!m_book)
        m_explore->borrowAndDownload();
    else if (isEBook())
        library.openOrDownloadBook(m_book);
    else
        library.showAccessCodeInfo(m_book);
}

void LXCollectionDataSourceItem::showOptionsMenu(BookOptionsMenuCoordinator& menu, QWidget* anchor) const
{
    if (m_book)
        menu.showMenu(m_book, anchor);
    else
        menu.showMenu(*m_explore, anchor);
}
