#include "praxion/LXExploreAssets.h"

#include "praxion/account/Account.h"
#include "praxion/library/Covers.h"
#include "praxion/library/Library.h"

LXExploreAssets::LXExploreAssets(std::shared_ptr<Account> account, QList<LXExploreAssetRecord> records)
    : m_account(std::move(account)), m_records(std::move(records))
{}

LXExploreAssetBorrowStatusEnum LXExploreAssets::borrowStatus(const QString& lxbid) const
{
    if (m_account && m_account->library()->isLicensed(lxbid))
        return LXExploreAssetBorrowStatusEnum::AlreadyOwned;
    const auto record = std::ranges::find(m_records, lxbid, &LXExploreAssetRecord::lxbid);
    return record == m_records.end() ? LXExploreAssetBorrowStatusEnum::Unknown : record->borrowStatus;
}

Task<BookPtr> LXExploreAssets::activateAsset(QString lxbid) const
{
    if (!m_account)
        throw AccountContext::notSignedIn();
    const auto library = m_account->library();
    if (borrowStatus(lxbid) != LXExploreAssetBorrowStatusEnum::AlreadyOwned)
        co_await library->borrow(lxbid);
    else if (!library->isLicensed(lxbid))
        co_await library->refresh();
    co_return library->book(lxbid);
}

Task<std::optional<LXImage>> LXExploreAssets::loadCover(LXExploreAssetRecord record) const
{
    if (!m_account || record.coverPath.isEmpty())
        co_return std::nullopt;
    co_return co_await fetchCover({m_account, &m_account->context()}, record.coverPath);
}
