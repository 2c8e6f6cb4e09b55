#pragma once

#include "publisher/accounts/Throttle.h"

#include <QJsonObject>
#include <QUuid>

namespace publisher {

class Store;
struct ServerOptions;

struct Account
{
    QString guid;
    QString email;
    QString firstName;
    QString lastName;
    bool acceptedTerms = false;

    QString fullName() const { return firstName + ' ' + lastName; }
    QJsonObject toJson() const;
};

/// Who has an account, and their passwords as Argon2id hashes. Owned by the Service. Failures are
/// Refusals whose message belongs on the form.
class Accounts
{
public:
    Accounts(Store& store, const ServerOptions& options);

    /// Takes the email address and the names from `details`.
    Account create(const Account& details, const QString& password);
    /// Makes or renames an account that nobody can sign in to, and answers its GUID. None if the address
    /// is that of an ordinary account.
    std::optional<QString> keepWithoutPassword(const Account& details);
    /// `client` is where the attempt comes from, so that nobody's guesses keep others out.
    Account authenticate(const QString& email, const QString& password, const QString& client);
    /// Of an account that somebody can sign in to, or could before the service lost its password.
    void setPassword(const QString& email, const QString& password);
    /// Throws a Refusal unless it is a sensible one to choose.
    static void checkChoice(const QString& password);

    /// Those that somebody can sign in to.
    QList<Account> all();
    Account find(const QString& guid);
    std::optional<QString> guidOf(const QString& email);
    void setAcceptedTerms(const QString& guid, bool accepted);

    QByteArray hash(const QString& password) const;
    /// Also if Caps Lock was on, now or when the password was chosen.
    static bool matches(const QByteArray& hash, const QString& password);

private:
    void normalizeEmails();
    QString guidFor(const QString& email) const;

    Store& m_store;
    const bool m_cheapHashing;
    const bool m_hasOneStudent;
    const QUuid m_guids; ///< the namespace that they are made in, so that no two services share one
    const std::function<QStringList(const QString& email)> m_knownGuids;
    /// Enough for whoever has forgotten which password it was, as well as for a classmate's jokes.
    Throttle m_guesses{50};
};

} // namespace publisher
