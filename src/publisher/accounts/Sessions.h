#pragma once

#include "publisher/accounts/TokenSigner.h"

namespace publisher {

struct Account;

/// Who is signed in. A session begins with an access token; every other kind of token derives from
/// one and ends with it. It lasts for as long as it is used at least once a year. Owned by the Service.
class Sessions
{
public:
    enum class Kind {
        Access,        ///< the program's bearer token
        Browser,       ///< a cookie, good for the pages alone
        BrowserTicket, ///< traded once for that cookie
        SignInTicket,  ///< traded once for a new session
    };

    explicit Sessions(Store& store);

    /// Answers the access token.
    QString begin(const Account& account);
    void end(const Claims& claims);
    /// Of the same account.
    void endOthers(const Claims& kept);
    void endAll(const QString& account);

    QString derive(const Claims& from, Kind kind) const;

    /// Throws a Refusal unless the token is good.
    Claims check(const QString& token, Kind kind);
    /// As check(), but succeeds only once.
    Claims spend(const QString& ticket, Kind kind);

private:
    void prolong(const Claims& claims);

    Store& m_store;
    TokenSigner m_signer;
};

} // namespace publisher
