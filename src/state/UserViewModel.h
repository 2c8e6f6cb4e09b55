#pragma once

#include "platform/Job.h"
#include "platform/Published.h"
#include "state/ChildViewModels.h"
#include "state/SignInAlert.h"

#include <QPointer>

class LibraryViewModel_V2;
class WebAuthSession;

/// What the library's view model gets from the account that it belongs to. All four go dead when that
/// account is signed out.
struct AccountChannels
{
    Stream<bool> hasExplore;

    /// Each link to follow, starting with one that is waiting.
    Stream<LXLink> links;

    std::function<void()> onLicenseUpdated = [] {};
    std::function<void()> onDidHandleLink = [] {};
};

/// The account: who is signed in, every way of signing in and out, and the view models that last as
/// long as a sign-in. The app coordinator makes one, once the engine's session exists.
class UserViewModel : public QObject
{
    Q_OBJECT

public:
    enum class Status {
        idle,        ///< online, and ready to sign in
        signingIn,   ///< a sign-in, a confirmed sign-out or a check of a link runs
        unavailable, ///< offline
    };
    using AlertAction = SignInAlertAction;

    /// A key of the device's store.
    static constexpr QLatin1String appVersionForUsersFirstSignInKey{"AppVersionForUsersFirstSignInKey"};

    explicit UserViewModel(QObject* parent = nullptr);

    Published<bool> signedIn;
    Published<Status> status{Status::unavailable};
    Published<std::optional<SignInAlert>> alert;
    Published<bool> hasExplore;
    Published<bool> mentivaIsEnabled;

    /// The link that waits for the library.
    Published<std::optional<LXLink>> links;

    std::function<void()> onUserDidRequestQuitApp;

    /// What `webSignIn` shows its pages with. Stays the caller's.
    void setWebAuthSession(WebAuthSession* session);

    /// Shows the sign-in sheet, unless somebody is signed in or the service gives no address.
    Job<> webSignIn();
    /// What keeps the service from giving an address, unless `status` says it already.
    Job<> findSignInObstacle();
    EventStream<QString> signInObstacles;
    void cleanUpWebAuthSession();

    /// One sign-in runs at a time: a request that arrives meanwhile is dropped, and ends with the running
    /// one. Neither fails; the outcome shows in `signedIn`, `links` and `alert`. Replacing another
    /// account takes the student's consent.
    Job<> processJWT(QString token);
    Job<> processLink(LXLink link);

    /// Takes the action of the button that was pressed in `alert`.
    Job<> handleAlertAction(std::optional<AlertAction> action);

    Job<> signOut();

    /// The account's one `Model`, a QObject that is made on first use and deleted after sign-out.
    template <class Model>
    Model* childViewModel()
    {
        return m_children.get<Model>([] { return new Model; });
    }

    /// Likewise, made from `AccountChannels`.
    template <class Model = LibraryViewModel_V2>
    Model* libraryViewModel_V2()
    {
        return m_children.get<Model>([this] { return new Model(accountChannels()); });
    }

    /// The token in a sign-in callback.
    static std::optional<QString> accessToken(const QUrl& callback);

private:
    void followNetwork();
    void logChanges();
    void didSignIn();
    void didSignOut();
    AccountChannels accountChannels();

    Job<> refreshExploreFlag();
    Job<bool> fetchExploreFlag();
    Job<> checkMentivaEnabled();

    Job<QUrl> makeSignInURL();
    void handleWebCallback(const QUrl& callback);
    Job<> signIn(SignInCredential credential);
    Job<> runSignInTask(SignInCredential credential);
    Job<> signInWithToken(QString token);
    Job<> signInWithLink(LXLink link);
    Job<bool> authorize(LXLink link);
    void askToSignOut(const SignInCredential& pending);
    Job<> switchAccount(SignInCredential pending);
    void handleSignInError(const std::exception& error);
    void settleStatus();

    QPointer<WebAuthSession> m_webAuthSession;
    std::optional<Deferred<>> m_signInTask;

    /// Counts sign-outs, so that an answer about one account is never taken for the next one's.
    int m_accountEpoch = 0;

    ChildViewModels m_children{this};
};
