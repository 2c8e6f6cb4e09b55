#include "praxion/annotations/FollowedHighlighters.h"

#include "formats/Cfi.h"
#include "praxion/EngineLog.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/Highlighters.h"

#include <QCoreApplication>
#include <QUuid>

using sqlite::Database;

namespace {

/// Two accounts of one store may follow the same highlighter, or each other.
QString guidOfCopy(const AccountContext& account, const QJsonValue& highlighter)
{
    return QUuid::createUuidV5(QUuid(), account.guid() + '/' + QString::number(highlighter["id"].toInteger()))
        .toString(QUuid::WithoutBraces);
}

/// A stranger's program may not bound what is typed into it.
QString noteOf(const QJsonValue& highlight)
{
    const QString note = highlight["note"].toString();
    if (note.size() <= LXHighlightCollection::longestNote)
        return note;
    const QString ending =
        "… "
        + QCoreApplication::translate("Sharing", "(This note is too long, and the rest of it was left out.)");
    return note.left(LXHighlightCollection::longestNote - ending.size()) + ending;
}

/// A known highlight keeps its place, which may have been found in another version than its owner's, until
/// the owner marks another passage.
void storeHighlights(Database& database, qint64 account, const QString& guid, const QJsonArray& highlights)
{
    const auto known =
        database.column<qint64>("SELECT source_id FROM highlights WHERE highlighter = ?", guid);
    QSet<qint64> gone(known.cbegin(), known.cend());
    for (const QJsonValue highlight : highlights) {
        const auto start = formats::Cfi::parse(highlight["start"].toString());
        const auto end = formats::Cfi::parse(highlight["end"].toString());
        if (!start || !end || *end < *start)
            continue;
        const qint64 id = highlight["id"].toInteger();
        const QString title = highlight["title"].toString();
        const QString text = highlight["text"].toString();
        const QString place = start->toString() + ' ' + end->toString();
        gone.remove(id);
        database.execute("UPDATE highlights SET title = ?3, start_cfi = ?4, end_cfi = ?5, selection = ?6, "
                         "anchored_in = '', lost = 0 WHERE highlighter = ?1 AND source_id = ?2 "
                         "AND (title != ?3 OR selection != ?6 OR source_place != ?7)",
                         guid, id, title, start->toString(), end->toString(), text, place);
        database.execute(
            "INSERT INTO highlights (account, highlighter, source_id, title, start_cfi, end_cfi, selection, "
            "note, modified_ms, source_place) VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10) "
            "ON CONFLICT DO UPDATE SET note = ?8, modified_ms = ?9, source_place = ?10",
            account, guid, id, title, start->toString(), end->toString(), text, noteOf(highlight),
            QDateTime::fromString(highlight["modified"].toString(), Qt::ISODate).toMSecsSinceEpoch(), place);
    }
    for (const qint64 id : std::as_const(gone))
        database.execute("DELETE FROM highlights WHERE highlighter = ? AND source_id = ?", guid, id);
}

void storeHighlighters(Database& database, const AccountContext& account, const QJsonArray& highlighters)
{
    QStringList gone = database.column<QString>(
        "SELECT guid FROM highlighters WHERE account = ? AND published_by IS NOT NULL", account.id());
    for (const QJsonValue highlighter : highlighters) {
        const QString guid = guidOfCopy(account, highlighter);
        gone.removeOne(guid);
        database.execute("INSERT INTO highlighters (guid, account, label, color, shared, published_by) "
                         "VALUES (?1, ?2, ?3, ?4, 0, ?5) "
                         "ON CONFLICT DO UPDATE SET label = ?3, color = ?4, published_by = ?5",
                         guid, account.id(), highlighter["label"].toString(), highlighter["color"].toInt(),
                         highlighter["owner"].toString());
        storeHighlights(database, account.id(), guid, highlighter["highlights"].toArray());
    }
    for (const QString& guid : std::as_const(gone))
        database.execute("DELETE FROM highlighters WHERE guid = ?", guid);
}

} // namespace

FollowedHighlighters::FollowedHighlighters(std::shared_ptr<AccountContext> account,
                                           std::shared_ptr<Highlighters> highlighters)
    : m_account(std::move(account)), m_highlighters(std::move(highlighters))
{}

Task<> FollowedHighlighters::fetch()
{
    const auto self = shared_from_this();
    const int asked = ++m_lastAsked;
    try {
        const QJsonValue highlighters =
            (co_await m_account->call({.path = "/api/followed"})).value("highlighters");
        if (!highlighters.isArray())
            throw ServiceClient::badAnswer();
        if (asked > m_lastAnswered) {
            m_lastAnswered = asked;
            keep(highlighters.toArray());
        }
    } catch (const PraxionError& error) {
        qCInfo(engineLog) << "The followed highlighters were not fetched:" << error.what();
    }
}

void FollowedHighlighters::keep(const QJsonArray& highlighters)
{
    if (m_kept == highlighters)
        return;
    m_account->store().writeOrThrow(
        [&](Database& database) { storeHighlighters(database, *m_account, highlighters); });
    m_kept = highlighters;
    m_highlighters->reloadFollowed();
}
