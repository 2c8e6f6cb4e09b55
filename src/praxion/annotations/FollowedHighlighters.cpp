/*
 * Copies the highlighters that an account follows from the service into the store, and asks again
 * 15 minutes after an attempt, until the account is retired. fetch() numbers its requests and
 * passes an answer to keep(), which writes each highlighter and then, through keepHighlights(),
 * its highlights in small transactions. What the store has and the answer lacks is deleted, except
 * for highlights in awaited titles. Other code may run between the transactions, so a newer answer
 * ends the work on an older one.
 */
#include "praxion/annotations/FollowedHighlighters.h"

#include "formats/Cfi.h"
#include "platform/Job.h"
#include "praxion/EngineLog.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/Anchoring.h"
#include "praxion/annotations/Highlighters.h"

#include <QCoreApplication>
#include <QJsonDocument>
#include <QUuid>

using sqlite::Database;

namespace {

/// So many highlights are stored before the window gets its turn.
constexpr qsizetype highlightsAtATime = 50;

/// Two accounts of one store may follow the same highlighter, or each other.
QString guidOfCopy(const AccountContext& account, const QJsonValue& highlighter)
{
    // The UUID is made from the name alone, so the same account and id give the same guid at each
    // fetch. That is how a later answer finds the copy that it has to update.
    return QUuid::createUuidV5(QUuid(), account.guid() + '/' + QString::number(highlighter["id"].toInteger()))
        .toString(QUuid::WithoutBraces);
}

/// A stranger's program may not bound what is typed into it.
QString noteOf(const QJsonValue& highlight)
{
    const QString note = highlight["note"].toString();
    if (note.size() <= LXHighlightCollection::longestNote)
        return note;
    // The ending is translated, so its length varies and is taken off the limit: the cut note and
    // its ending together are exactly `longestNote` long.
    const QString ending =
        "… "
        + QCoreApplication::translate("Sharing", "(This note is too long, and the rest of it was left out.)");
    return note.left(LXHighlightCollection::longestNote - ending.size()) + ending;
}

/// A known highlight keeps its place, which may have been found in another version than its owner's, until
/// the owner marks another passage or gets a new version. If nothing is told of what is around it, the
/// owner's program may be one that read PDFs in the order of their files.
void storeHighlight(Database& database, qint64 account, const QString& guid, const QJsonValue& highlight)
{
    // A highlight with unreadable or reversed ends is passed over. An earlier copy of it stays,
    // because keepHighlights() still counts its id among those that the answer has.
    const auto start = formats::Cfi::parse(highlight["start"].toString());
    const auto end = formats::Cfi::parse(highlight["end"].toString());
    if (!start || !end || *end < *start)
        return;
    const qint64 id = highlight["id"].toInteger();
    const QString title = highlight["title"].toString();
    const QString text = highlight["text"].toString();
    const QString around = highlight["around"].toString().left(longestAround);
    // The owner's place as one string, kept beside the place found here. Comparing it with the
    // next answer shows whether the owner moved the mark, whatever became of the local place.
    const QString place = QStringList{start->toString(), end->toString(), around}.join(' ');
    // This must run before the insertion below, which overwrites `source_place` for a known
    // highlight: the other way round, a moved mark would look unchanged and keep its old place.
    // For a new highlight, this matches no row.
    database.execute("UPDATE highlights SET title = ?3, start_cfi = ?4, end_cfi = ?5, selection = ?6, "
                     "source_text = ?6, around = ?8, in_file_order = ?8 = '', anchored_in = '', lost = 0 "
                     "WHERE highlighter = ?1 AND source_id = ?2 "
                     "AND (title != ?3 OR source_text != ?6 OR source_place != ?7)",
                     guid, id, title, start->toString(), end->toString(), text, place, around);
    database.execute(
        "INSERT INTO highlights (account, highlighter, source_id, title, start_cfi, end_cfi, selection, "
        "source_text, note, modified_ms, source_place, around, in_file_order) "
        "VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?7, ?8, ?9, ?10, ?11, ?11 = '') "
        "ON CONFLICT DO UPDATE SET note = ?8, modified_ms = ?9, source_place = ?10",
        account, guid, id, title, start->toString(), end->toString(), text, noteOf(highlight),
        QDateTime::fromString(highlight["modified"].toString(), Qt::ISODate).toMSecsSinceEpoch(), place,
        around);
}

} // namespace

FollowedHighlighters::FollowedHighlighters(std::shared_ptr<AccountContext> account,
                                           std::shared_ptr<Highlighters> highlighters)
    : m_account(std::move(account)), m_highlighters(std::move(highlighters))
{}

Task<> FollowedHighlighters::fetch()
{
    const auto self = shared_from_this();
    // Requests may overlap. If the second is answered first, `m_lastAnswered` is 2, and the first
    // answer is dropped when it comes.
    const int asked = ++m_lastAsked;
    try {
        const QJsonObject followed = co_await m_account->call({.path = "/api/followed"});
        // Without this, an answer of another shape would read as an empty list, and keep() would
        // delete the copies.
        if (!followed["highlighters"].isArray())
            throw ServiceClient::badAnswer();
        if (asked > m_lastAnswered) {
            // Set before the work starts, so that a keep() still busy with an older answer finds
            // itself outdated at its next check.
            m_lastAnswered = asked;
            co_await keep(followed);
        }
    } catch (const PraxionError& error) {
        qCInfo(engineLog) << "The followed highlighters were not fetched:" << error.what();
    }
    // Reached after a failure too, so that one missed answer doesn't end the fetching.
    if (!m_account->retired().stop_requested())
        m_nextFetch.start(longestAge, [this] { fetch(); });
}

/// Those whom one follows decide how much there is. What is cut short is made good by the next answer.
Task<> FollowedHighlighters::keep(QJsonObject followed)
{
    const int answer = m_lastAnswered;
    // Both are copied into the job, since comparing large answers takes place off this thread
    // while the members may change.
    const bool isKept = co_await inBackground([kept = m_kept, followed] { return kept == followed; });
    if (isKept || isOutdated(answer))
        co_return;
    // Empty until the last write is done. If this run is cut short or throws, the same answer
    // won't be taken for one already kept.
    m_kept.reset();
    m_awaitedTitles = QJsonDocument(followed["awaitedTitles"].toArray()).toJson();

    // Starts with every copy of this account, and loses those that the answer names. One's own
    // highlighters have no `published_by` and so are left alone.
    QStringList gone = m_account->store().readOrThrow([this](Database& database) {
        return database.column<QString>(
            "SELECT guid FROM highlighters WHERE account = ? AND published_by IS NOT NULL", m_account->id());
    });
    const QJsonArray highlighters = followed["highlighters"].toArray();
    for (const QJsonValue highlighter : highlighters) {
        const QString guid = guidOfCopy(*m_account, highlighter);
        gone.removeOne(guid);
        // A copy is stored as not shared, so the query with which the publisher describes public
        // highlighters doesn't match it.
        m_account->store().writeOrThrow([&](Database& database) {
            database.execute("INSERT INTO highlighters (guid, account, label, color, shared, published_by) "
                             "VALUES (?1, ?2, ?3, ?4, 0, ?5) "
                             "ON CONFLICT DO UPDATE SET label = ?3, color = ?4, published_by = ?5",
                             guid, m_account->id(), highlighter["label"].toString(),
                             highlighter["color"].toInt(), highlighter["owner"].toString());
        });
        if (!co_await keepHighlights(guid, highlighter["highlights"].toArray(), answer))
            co_return;
    }
    for (const QString& guid : std::as_const(gone)) {
        if (!co_await keepHighlights(guid, {}, answer))
            co_return;
        // Highlights in awaited titles survived the call above. Their highlighter stays with them
        // until a later answer lets them go.
        m_account->store().writeOrThrow([&](Database& database) {
            database.execute("DELETE FROM highlighters WHERE guid = ? "
                             "AND guid NOT IN (SELECT highlighter FROM highlights)",
                             guid);
        });
    }
    m_kept = followed;
    m_highlighters->reloadFollowed();
}

Task<bool> FollowedHighlighters::keepHighlights(QString guid, QJsonArray highlights, int answer)
{
    QSet<qint64> ids;
    for (const QJsonValue highlight : std::as_const(highlights))
        ids.insert(highlight["id"].toInteger());
    // Titles that are awaited are left out, so a highlight missing from the answer isn't deleted
    // when its title is among them.
    QList<qint64> gone = m_account->store().readOrThrow([&](Database& database) {
        return database.column<qint64>("SELECT source_id FROM highlights WHERE highlighter = ? "
                                       "AND title NOT IN (SELECT value FROM json_each(?))",
                                       guid, m_awaitedTitles);
    });
    gone.removeIf([&](qint64 id) { return ids.contains(id); });

    // One index runs through both lists. With 120 highlights and 10 gone, the transactions cover 0
    // to 49, 50 to 99 and 100 to 129, and index 120 is `gone[0]`.
    const qsizetype count = highlights.size() + gone.size();
    for (qsizetype next = 0; next < count;) {
        m_account->store().writeOrThrow([&](Database& database) {
            for (const qsizetype end = std::min(count, next + highlightsAtATime); next < end; ++next) {
                if (next < highlights.size())
                    storeHighlight(database, m_account->id(), guid, highlights[next]);
                else
                    database.execute("DELETE FROM highlights WHERE highlighter = ? AND source_id = ?", guid,
                                     gone[next - highlights.size()]);
            }
        });
        co_await nextTurn().toTask();
        // While this was suspended, a newer answer may have come; going on would write older data
        // over it.
        if (isOutdated(answer))
            co_return false;
    }
    co_return true;
}

bool FollowedHighlighters::isOutdated(int answer) const
{
    return answer != m_lastAnswered || m_account->retired().stop_requested();
}
