#pragma once

#include "publisher/accounts/Accounts.h"
#include "publisher/sharing/SharedHighlighter.h"

#include <QHash>

#include <mutex>

namespace publisher {

/// Who follows whom, and each account's public highlighters. Owned by the Service. Accounts are named by
/// GUID; failures are Refusals.
class Sharing
{
public:
    Sharing(Store& store, Accounts& accounts);

    void follow(const QString& account, const QString& email);
    void unfollow(const QString& account, const QString& email);

    /// Both by name.
    QList<Account> followedBy(const QString& account);
    QList<Account> followersOf(const QString& account);

    /// Takes the place of what the account has published under `guid`.
    void publish(const QString& account, const QString& guid, const SharedHighlighter& highlighter);
    void withdraw(const QString& account, const QString& guid);

    /// What the accounts that it follows have published in those titles, as the call answers it. `titles` are
    /// their ids, by id and by alias.
    QJsonArray highlightersFor(const QString& account, const QHash<QString, QString>& titles);

    /// Gives the instructor an account and publishes the highlighter as it is now, but not if a person has
    /// that address. Whoever was the instructor before is followed no longer.
    void enrol(const std::optional<Instructor>& instructor);
    /// Has the account follow the enrolled instructor, but only once: it may unfollow.
    void introduceInstructor(const QString& account);

private:
    QList<Account> accountsOf(const QStringList& guids);
    std::optional<QString> accountFor(const Instructor& instructor);

    Store& m_store;
    Accounts& m_accounts;
    std::mutex m_mutex;
    std::optional<Instructor> m_instructor;
    std::optional<QString> m_instructorAccount;
};

} // namespace publisher
