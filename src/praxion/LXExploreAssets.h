#pragma once

#include "platform/Task.h"
#include "praxion/Book.h"

#include <QList>

class Account;

struct LXExploreAssetRecord
{
    QString lxbid;
    QString title;
    QString edition;
    QString author;

    /// Needs no credentials; may be empty.
    QString coverImageUrl;

    /// The same without the service's address.
    QString coverPath = {};

    /// As the service gave it with the search.
    LXExploreAssetBorrowStatusEnum borrowStatus = LXExploreAssetBorrowStatusEnum::Unknown;
};

/// What a search of Explore found, and the way to borrow it. A cheap handle.
class LXExploreAssets
{
public:
    LXExploreAssets(std::shared_ptr<Account> account, QList<LXExploreAssetRecord> records);

    const QList<LXExploreAssetRecord>& assetRecords() const { return m_records; }
    LXExploreAssetBorrowStatusEnum borrowStatus(const QString& lxbid) const;

    /// Borrows the title, unless it is the user's already, and answers it as the library now lists it.
    Task<BookPtr> activateAsset(QString lxbid) const;

    /// None for a title without a cover.
    Task<std::optional<LXImage>> loadCover(LXExploreAssetRecord record) const;

private:
    std::shared_ptr<Account> m_account;
    QList<LXExploreAssetRecord> m_records;
};

using ExploreAssets = LXExploreAssets;
