/*
 * Fetches a title's practice questions and their states from the service as JSON, and builds the
 * addresses of the pages that show them. The manifest comes first: its enrichments carry the
 * tokens that getEnrichmentStatus() turns back into the service's ids, so the manifest and tokens
 * passed there must belong together. Requests run through the account's context, page addresses
 * through its redirect.
 */
#include "praxion/MentivaService.h"

#include "praxion/account/Account.h"
#include "praxion/service/ServiceClient.h"

#include <QJsonArray>

namespace {

constexpr int statusForbidden = 403;

/// Keeps a request well within what the service accepts.
constexpr qsizetype mostStatusesAtOnce = 500;

// Encodes slashes as well, so that an id stays one segment of the path: "a/b" becomes "/a%2Fb".
QString segment(const QString& text)
{
    return '/' + QString::fromLatin1(QUrl::toPercentEncoding(text));
}

QString callPath(const QString& bookId)
{
    return "/api/titles" + segment(bookId) + "/practice";
}

LXMentivaEnrichmentCollection enrichmentsFrom(const QJsonArray& sets)
{
    QList<LXMentivaEnrichmentCollection::Enrichment> enrichments;
    for (const QJsonValue set : sets) {
        // A set whose place can't be parsed is left out. Tokens number the sets that are kept,
        // from 1, so if the second of three is dropped, the third gets token 2.
        if (const auto place = formats::Cfi::parse(set["cfi"].toString()))
            enrichments.append({.token = {qint32(enrichments.size()) + 1},
                                .id = set["id"].toString(),
                                .type = set["type"].toString(),
                                .subType = set["kind"].toString(),
                                .contentsCount = set["questions"].toInt(),
                                .place = *place});
    }
    return LXMentivaEnrichmentCollection(std::move(enrichments));
}

} // namespace

// A service belongs to one publisher, whose answer holds for all its brands.
Task<bool> MentivaService::isMentivaEnabled(LXBrandKeyEnum) const
{
    const QJsonObject features = co_await m_account->context().call({.path = "/api/features"});
    // A missing field, or one that is no boolean, counts as disabled.
    co_return features["practiceQuestions"].toBool();
}

Task<LXMentivaManifest> MentivaService::getManifest(QString bookId) const
{
    const QJsonObject manifest = co_await m_account->context().call({.path = callPath(bookId)});
    // Fields that the answer lacks become an empty version, an invalid date or an empty list, not
    // an error.
    co_return LXMentivaManifest{.bookId = bookId,
                                .version = manifest["version"].toString(),
                                .createdAt =
                                    QDateTime::fromString(manifest["created"].toString(), Qt::ISODate),
                                .enrichments = enrichmentsFrom(manifest["sets"].toArray())};
}

bool MentivaService::isPublisherRestriction(const PraxionError& error)
{
    return ServiceClient::isRefusal(error, statusForbidden);
}

Task<LXMentivaEnrichmentStatusCollection>
MentivaService::getEnrichmentStatus(LXMentivaManifest manifest, QList<LXMentivaEnrichmentToken> tokens) const
{
    const auto account = m_account; // the handle may go while this waits
    LXMentivaEnrichmentStatusCollection statuses;
    // For 1200 tokens this sends three requests, with 500, 500 and 200 ids. Without tokens it
    // sends none and the result is empty.
    for (qsizetype first = 0; first < tokens.size(); first += mostStatusesAtOnce) {
        const auto asked = tokens.mid(first, mostStatusesAtOnce);
        QJsonArray ids;
        for (const LXMentivaEnrichmentToken token : asked)
            ids.append(manifest.enrichments.getId(token));
        const QJsonObject answer =
            co_await account->context().call({.method = "POST",
                                              .path = callPath(manifest.bookId) + "/states",
                                              .body = QJsonObject{{"sets", ids}}});
        const QJsonArray states = answer["states"].toArray();
        // The states come without ids and are matched by position. An answer of another length
        // can't be assigned, so it fails the whole call, including the batches already read.
        if (states.size() != asked.size())
            throw ServiceClient::badAnswer();
        for (qsizetype i = 0; i < asked.size(); ++i) {
            // A state that is no integer, or lies outside the known range, leaves its token
            // without an entry. The upper bound relies on Correct being the highest state.
            if (const int state = states[i].toInt(-1);
                state >= 0 && state <= int(MentivaEnrichmentState::Correct))
                statuses.states.insert(asked[i], MentivaEnrichmentState(state));
        }
    }
    co_return statuses;
}

Task<QString> MentivaService::getContentURL(const QString& bookId, const QString& enrichmentId) const
{
    return m_account->redirectTo("/practice" + segment(bookId) + segment(enrichmentId));
}

Task<QString> MentivaService::getProgressListUrl(const QString& bookId) const
{
    return m_account->redirectTo("/practice" + segment(bookId));
}

Task<> MentivaService::checkNetwork() const
{
    const auto service = m_account->context().session().service;
    // The embedded service is not probed, as it counts as online even without a network.
    if (!service->host().isEmbedded())
        co_await service->probe();
}
