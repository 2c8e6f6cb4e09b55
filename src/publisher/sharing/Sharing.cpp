/*
 * Keeps follows and public highlighters in the store, and answers an account with what those it
 * follows have published. The current instructor is held in memory under a mutex: enrol sets it,
 * introduceInstructor makes accounts follow it, and highlightersFor uses it to leave out former
 * instructors. An account gets the instructor's notes only after both calls, first enrol and then
 * introduceInstructor.
 */
#include "publisher/sharing/Sharing.h"

#include "publisher/Refusal.h"
#include "publisher/Store.h"

#include <QJsonDocument>

#include <numeric>

namespace publisher {
namespace {

using sqlite::Database;

constexpr int mostPublicHighlighters = 100;
// The same guid each time, so that publishing the instructor's highlighter again replaces the last
// one and doesn't add another.
constexpr auto instructorHighlighterGuid = "instructor";

/// The program refuses an answer of over 64 MB, and would show none of them.
constexpr qsizetype mostBytesFollowed = 60 << 20;

/// Enough for a large class. Opening a title takes the program longer with each of them.
constexpr qsizetype mostHighlightsFollowed = 20'000;

// A highlighter ready to be answered, with the two sizes by which highlightersFor decides what to
// leave out.
struct FollowedHighlighter
{
    QJsonObject json;
    qsizetype bytes;
    qsizetype highlights;
};

// Keeps the highlights whose title is among `titles`, and replaces an alias by the title's id.
// With "old" leading to "new", a highlight in "old" is answered as one in "new".
QJsonArray highlightsIn(const QHash<QString, QString>& titles, const QByteArray& stored)
{
    QJsonArray highlights;
    for (const QJsonValue value : QJsonDocument::fromJson(stored).array()) {
        QJsonObject highlight = value.toObject();
        if (const auto title = titles.find(highlight["title"].toString()); title != titles.end()) {
            highlight["title"] = *title;
            highlights.append(highlight);
        }
    }
    return highlights;
}

} // namespace

Sharing::Sharing(Store& store, Accounts& accounts) : m_store(store), m_accounts(accounts) {}

void Sharing::follow(const QString& account, const QString& email)
{
    const auto followed = m_accounts.guidOf(email);
    if (!followed)
        throw Refusal(Refusal::NotFound, tr("There is no account with this email address."));
    if (followed == account)
        throw Refusal(Refusal::BadRequest, tr("This is your own email address."));
    m_store.transaction([&](Database& database) {
        // Following someone twice changes nothing and is no failure.
        database.execute("INSERT INTO follows VALUES (?, ?) ON CONFLICT DO NOTHING", account, followed);
    });
}

void Sharing::unfollow(const QString& account, const QString& email)
{
    m_store.transaction([&](Database& database) {
        database.execute("DELETE FROM follows WHERE follower = ? AND followed = ?", account,
                         m_accounts.guidOf(email));
    });
}

QList<Account> Sharing::followedBy(const QString& account)
{
    // The transaction yields just the GUIDs; the accounts are looked up once it is over.
    return accountsOf(m_store.transaction([&](Database& database) {
        return database.column<QString>("SELECT followed FROM follows WHERE follower = ?", account);
    }));
}

QList<Account> Sharing::followersOf(const QString& account)
{
    return accountsOf(m_store.transaction([&](Database& database) {
        return database.column<QString>("SELECT follower FROM follows WHERE followed = ?", account);
    }));
}

void Sharing::publish(const QString& account, const QString& guid, const SharedHighlighter& highlighter)
{
    const QByteArray highlights = QJsonDocument(highlighter.highlights).toJson(QJsonDocument::Compact);
    m_store.transaction([&](Database& database) {
        // Leaves out the highlighter being replaced: an account with 100 can still update one, as
        // 99 are counted, but a new one finds 100 and is refused. Counting and writing share a
        // transaction, so no other write comes between them.
        if (database.value<int>("SELECT count(*) FROM public_highlighters WHERE account = ? AND guid != ?",
                                account, guid)
            >= mostPublicHighlighters) {
            throw Refusal(
                Refusal::Forbidden,
                tr("An account can have up to %1 public highlighters.").arg(mostPublicHighlighters));
        }
        // An update leaves the row's id alone, so a republished highlighter keeps its id and its
        // position in the answer of highlightersFor.
        database.execute("INSERT INTO public_highlighters (account, guid, label, color, highlights) "
                         "VALUES (?1, ?2, ?3, ?4, ?5) "
                         "ON CONFLICT DO UPDATE SET label = ?3, color = ?4, highlights = ?5",
                         account, guid, highlighter.label, highlighter.color, highlights);
    });
}

void Sharing::withdraw(const QString& account, const QString& guid)
{
    m_store.transaction([&](Database& database) {
        database.execute("DELETE FROM public_highlighters WHERE account = ? AND guid = ?", account, guid);
    });
}

QJsonArray Sharing::highlightersFor(const QString& account, const QHash<QString, QString>& titles)
{
    // Copied under the lock, which is released before the query, so that a long answer doesn't
    // hold up enrol.
    const auto instructor = [this] {
        const std::scoped_lock lock(m_mutex);
        return m_instructorAccount;
    }();
    QList<FollowedHighlighter> highlighters;
    m_store.transaction([&](Database& database) {
        // An account with an empty password hash was made for an instructor. Its highlighters are
        // passed over unless it is the current one, so a former instructor disappears although the
        // follows remain. IS, unlike =, also gives a plain true or false when there is no
        // instructor.
        for (const auto& row :
             database.query("SELECT id, account, label, color, highlights FROM public_highlighters "
                            "JOIN follows ON followed = account WHERE follower = ? AND (account IS ? OR "
                            "account NOT IN (SELECT guid FROM accounts WHERE length(password_hash) = 0)) "
                            "ORDER BY id",
                            account, instructor)) {
            if (const QJsonArray highlights = highlightsIn(titles, row.blob(4)); !highlights.isEmpty()) {
                // The bytes are those of all the stored highlights, including ones in other
                // titles, while the count covers just the ones answered.
                highlighters.append({{{"id", row.integer(0)},
                                      {"owner", m_accounts.find(row.text(1)).fullName()},
                                      {"label", row.text(2)},
                                      {"color", row.integer(3)},
                                      {"highlights", highlights}},
                                     row.blob(4).size(),
                                     highlights.size()});
            }
        }
    });
    const auto total = [&](qsizetype FollowedHighlighter::*size) {
        return std::transform_reduce(highlighters.cbegin(), highlighters.cend(), qsizetype(0), std::plus(),
                                     std::mem_fn(size));
    };
    // Leaves out whole highlighters, the largest in bytes first, even when it is the count that is
    // too high. With 40, 15 and 10 MB the total of 65 is over the limit, so the one of 40 goes and
    // 25 remain. An empty list totals 0, so max_element is never given one.
    while (total(&FollowedHighlighter::bytes) > mostBytesFollowed
           || total(&FollowedHighlighter::highlights) > mostHighlightsFollowed) {
        const auto largest = std::ranges::max_element(highlighters, {}, &FollowedHighlighter::bytes);
        qCWarning(serviceLog) << "Too much is followed: left out" << largest->json["label"].toString();
        highlighters.erase(largest);
    }
    QJsonArray answer;
    std::ranges::transform(highlighters, std::back_inserter(answer), &FollowedHighlighter::json);
    return answer;
}

void Sharing::enrol(const std::optional<Instructor>& instructor)
{
    // Held until the account and the highlighter are stored, so that two calls can't interleave.
    // The mutex isn't recursive: accountFor and publish, which run under it, must not lock it.
    const std::scoped_lock lock(m_mutex);
    if (m_instructor == instructor)
        return;
    // Set before m_instructor: if this throws, the old instructor stays on record and the next
    // call with the new one tries again instead of returning early.
    m_instructorAccount = instructor ? accountFor(*instructor) : std::nullopt;
    m_instructor = instructor;
}

// None when the address belongs to an account with a password. Nothing is published then, and
// introduceInstructor has nobody to follow.
std::optional<QString> Sharing::accountFor(const Instructor& instructor)
{
    const auto account = m_accounts.keepWithoutPassword(
        {.email = instructor.email, .firstName = instructor.firstName, .lastName = instructor.lastName});
    if (account)
        publish(*account, instructorHighlighterGuid, instructor.highlighter);
    else
        qCWarning(serviceLog).noquote()
            << "Nobody gets the instructor's notes, since" << instructor.email
            << "has an account with a password: give the instructor another address";
    return account;
}

void Sharing::introduceInstructor(const QString& account)
{
    const std::scoped_lock lock(m_mutex);
    // The instructor's own account must not follow itself.
    if (!m_instructorAccount || m_instructorAccount == account)
        return;
    m_store.transaction([&](Database& database) {
        // The introduction outlasts the follow. After an account has unfollowed, this insert adds
        // no row and the follow isn't made again. One transaction covers both, so an introduction
        // can't be stored without its follow.
        if (database.execute("INSERT INTO introductions VALUES (?, ?) ON CONFLICT DO NOTHING", account,
                             m_instructorAccount))
            database.execute("INSERT INTO follows VALUES (?, ?) ON CONFLICT DO NOTHING", account,
                             m_instructorAccount);
    });
}

// Sorted by full name as the locale orders it, since the queries give no order.
QList<Account> Sharing::accountsOf(const QStringList& guids)
{
    QList<Account> accounts;
    for (const QString& guid : guids)
        accounts.append(m_accounts.find(guid));
    std::ranges::sort(accounts, [](const Account& a, const Account& b) {
        return a.fullName().localeAwareCompare(b.fullName()) < 0;
    });
    return accounts;
}

} // namespace publisher
