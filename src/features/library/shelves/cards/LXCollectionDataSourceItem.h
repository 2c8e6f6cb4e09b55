#pragma once

#include "features/library/downloads/DownloadStateProviding.h"
#include "state/BookViewModel.h"

#include <QCoreApplication>

class BookOptionsMenuCoordinator;
class ExploreTitle;
class LibraryActions;

/// What a card shows of a title, be it the library's or Explore's, and what its controls do. A cheap value
/// that shares the title.
class LXCollectionDataSourceItem : public DownloadStateProviding
{
    Q_DECLARE_TR_FUNCTIONS(LXCollectionDataSourceItem)

public:
    explicit LXCollectionDataSourceItem(BookViewModelPtr book) : m_book(std::move(book)) {}
    explicit LXCollectionDataSourceItem(std::shared_ptr<ExploreTitle> title) : m_explore(std::move(title)) {}

    /// Null for an Explore title.
    const BookViewModelPtr& bookViewModel() const { return m_book; }

    /// Starts loading what only a title in sight needs.
    void activate() const;

    /// Without the edition.
    QString displayTitle() const;
    QString fullTitle() const;
    QString author() const;
    std::optional<QString> editionText() const;
    QList<ResourceKind> resourceKinds() const;
    bool isEBook() const { return resourceKinds().contains(ResourceKind::eBook); }
    bool isBookDownloaded() const;

    /// What a screen reader calls a card that shows the title as `title`, and its options button.
    QString cardName(const QString& title) const;
    QString optionsName() const;

    /// An image file; empty until it has loaded, and for a title without a cover.
    Stream<QByteArray> bookCover() const;
    Stream<std::optional<DownloadState>> downloadStatePublisher() const override;

    /// Opens, downloads or borrows the title, cancels its download, or explains its access code.
    void performPrimaryAction(LibraryActions& library) const;
    void showOptionsMenu(BookOptionsMenuCoordinator& menu, QWidget* anchor) const;

private:
    // One of the two.
    BookViewModelPtr m_book;
    std::shared_ptr<ExploreTitle> m_explore;
};
