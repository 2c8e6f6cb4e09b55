#pragma once

#include "praxion/LXLink.h"
#include "praxion/ProgressEvent.h"
#include "praxion/account/Account.h"

/// Who is signed in, and the ways in and out. Owned by the `Session`.
class Accounts : public std::enable_shared_from_this<Accounts>
{
public:
    /// Restores the sign-in of the last run, from the store alone.
    explicit Accounts(std::shared_ptr<SessionContext> session);
    ~Accounts();

    const QString& anonymousGuid() const { return m_anonymousGuid; }

    /// Null while nobody is signed in.
    const std::shared_ptr<Account>& current() const { return m_current; }

    /// Throws while nobody is signed in.
    std::shared_ptr<Account> required() const;

    Task<> signIn(QString token, ProgressHandler progress);
    Task<> signIn(LXLink link);
    Task<> validate(LXLink link);
    bool isForCurrentUser(const LXLink& link) const;

    /// Throws, and changes nothing, if the store cannot record it.
    void signOut();

private:
    void loadAnonymousGuid();
    void restore();
    Task<QJsonObject> presentTicket(LXLink link, QString path);
    Task<> enter(QJsonObject user, QString token);
    std::shared_ptr<Account> makeAccount(qint64 id, const QString& guid, const QJsonObject& user,
                                         const QString& token) const;
    qint64 storeAccount(const QString& guid, const QJsonObject& user);
    void forgetSignIn(sqlite::Database& database) const;
    void recordSignIn(qint64 id);
    void adopt(std::shared_ptr<Account> account);
    void leave();

    std::shared_ptr<SessionContext> m_session;
    QString m_anonymousGuid;
    std::shared_ptr<Account> m_current;
    QObject m_subscriber;
};
