#pragma once

#include "platform/Job.h"
#include "platform/Timer.h"
#include "praxion/SessionContext.h"
#include "praxion/account/TokenVault.h"
#include "praxion/service/ServiceClient.h"
#include "praxion/store/Store.h"

/// One sign-in, as the account's library, titles and annotations need it: their rows in the store,
/// their folders, and calls to the service in the account's name. Shared by them all.
class AccountContext : public std::enable_shared_from_this<AccountContext>
{
public:
    /// Without `token`, the vault is asked for it when the first call is made.
    AccountContext(std::shared_ptr<SessionContext> session, qint64 id, QString guid, QString token);

    static TokenVault vaultOf(const SessionContext& session, const QString& guid);
    static PraxionError notSignedIn();

    SessionContext& session() const { return *m_session; }
    Store& store() const { return *m_session->store; }

    /// The account's row in the store.
    qint64 id() const { return m_id; }
    const QString& guid() const { return m_guid; }

    QString downloadsFolder() const { return m_session->libraryFolder() + '/' + m_guid; }
    QString indexFolder() const { return m_session->config.cacheFolder + "/Search/" + m_guid; }

    /// As `ServiceClient`'s, with the token.
    Task<QByteArray> fetch(ServiceRequest request);
    Task<QJsonObject> call(ServiceRequest request);

    void setToken(QString token) { m_token = std::move(token); }

    /// Sends when the service no longer accepts the token.
    Stream<> rejected() const { return m_rejected; }

    /// Forgets the token, and asks the service to as well. Later calls fail, as do those under way.
    Task<> signOut();

    /// Stops the account's long work once it is no longer the one in use.
    std::stop_token retired() const { return m_retirement.get_token(); }
    void retire() { m_retirement.request_stop(); }

private:
    Task<QString> token();

    std::shared_ptr<SessionContext> m_session;
    qint64 m_id;
    QString m_guid;
    QString m_token;
    std::optional<Job<QString>> m_vaultAnswer;
    Timer m_vaultRest;
    std::stop_source m_retirement;
    EventStream<> m_rejected;
};
