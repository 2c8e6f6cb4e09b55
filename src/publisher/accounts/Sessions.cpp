/*
 * Keeps track of sign-ins in two halves: a row in the sessions table says whether a sign-in still
 * holds, and signed tokens carry the id of that row. begin() writes the row and derives an access
 * token, and derive() makes further tokens for the same row, so that deleting the row disables
 * them together. check() looks at signature and purpose first, then at the database, and moves the
 * end of the row forward. spend() is check() plus a note in spent_tickets that makes the next
 * check() of the same ticket fail.
 */
#include "publisher/accounts/Sessions.h"

#include "publisher/Refusal.h"
#include "publisher/Store.h"
#include "publisher/accounts/Accounts.h"

#include <QUuid>

#include <chrono>

namespace publisher {
namespace {

using namespace std::chrono_literals;

constexpr std::chrono::seconds longestAbsence = std::chrono::days(365);
/// So that few calls have to write anything.
constexpr std::chrono::seconds prolongedAfter = 24h;

struct Terms
{
    const char* purpose;
    std::optional<std::chrono::seconds> lifetime; ///< none for a token that lasts as long as its session
};

// derive() and check() both take the terms from here, so that a kind is signed and verified with
// the same purpose. Changing a text disables the tokens of that kind already handed out.
Terms termsOf(Sessions::Kind kind)
{
    switch (kind) {
    case Sessions::Kind::Access:
        return {"access", std::nullopt};
    case Sessions::Kind::Browser: // a page may stay open for days, with what has been entered in it
        return {"browser", std::nullopt};
    case Sessions::Kind::BrowserTicket:
        return {"browser-ticket", 5min};
    case Sessions::Kind::SignInTicket:
        return {"sign-in-ticket", 10min};
    }
    Q_UNREACHABLE();
}

QString newId()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

Refusal refusalOf(Sessions::Kind kind)
{
    const bool isLink = kind == Sessions::Kind::BrowserTicket || kind == Sessions::Kind::SignInTicket;
    return {Refusal::Unauthorized, isLink ? tr("This link has expired or has already been used.")
                                          : tr("You are not signed in, or your sign-in has expired.")};
}

} // namespace

Sessions::Sessions(Store& store) : m_store(store), m_signer(store) {}

QString Sessions::begin(const Account& account)
{
    // Purpose, token id and end stay unset here, as derive() chooses them anew.
    const Claims claims{.account = account.guid, .email = account.email, .session = newId()};
    m_store.transaction([&](sqlite::Database& database) {
        // Mere tidying, since check() refuses a session that has ended whether or not its row is
        // still there.
        database.execute("DELETE FROM sessions WHERE ends < ?", m_store.now());
        database.execute("INSERT INTO sessions VALUES (?, ?, ?)", claims.session, account.guid,
                         m_store.now() + longestAbsence.count());
    });
    return derive(claims, Kind::Access);
}

void Sessions::end(const Claims& claims)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("DELETE FROM sessions WHERE id = ?", claims.session);
    });
}

void Sessions::endOthers(const Claims& kept)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("DELETE FROM sessions WHERE account = ? AND id <> ?", kept.account, kept.session);
    });
}

void Sessions::endAll(const QString& account)
{
    endOthers({.account = account});
}

QString Sessions::derive(const Claims& from, Kind kind) const
{
    const Terms terms = termsOf(kind);
    // A browser ticket made at 1000 ends at 1300. A kind without a lifetime gets 0, which sign()
    // leaves out of the token.
    const qint64 ends = terms.lifetime ? m_store.now() + terms.lifetime->count() : 0;
    return m_signer.sign({terms.purpose, newId(), from.account, from.email, from.session, ends});
}

Claims Sessions::check(const QString& token, Kind kind)
{
    const Terms terms = termsOf(kind);
    const auto claims = m_signer.verify(token, terms.purpose);
    // Reads the claims without a test, so it may run only after the check for none below.
    const auto isLive = [&](sqlite::Database& database) {
        if (terms.lifetime && claims->ends <= m_store.now())
            return false;
        if (database.value<bool>("SELECT 1 FROM spent_tickets WHERE id = ?", claims->id))
            return false;
        return database
            .value<bool>("SELECT 1 FROM sessions WHERE id = ? AND ends > ?", claims->session, m_store.now())
            .has_value();
    };
    if (!claims || !m_store.transaction(isLive))
        throw refusalOf(kind);
    prolong(*claims);
    return *claims;
}

void Sessions::prolong(const Claims& claims)
try {
    m_store.transaction([&](sqlite::Database& database) {
        // With 365 days and 24 hours, a row is written only if it ends sooner than 364 days from
        // now, so at most about once a day for a session in steady use.
        database.execute("UPDATE sessions SET ends = ?1 + ?2 WHERE id = ?3 AND ends < ?1 + ?2 - ?4",
                         m_store.now(), qint64(longestAbsence.count()), claims.session,
                         qint64(prolongedAfter.count()));
    });
} catch (const sqlite::Error&) {
    // A full disk keeps nobody from their books, and there is a year left to try again.
}

Claims Sessions::spend(const QString& ticket, Kind kind)
{
    // Check and note share one transaction, so that a second use cannot come between them. check()
    // opens its own inside this one.
    return m_store.transaction([&](sqlite::Database& database) {
        const Claims claims = check(ticket, kind);
        // A ticket past its end is refused for that alone, so its note can go. This holds only for
        // kinds with a lifetime.
        database.execute("DELETE FROM spent_tickets WHERE ends < ?", m_store.now());
        database.execute("INSERT INTO spent_tickets VALUES (?, ?)", claims.id, claims.ends);
        return claims;
    });
}

} // namespace publisher
