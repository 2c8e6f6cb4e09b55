/*
 * Chooses the main window's screen by the state of the account and takes in links from outside.
 * The constructor installs the link handler and the commands at once, but the account is followed
 * only from bindViewModel on, after the launch wait, so a link can arrive before a screen has been
 * chosen. Later changes of signedIn lead to the sign-in screen or the library, and m_screenShowing
 * remembers which. handleLBKLink gives links to the user model or to openOnlineAddress, which may
 * come back to it with a translated link.
 */
#include "app/AppCoordinator.h"

#include "app/MainWindowFlow.h"
#include "app/WindowController.h"
#include "clients/AppClient.h"
#include "clients/LocationsClient.h"
#include "clients/SessionClient.h"
#include "clients/UserServiceClient.h"
#include "core/AnalyticsLogger.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "features/common/Browser.h"
#include "features/library/window/LibraryCoordinator.h"
#include "features/program/updates/SWUpgradeDebugViewController.h"
#include "platform/Text.h"
#include "state/UserViewModel.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/QuestionHandler.h"

namespace {

constexpr auto firstRoutingWait = 1s;

/// The engine knows every brand's links under one scheme.
QString lbkLinkString(QUrl url, const AppConfiguration& appConfig)
{
    if (url.scheme() == appConfig.urlScheme.toLower())
        url.setScheme("lbk");
    return url.toString(QUrl::FullyEncoded);
}

} // namespace

AppCoordinator::AppCoordinator(MainWindowFlow& flow, WindowController& windows, UserViewModel& user,
                               const AppConfiguration& appConfig)
    : m_flow(flow), m_windows(windows), m_user(user), m_appConfig(appConfig),
      m_settings(windows, m_updateWrangler, appConfig),
      m_defaultViewerOffer(windows.libraryView(), appConfig.brand)
{
    m_windows.setLinkHandler([this](const QUrl& url) { return handleLBKLink(url); });
    connect(&m_windows, &WindowController::settingsRequested, &m_settings,
            &SettingsCoordinator::showSettings);
    offerAccountCommands();
    offerUpdateCommands();
}

void AppCoordinator::startLaunchTask()
{
    m_flow.showLaunchScreen();
}

void AppCoordinator::scheduleBindViewModel()
{
    callAfter(firstRoutingWait, this, [this] { bindViewModel(); });
}

void AppCoordinator::bindViewModel()
{
    // Without removeDuplicates, a repeated value would start the same screen again, and with the
    // library also the wait of the offer.
    m_user.signedIn.removeDuplicates().subscribe(this, [this](bool now) { signedInChanged(now); });
    setUpUpdateFeed();
    m_storeFailures.start();
    NotificationCenter::shared().publisher(AppClient::addressWasRefused).subscribe(this, [](const QUrl& url) {
        // What follows the page can be a ticket that signs the student in.
        const QString address = url.toDisplayString(QUrl::RemoveQuery | QUrl::RemoveFragment);
        presentError(QApplication::activeWindow(), tr("This link could not be opened"),
                     tr("No program on this computer opens %1").arg(address));
    });
    m_user.alert.queued().subscribe(this, [this](const std::optional<SignInAlert>& alert) {
        if (alert)
            showUserAlert(*alert);
    });
}

void AppCoordinator::signedInChanged(bool signedIn)
{
    logMessage("signedIn: " + textOf(signedIn));
    if (signedIn)
        return showLibrary();

    // Only showLibrary schedules the offer, so there is nothing to cancel or sign out of when a
    // run starts without an account.
    if (m_screenShowing == ScreenShowing::Library) {
        m_defaultViewerOffer.cancel();
        m_flow.onSignOut(false);
    }
    showSignIn();
}

void AppCoordinator::showSignIn()
{
    logMessage("AppCoordinator:showSignIn()");
    m_screenShowing = ScreenShowing::SignIn;
    m_flow.showSignIn();
    logMessage("showSignIn - done.");
}

void AppCoordinator::showLibrary()
{
    logMessage("showing Library");
    m_screenShowing = ScreenShowing::Library;
    m_defaultViewerOffer.schedule();
    m_flow.startLibrary();
    logMessage("showLibrary - done.");
}

void AppCoordinator::showUserAlert(const SignInAlert& alert)
{
    m_windows.focusLibraryWindow();
    QuestionHandler::alert(alert, this, [this](const std::optional<SignInAlertAction>& action) {
        m_user.handleAlertAction(action);
    });
}

bool AppCoordinator::handleLBKLink(const QUrl& url)
{
    logMessage("handleLBKLink(" + url.toString(QUrl::FullyEncoded | QUrl::RemoveUserInfo) + ')');

    // A token in anybody else's address is meant for them.
    const auto token = UserViewModel::accessToken(url);
    if (token && LXLink::schemesOf(m_appConfig).contains(url.scheme())) {
        m_user.processJWT(*token);
        return true;
    }

    // Nothing sets this back to None, so the SSO screen can come up only for a link that arrives
    // before the first routing. signedInChanged later replaces it.
    if (m_screenShowing == ScreenShowing::None) {
        m_screenShowing = ScreenShowing::SSO;
        m_flow.showSSOScreen();
    }
    // For a system link the result is true at once, while openOnlineAddress is still finding out
    // whether the address is ours; if not, reportUnknownLink tells the user. The result is false
    // only if no link could be made.
    const auto link = dependency<SessionClient>().createLink(lbkLinkString(url, m_appConfig));
    if (link && link->isSystemLink())
        openOnlineAddress(url);
    else if (link)
        m_user.processLink(*link);
    return link.has_value();
}

/// Of the web's addresses, only that of a title's page at the publisher's is ours.
Job<> AppCoordinator::openOnlineAddress(QUrl url)
{
    // The address is taken by value because this coroutine can go on after the caller's reference
    // has gone.
    const QUrl site((co_await dependency<LocationsClient>().getOnlineUrl()).value_or(QString()));
    // Relies on a site path that ends in a slash: /app/ gives the shelf /app/books/.
    const QString shelf = site.path() + "books/";
    // The port plays no part: that of the embedded service changes from run to run.
    if (!site.isEmpty() && url.host() == site.host() && url.path().startsWith(shelf)) {
        QUrl own("lbk://books");
        own.setPath('/' + url.path().mid(shelf.size()));
        if (handleLBKLink(own))
            co_return;
    }
    m_windows.reportUnknownLink();
}

void AppCoordinator::offerAccountCommands()
{
    m_commands.add(
        Command::SignOut, [this] { m_flow.libraryCoordinator()->confirmSignOut(); },
        [this] {
            // The action above calls through this pointer, so the command is disabled while there
            // is none, and no email is asked for.
            const bool hasLibrary = m_flow.libraryCoordinator();
            const QString email = hasLibrary ? dependency<UserServiceClient>().getEmail() : QString();
            return CommandState{.title = tr("Sign Out: %1 ...").arg(email), .enabled = hasLibrary};
        });
    m_commands.add(Command::SendFeedback, [] {
        logEvent(AnalyticsEvent::reader_feedback);
        openInBrowser(dependency<LocationsClient>().getLibraryFeedbackSurveyUrl());
    });
}

void AppCoordinator::offerUpdateCommands()
{
    m_commands.add(Command::CheckForSoftwareUpdate, [this] { checkForSoftwareUpdate(); });

    m_commands.addSwitch(Command::ToggleCheckForUpdates, m_updateWrangler.automaticallyChecksForUpdates);
    m_commands.addSwitch(Command::ToggleAutomaticallyDownloadUpdates,
                         m_updateWrangler.automaticallyDownloadsUpdates);

    connect(&m_windows, &WindowController::softwareUpdateDebugRequested, this, [this] {
        m_windows.openUtilityWindow(UtilityWindow::SoftwareUpdateDebug,
                                    [this] { return new SWUpgradeDebugViewController(m_updateWrangler); });
    });
}

Job<> AppCoordinator::setUpUpdateFeed()
{
    // An empty answer counts as none, and the second address is then asked for.
    auto feed = co_await dependency<LocationsClient>().getMacAppCenterSoftwareUpgradeUrl();
    if (!feed || feed->isEmpty())
        feed = co_await dependency<LocationsClient>().getMacSoftwareUpgradeUrl();
    // Looked at after the waits, because bindViewModel and checkForSoftwareUpdate can each have
    // started this job. The first to get an address sets the updater up, and the other leaves it
    // alone.
    if (feed && !m_updateWrangler.updaterController())
        m_updateWrangler.setup(*feed);
}

Job<> AppCoordinator::checkForSoftwareUpdate()
{
    // A run that began offline has not learnt the feed's address yet.
    if (!m_updateWrangler.updaterController())
        co_await setUpUpdateFeed();
    m_updateWrangler.doUpdateCheck(UpdateWrangler::Check::AskedByUser);
}
