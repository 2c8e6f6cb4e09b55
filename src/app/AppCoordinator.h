#pragma once

#include "app/DefaultViewerOffer.h"
#include "app/StoreFailureReporter.h"
#include "features/common/CommandTable.h"
#include "features/program/settings/SettingsCoordinator.h"
#include "features/program/updates/UpdateWrangler.h"

class AppConfiguration;
class MainWindowFlow;
class UserViewModel;
class WindowController;
struct SignInAlert;

/// Follows the account and chooses the main window's screen by it. It also takes the links that come from
/// outside, shows the account's alerts, and answers the menu's account, update and feedback commands.
/// Owned by the application.
class AppCoordinator : public QObject
{
    Q_OBJECT

public:
    AppCoordinator(MainWindowFlow& flow, WindowController& windows, UserViewModel& user,
                   const AppConfiguration& appConfig);

    void startLaunchTask();

    /// Leaves the launch screen up for a moment, then starts following the account.
    void scheduleBindViewModel();

    /// False for a link that means nothing to us.
    bool handleLBKLink(const QUrl& url);

private:
    enum class ScreenShowing { None, SSO, SignIn, Library };

    void bindViewModel();
    void signedInChanged(bool signedIn);
    void showSignIn();
    void showLibrary();
    void showUserAlert(const SignInAlert& alert);
    Job<> openOnlineAddress(QUrl url);

    void offerAccountCommands();
    void offerUpdateCommands();
    Job<> setUpUpdateFeed();
    Job<> checkForSoftwareUpdate();

    MainWindowFlow& m_flow;
    WindowController& m_windows;
    UserViewModel& m_user;
    const AppConfiguration& m_appConfig;
    ScreenShowing m_screenShowing = ScreenShowing::None;
    UpdateWrangler m_updateWrangler;
    SettingsCoordinator m_settings;
    DefaultViewerOffer m_defaultViewerOffer;
    StoreFailureReporter m_storeFailures;
    CommandTable m_commands;
};
