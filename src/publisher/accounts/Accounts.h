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
    Account authenticate(const QString& email, const QString& password);
    /// The one student of a service has no account yet, or it was lost.
    bool awaitsStudent();
    Account find(const QString& guid);
    std::optional<QString> guidOf(const QString& email);
    void setAcceptedTerms(const QString& guid, bool accepted);

private:
    QString guidFor(const QString& email) const;
    QByteArray hash(const QString& password) const;

    Store& m_store;
    const bool m_cheapHashing;
    const bool m_hasOneStudent;
    const QUuid m_guids; ///< the namespace that they are made in, so that no two services share one
    const std::function<QStringList(const QString& email)> m_knownGuids;
    Throttle m_guesses;
};

} // namespace publisher
