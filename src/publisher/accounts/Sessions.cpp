#include "publisher/accounts/Sessions.h"

#include "publisher/Refusal.h"
#include "publisher/Store.h"
#include "publisher/accounts/Accounts.h"

#include <QUuid>

#include <chrono>

namespace publisher {
namespace {

using namespace std::chrono_literals;

struct Terms
{
    const char* purpose;
    std::chrono::seconds lifetime;
};

Terms termsOf(Sessions::Kind kind)
{
    constexpr std::chrono::days signIn(365);
    switch (kind) {
    case Sessions::Kind::Access:
        return {"access", signIn};
    case Sessions::Kind::Browser: // a page may stay open for days, with what has been entered in it
        return {"browser", signIn};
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
    const Claims claims{.account = account.guid, .email = account.email, .session = newId()};
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("DELETE FROM sessions WHERE ends < ?", m_store.now());
        database.execute("INSERT INTO sessions VALUES (?, ?, ?)", claims.session, account.guid,
                         m_store.now() + termsOf(Kind::Access).lifetime.count());
    });
    return derive(claims, Kind::Access);
}

void Sessions::end(const Claims& claims)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("DELETE FROM sessions WHERE id = ?", claims.session);
    });
}

QString Sessions::derive(const Claims& from, Kind kind) const
{
    const Terms terms = termsOf(kind);
    return m_signer.sign({terms.purpose, newId(), from.account, from.email, from.session,
                          m_store.now() + terms.lifetime.count()});
}

Claims Sessions::check(const QString& token, Kind kind)
{
    const auto claims = m_signer.verify(token, termsOf(kind).purpose);
    const auto isLive = [&](sqlite::Database& database) {
        if (database.value<bool>("SELECT 1 FROM spent_tickets WHERE id = ?", claims->id))
            return false;
        return database
            .value<bool>("SELECT 1 FROM sessions WHERE id = ? AND ends > ?", claims->session, m_store.now())
            .has_value();
    };
    if (!claims || !m_store.transaction(isLive))
        throw refusalOf(kind);
    return *claims;
}

Claims Sessions::spend(const QString& ticket, Kind kind)
{
    return m_store.transaction([&](sqlite::Database& database) {
        const Claims claims = check(ticket, kind);
        database.execute("DELETE FROM spent_tickets WHERE ends < ?", m_store.now());
        database.execute("INSERT INTO spent_tickets VALUES (?, ?)", claims.id, claims.ends);
        return claims;
    });
}

} // namespace publisher
