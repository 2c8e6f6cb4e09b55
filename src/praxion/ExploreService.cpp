/*
 * Asks the service what an account may borrow and turns the JSON answer into records. A search
 * checks the connection, sends the request, fetches the service address and then builds one record
 * for each title listed. Its failures leave through the task as exceptions, except for a stop.
 */
#include "praxion/ExploreService.h"

#include "platform/Job.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/account/Account.h"
#include "praxion/library/TitleRecord.h"

#include <QJsonArray>

namespace {

constexpr auto searchPatience = 10s;

LXExploreAssetBorrowStatusEnum borrowStatusOf(const QJsonValue& value)
{
    // A status that is missing, not a number, negative, or at or past `Unknown` becomes `Unknown`,
    // so a new status must be declared before that enumerator.
    constexpr int unknown = int(LXExploreAssetBorrowStatusEnum::Unknown);
    const int status = value.toInt(unknown);
    return LXExploreAssetBorrowStatusEnum(status >= 0 && status < unknown ? status : unknown);
}

// Without an edition or a cover path the field stays empty, rather than "0" or the bare service
// address.
LXExploreAssetRecord assetOf(const TitleRecord& title, const QString& serviceAddress)
{
    const LXBookMetadata metadata(title.fields);
    return {.lxbid = metadata.getId(),
            .title = metadata.getTitle(),
            .edition =
                metadata.getEditionNumber() > 0 ? QString::number(metadata.getEditionNumber()) : QString(),
            .author = metadata.getAuthor(),
            .coverImageUrl = title.coverPath.isEmpty() ? QString() : serviceAddress + title.coverPath,
            .coverPath = title.coverPath,
            .borrowStatus = borrowStatusOf(title.json["borrowStatus"])};
}

} // namespace

Task<bool> ExploreService::hasAssets() const
{
    const QJsonObject answer = co_await m_account->context().call({.path = "/api/explore/available"});
    co_return answer["hasAssets"].toBool();
}

Task<std::optional<LXExploreAssets>> ExploreService::search(QString text, std::stop_token stop) const
{
    // A search that finds nothing on the device waits for this one.
    if (!NetworkMonitor::shared().isOnline())
        throw ServiceClient::unreachable();

    // Keeps the account alive if this handle is destroyed during a wait, so use this copy after
    // `co_await`, not `m_account`.
    const auto account = m_account;
    QJsonObject answer;
    try {
        answer = co_await account->context().call(
            {.path = "/api/explore?q=" + QString::fromLatin1(QUrl::toPercentEncoding(text)),
             .stop = stop,
             .patience = searchPatience});
    } catch (const Cancelled&) {
        // Only a stop gives none: a search without matches returns an empty list.
        co_return std::nullopt;
    }

    const QString serviceAddress = co_await account->context().session().service->host().address();
    QList<LXExploreAssetRecord> assets;
    for (const TitleRecord& title : TitleRecord::listFrom(answer.value("assets")))
        assets.append(assetOf(title, serviceAddress));
    co_return LXExploreAssets(account, assets);
}
