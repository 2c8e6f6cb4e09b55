/*
 * Sends an account's public highlighters to the service, and withdraws those that are no longer
 * public. What has to be sent stands in the `unsent_changes` table, so a failed sending loses
 * nothing. Edits, a changed list and a restored connection start a timer; sendAll() then takes one
 * change after another, has send() bring the service up to the present state, and removes the rows
 * that this covers.
 */
#include "praxion/annotations/HighlightPublisher.h"

#include "praxion/EngineLog.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/Highlighters.h"
#include "publisher/sharing/SharedHighlighter.h"

#include <QCoreApplication>
#include <QJsonArray>

using sqlite::Database;

// Or the service would refuse highlighters of a new colour.
static_assert(publisher::highlighterColorCount == int(LXHighlighterColorEnum::Count));

namespace {

/// With these the service refuses the highlighter itself, so sending it again would not help.
bool isFinal(const PraxionError& error)
{
    // Other errors pass through send() to sendAll(), which keeps the change in the table and tries
    // again later.
    return std::ranges::any_of(std::array{400, 403, 413},
                               [&](int status) { return ServiceClient::isRefusal(error, status); });
}

/// None unless it is there and public.
std::optional<QJsonObject> describe(Database& database, const QString& guid)
{
    // Stays on its row while the highlights are read, since label and colour are taken from it at
    // the end.
    auto highlighter =
        database.query("SELECT label, color FROM highlighters WHERE guid = ? AND shared", guid);
    if (!highlighter.step())
        return std::nullopt;
    QJsonArray highlights;
    for (const auto& row :
         database.query("SELECT id, title, start_cfi, end_cfi, selection, note, modified_ms, around "
                        "FROM highlights WHERE highlighter = ?",
                        guid)) {
        // `Qt::ISODate` has whole seconds: 1,500 ms is sent as 1970-01-01T00:00:01Z.
        highlights.append(QJsonObject{
            {"id", row.integer(0)},
            {"title", row.text(1)},
            {"start", row.text(2)},
            {"end", row.text(3)},
            {"text", row.text(4)},
            {"around", row.text(7)},
            {"note", row.text(5)},
            {"modified", QDateTime::fromMSecsSinceEpoch(row.integer(6), Qt::UTC).toString(Qt::ISODate)}});
    }
    return QJsonObject{
        {"label", highlighter.text(0)}, {"color", highlighter.integer(1)}, {"highlights", highlights}};
}

} // namespace

HighlightPublisher::HighlightPublisher(std::shared_ptr<AccountContext> account, Highlighters& highlighters)
    : m_account(std::move(account))
{
    highlighters.observe().subscribe(&m_subscriber, [this] { sendAfter(0ms); });
    highlighters.highlightsEdited.subscribe(&m_subscriber, [this] { sendAfter(editPause); });
    // Sends what is waiting as soon as there is a connection, rather than after the rest of
    // `retryWait`.
    NetworkMonitor::shared().onlineStatus().subscribe(&m_subscriber, [this](bool isOnline) {
        if (isOnline)
            sendAfter(0ms);
    });
}

Task<> HighlightPublisher::finish()
{
    constexpr auto longestWait = 3s;
    const auto self = shared_from_this();
    // Must come before `m_end` is read, because a new run replaces it. If a run is already under
    // way, this returns at once and `m_end` belongs to that run. Either the end of the run or the
    // timer resolves it, so closing waits three seconds at most.
    sendAll();
    m_nextSending.start(longestWait, [end = m_end] { end.resolve(); });
    co_await m_end.job().toTask();
}

void HighlightPublisher::sendAfter(std::chrono::milliseconds wait)
{
    if (!m_account->retired().stop_requested() && nextChange())
        m_nextSending.start(wait, [this] { sendAll(); });
}

/// One at a time, so that an older state never overtakes a newer.
Task<> HighlightPublisher::sendAll()
{
    const auto self = shared_from_this();
    // A call during a run can return at once: the loop looks for the next change after each
    // sending, and so finds what was added meanwhile.
    if (std::exchange(m_isSending, true))
        co_return;
    // Only after the check above, or a second call would replace the end that finish() is waiting
    // for.
    m_end = {};
    try {
        while (const auto change = nextChange()) {
            co_await send(change->guid);
            // An edit made during the sending adds a row with a higher id, which stays. If 9 was
            // the latest and 10 came meanwhile, rows up to 9 go and the highlighter is sent once
            // more.
            m_account->store().writeOrThrow([&](Database& database) {
                database.execute("DELETE FROM unsent_changes WHERE highlighter = ? AND id <= ?", change->guid,
                                 change->latestId);
            });
        }
    } catch (const PraxionError& error) {
        qCInfo(engineLog) << "A public highlighter will be sent later:" << error.what();
        sendAfter(retryWait);
    }
    m_isSending = false;
    m_end.resolve();
}

Task<> HighlightPublisher::send(QString guid)
{
    std::optional<QJsonObject> body;
    // A failed `read` would look like a highlighter that is gone.
    m_account->store().writeOrThrow([&](Database& database) { body = describe(database, guid); });
    const ServiceRequest withdrawal{.method = "DELETE", .path = "/api/highlighters/" + guid};
    if (body) {
        try {
            co_await m_account->fetch({.method = "POST", .path = withdrawal.path, .body = body});
            m_refused.remove(guid);
            // Leaves out the withdrawal below, which would delete what was just accepted.
            co_return;
        } catch (const PraxionError& error) {
            if (!isFinal(error))
                throw;
            qCWarning(engineLog) << "The service refused a public highlighter:" << error.what();
            reportRefusal(guid, body->value("label").toString(), error);
        }
    } else {
        // Forgotten once it is no longer public, so that a refusal after it is shared again is
        // reported anew.
        m_refused.remove(guid);
    }
    // Also after a refusal: the old copy may show notes that have since been deleted.
    co_await m_account->fetch(withdrawal);
}

void HighlightPublisher::reportRefusal(const QString& guid, const QString& label, const PraxionError& refusal)
{
    // The withdrawal after a refusal may fail and leave the change in the table. The next attempt
    // is then refused again, but reported just once.
    if (m_refused.contains(guid))
        return;
    m_refused.insert(guid);
    const QString message = QCoreApplication::translate(
        "Sharing",
        "Those who follow you can’t see “%1”: the service refused it. It may hold too much, or you "
        "may have too many public highlighters. Its highlights and notes are safe on this computer.");
    m_account->store().report(PraxionError::taskFailed(refusal.domain(), refusal.code(), message.arg(label)));
}

// Takes the newest row of the account, whose id is also the highest for its highlighter. With rows
// A1, B2 and A3 it gives A with 3; once A1 and A3 are removed, B2 is next. Several edits of one
// highlighter thus cost one sending.
std::optional<HighlightPublisher::Change> HighlightPublisher::nextChange() const
{
    return m_account->store().read([this](Database& database) {
        auto row = database.query(
            "SELECT highlighter, id FROM unsent_changes WHERE account = ? ORDER BY id DESC", m_account->id());
        return row.step() ? std::optional(Change{row.text(0), row.integer(1)}) : std::nullopt;
    });
}
