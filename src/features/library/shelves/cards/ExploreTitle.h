#pragma once

#include "features/library/bookoptions/BorrowableTitle.h"
#include "praxion/LXExploreAssets.h"
#include "state/BookViewModel.h"

class LibraryActions;

/// A title of the Explore catalogue and the borrowing of it. Whoever lists it shares it with its card, so
/// that a borrow goes on when the card scrolls away. Once the library holds the title, the download is the
/// library's.
class ExploreTitle : public BorrowableTitle
{
    Q_OBJECT

public:
    ExploreTitle(LibraryActions& library, ExploreAssets assets, LXExploreAssetRecord assetRecord);

    const LXExploreAssetRecord record;

    /// An image file; empty until `loadCoverImage` has fetched one.
    Published<QByteArray> coverImage;

    /// Does nothing while the cover is loading, or once it has loaded.
    void loadCoverImage();

    /// Null until the library holds the title.
    const BookViewModelPtr& libraryTitle() const { return m_libraryTitle; }

    std::optional<QString> editionText() const;

    QString lxbid() const override { return record.lxbid; }
    Status status() const override;
    void borrowAndDownload() override;
    Stream<std::optional<DownloadState>> downloadStatePublisher() const override;

private:
    Job<> fetchCover();
    Job<> activateAndDownload();
    void followLibrary();
    void showLibraryState();
    void refuse(const QString& reason);

    LibraryActions& m_library;
    ExploreAssets m_assets;
    BookViewModelPtr m_libraryTitle;
    Subscriptions m_following;
    LatestJob<> m_coverLoad;
    Published<std::optional<DownloadState>> m_downloadState;
    bool m_isActivating = false;
    bool m_wantsDownload = false;
};
