/*
 * Carries a sign-in from the web page or a link to its outcome. webSignIn opens the page, and
 * handleWebCallback turns its callback into a token or a link; both then pass through signIn,
 * which lets one runSignInTask work at a time, marked by m_signInTask. If another account is
 * signed in, the credential waits in a confirmation alert, and handleAlertAction hands it to
 * switchAccount, which signs out and starts over. Sign-in errors from the service end as alerts,
 * not as exceptions for the caller.
 */
#include "state/UserViewModel.h"

#include "clients/AnalyticsClient.h"
#include "clients/LocationsClient.h"
#include "clients/SessionClient.h"
#include "clients/UserServiceClient.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "praxion/PraxionError.h"
#include "state/ErrorMessage.h"
#include "state/WebAuthSession.h"

#include <QUrlQuery>

namespace {

const UserServiceClient& userService()
{
    return dependency<UserServiceClient>();
}

QString callbackScheme()
{
    const auto config = dependency<SessionClient>().getAppConfig();
    return config ? config->urlScheme.toLower() : QString();
}

} // namespace

void UserViewModel::setWebAuthSession(WebAuthSession* session)
{
    // Drops the former session's signals. Setting the same session twice would otherwise connect
    // it twice, and handle each callback twice.
    if (m_webAuthSession)
        m_webAuthSession->disconnect(this);
    m_webAuthSession = session;
    if (!session)
        return;
    connect(session, &WebAuthSession::finished, this, &UserViewModel::handleWebCallback);
    // This asks the service for the address again. If that is gone, `status` says so until it is back.
    connect(session, &WebAuthSession::loadFailed, this, &UserViewModel::webSignIn);
}

Job<> UserViewModel::webSignIn()
{
    qCInfo(Log::auth) << "Presenting web view sign in";
    if (userService().isSignedIn())
        co_return;
    const QUrl address = co_await makeSignInURL();
    const bool isStillWanted = !userService().isSignedIn() && !m_signInTask; // a link may have arrived
    // The session belongs to the caller and may have been deleted during the wait, in which case
    // the guarded pointer is null.
    if (address.isValid() && isStillWanted && m_webAuthSession)
        m_webAuthSession->start(address, callbackScheme());
    if (!address.isValid())
        co_await findSignInObstacle();
}

Job<> UserViewModel::findSignInObstacle()
{
    try {
        co_await dependency<SessionClient>().getLocations();
    } catch (const PraxionError& error) {
        // Being offline already shows in the status. Unreachable is still sent while the status
        // claims a connection, since nothing else would explain the missing page.
        const bool isKnown =
            error.code() == PraxionError::Unreachable && status.value() == Status::unavailable;
        if (!isKnown)
            signInObstacles.send(error.message());
    }
}

Job<QUrl> UserViewModel::makeSignInURL()
{
    const auto config = dependency<SessionClient>().getAppConfig();
    if (!config)
        co_return {};
    const auto& locations = dependency<LocationsClient>();
    // Production uses the SSO address unless the configuration opts out; every other target gets
    // the Portvane one, which needs to know where to call back.
    const bool usesSso =
        config->getServiceTarget() == LXServiceTargetEnum::Production && !config->signInUsePortvane;
    const auto address = co_await (usesSso ? locations.getSsoAuthUrl()
                                           : locations.getPortvaneUrl(callbackScheme() + "://pellora"));
    // A missing address becomes an invalid QUrl, which webSignIn takes as its cue to look for the
    // obstacle.
    co_return QUrl(address.value_or(QString()));
}

void UserViewModel::cleanUpWebAuthSession()
{
    qCInfo(Log::auth) << "Cleaning up web auth session";
    if (m_webAuthSession)
        m_webAuthSession->cancel();
}

std::optional<QString> UserViewModel::accessToken(const QUrl& callback)
{
    const QString token = QUrlQuery(callback).queryItemValue("access_token", QUrl::FullyDecoded);
    return token.isEmpty() ? std::nullopt : std::optional(token);
}

// A token takes precedence. Without one, the whole callback is offered to the engine as a link,
// and if that yields none the callback is ignored.
void UserViewModel::handleWebCallback(const QUrl& callback)
{
    if (const auto token = accessToken(callback))
        processJWT(*token);
    else if (const auto link = dependency<SessionClient>().createLink(callback.toString(QUrl::FullyEncoded)))
        processLink(*link);
}

Job<> UserViewModel::processJWT(QString token)
{
    return signIn(std::move(token));
}

Job<> UserViewModel::processLink(LXLink link)
{
    return signIn(std::move(link));
}

Job<> UserViewModel::signIn(SignInCredential credential)
{
    const bool isToken = std::holds_alternative<QString>(credential);
    qCInfo(Log::auth) << (isToken ? "processJWT" : "process link");
    if (m_signInTask) {
        qCInfo(Log::auth) << "SignIn Task already running, skipping" << (isToken ? "JWT" : "link")
                          << "processing";
        // The new credential is dropped, but its caller still resumes only when the running
        // sign-in is over.
        co_await m_signInTask->job();
    } else {
        co_await runSignInTask(credential); // a job of its own, which no caller can cancel
    }
}

Job<> UserViewModel::runSignInTask(SignInCredential credential)
{
    // A copy of its own, because the member is reset before the end, and resolve must still reach
    // the callers that wait in signIn.
    const Deferred<> task = m_signInTask.emplace();
    qCInfo(Log::auth) << "new sign in task set";
    status.set(Status::signingIn);

    if (const auto* token = std::get_if<QString>(&credential))
        co_await signInWithToken(*token);
    else
        co_await signInWithLink(std::get<LXLink>(credential));

    // Whoever hears of the new status may start the next sign-in at once.
    qCInfo(Log::auth) << "did finish signing in";
    m_signInTask.reset();
    qCInfo(Log::auth) << "signInTask set to nil";
    // Read from the network afresh, as the connection may have gone while the sign-in ran.
    settleStatus();
    task.resolve();
}

Job<> UserViewModel::signInWithToken(QString token)
{
    // Anybody can send a token in a link, so it replaces an account no more freely than a link does.
    if (userService().isSignedIn()) {
        // The task ends here without a sign-in. The token waits in the alert's button until the
        // student agrees.
        askToSignOut(token);
        co_return;
    }
    try {
        co_await userService().signIn(token, {});
    } catch (const std::exception& error) {
        qCCritical(Log::auth) << "Sign in with jwt failed";
        handleSignInError(error);
    }
}

Job<> UserViewModel::signInWithLink(LXLink link)
{
    // An ordinary link needs an account to open in, while an SSO request can bring its own.
    if (!userService().isSignedIn() && !link.isSSORequest()) {
        alert.set(SignInAlert::linkNeedsSignIn());
        co_return;
    }
    if (userService().isLinkForCurrentUser(link)) {
        qCInfo(Log::auth) << "link is for current user, passing link on for further processing";
        // The account stays as it is, so the link goes straight to the library, which follows it
        // through AccountChannels.
        links.set(link);
        co_return;
    }
    // Checked before the question below, so that nobody is asked to sign out for a link that is
    // then refused.
    if (!co_await authorize(link))
        co_return;
    if (userService().isSignedIn()) {
        askToSignOut(link);
        co_return;
    }
    qCInfo(Log::auth) << "Try signing in with link";
    try {
        co_await userService().signInWithLink(link);
        // Published only after the sign-in has succeeded; on failure the library is given nothing
        // to follow.
        links.set(link);
    } catch (const std::exception& error) {
        qCInfo(Log::auth) << "Signing in with link failure";
        handleSignInError(error);
    }
}

// Sets the alert itself when the answer is false, so the caller just stops. The service is asked
// only about a link that does not yet count as authorized.
Job<bool> UserViewModel::authorize(LXLink link)
{
    if (!link.isSSOValid()) {
        qCInfo(Log::auth) << "Link SSO not Valid";
        alert.set(SignInAlert::invalidLink());
        co_return false;
    }
    try {
        if (!link.isSSOAuthorized())
            co_await userService().validateSSO(link);
        co_return true;
    } catch (const std::exception&) {
        qCInfo(Log::auth) << "Unauthorized link";
        alert.set(SignInAlert::unauthorizedLink());
        co_return false;
    }
}

void UserViewModel::askToSignOut(const SignInCredential& pending)
{
    qCInfo(Log::auth) << "Needs Confirm Sign Out";
    alert.set(SignInAlert::confirmSignOut(pending));
}

void UserViewModel::handleSignInError(const std::exception& error)
{
    const NonFatalError report = nonFatalError(error);
    const auto* failure = dynamic_cast<const PraxionError*>(&error);
    // Auth errors are logged by domain and code alone. Others are also reported to analytics, and
    // both kinds show the same alert.
    if (failure && failure->kind() == PraxionError::Kind::Auth) {
        qCCritical(Log::auth).noquote() << report.domain << '-' << report.code;
    } else {
        qCCritical(Log::auth).noquote() << report.description;
        dependency<AnalyticsClient>().logNonFatalException(report);
    }
    alert.set(SignInAlert::signInFailed(report));
}

Job<> UserViewModel::handleAlertAction(std::optional<AlertAction> action)
{
    if (!action)
        co_return;
    // Cleared before the action runs, because the action may set an alert of its own, such as a
    // failed sign-in, which clearing afterwards would wipe out.
    alert.set(std::nullopt);
    switch (action->kind) {
    case AlertAction::Kind::confirmSignOut:
        co_await switchAccount(action->pending);
        break;
    case AlertAction::Kind::retryWebAuth:
        cleanUpWebAuthSession();
        break;
    case AlertAction::Kind::quit:
        if (onUserDidRequestQuitApp)
            onUserDidRequestQuitApp();
        break;
    }
}

Job<> UserViewModel::switchAccount(SignInCredential pending)
{
    qCInfo(Log::auth) << "AlertAction - Did confirm sign out";
    // Covers the sign-out too, which runs before signIn has a task. The status settles again when
    // that task ends.
    status.set(Status::signingIn);
    // signOut catches its own errors, so signIn follows either way. With the old account still
    // there, it meets the signed-in check again and asks once more.
    co_await signOut(); // if this fails, the question comes back
    co_await signIn(pending);
}

Job<> UserViewModel::signOut()
{
    qCInfo(Log::auth) << "Signing out";
    try {
        // With nobody signed in this is a no-op. Otherwise the published state is cleared by
        // didSignOut, on the engine's notification, not here.
        if (userService().isSignedIn())
            co_await userService().signOut();
    } catch (const std::exception& error) {
        qCCritical(Log::error) << "Unable to sign out:" << error.what();
    }
}
