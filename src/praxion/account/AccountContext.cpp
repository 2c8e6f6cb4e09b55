#include "praxion/account/AccountContext.h"

#include "praxion/EngineLog.h"

namespace {

/// A locked keyring asks the student for its password each time. One refusal does for all that goes on at
/// once.
constexpr auto vaultRest = 10s;

} // namespace

AccountContext::AccountContext(std::shared_ptr<SessionContext> session, qint64 id, QString guid,
                               QString token)
    : m_session(std::move(session)), m_id(id), m_guid(std::move(guid)), m_token(std::move(token))
{}

TokenVault AccountContext::vaultOf(const SessionContext& session, const QString& guid)
{
    // The development server's account may have the same GUID, and the desktop has only one keyring.
    const LXAppConfig& app = session.appConfig();
    const bool isDevelopment = app.getServiceTarget() == LXServiceTargetEnum::Development;
    return {app.getAppName() + (isDevelopment ? " Development" : ""), session.config.dataFolder, guid};
}

PraxionError AccountContext::notSignedIn()
{
    return PraxionError::auth(LXTaskErrorDomainEnum::Account, PraxionError::NotSignedIn,
                              QCoreApplication::translate("Account", "You are not signed in."));
}

Task<QByteArray> AccountContext::fetch(ServiceRequest request)
{
    const auto self = shared_from_this();
    request.token = co_await token();
    if (m_retirement.stop_requested())
        throw notSignedIn();
    // Without asking the service, which would refuse the call and so end the sign-in.
    if (request.token.isEmpty())
        throw PraxionError::taskFailed(
            LXTaskErrorDomainEnum::Account, PraxionError::NotSignedIn,
            QCoreApplication::translate("Account",
                                        "Your computer’s keyring did not give up your sign-in. Unlock it and "
                                        "try again or, if that doesn’t help, sign out and in again."));

    QByteArray answer;
    try {
        answer = co_await m_session->service->fetch(std::move(request));
    } catch (const PraxionError& error) {
        if (error.kind() == PraxionError::Kind::Auth && !m_retirement.stop_requested())
            m_rejected.send();
        throw;
    }
    if (m_retirement.stop_requested())
        throw notSignedIn();
    co_return answer;
}

Task<QJsonObject> AccountContext::call(ServiceRequest request)
{
    co_return co_await ServiceClient::parse(co_await fetch(std::move(request)));
}

Task<> AccountContext::signOut()
{
    const auto self = shared_from_this();
    retire();
    // Both go to the vault now, in this order, so that neither can cross the next sign-in's token.
    auto lastToken = token();
    vaultOf(*m_session, m_guid).erase();
    try {
        const QString token = co_await lastToken;
        co_await m_session->service->fetch(
            {.method = "POST", .path = "/api/sign-out", .body = QJsonObject(), .token = token});
    } catch (const PraxionError& error) {
        qCInfo(engineLog) << "The service was not told of the sign-out:" << error.what();
    }
}

Task<QString> AccountContext::token()
{
    const auto self = shared_from_this();
    if (m_token.isEmpty() && !m_vaultAnswer) {
        const Deferred<QString> answer;
        m_vaultAnswer.emplace(answer.job());
        answer.resolve(co_await vaultOf(*m_session, m_guid).load());
        m_vaultRest.start(vaultRest, [this] { m_vaultAnswer.reset(); });
    }
    if (m_token.isEmpty()) {
        const QString kept = co_await m_vaultAnswer->toTask();
        if (m_token.isEmpty()) // a new sign-in may have come in the meantime
            m_token = kept;
    }
    co_return m_token;
}
