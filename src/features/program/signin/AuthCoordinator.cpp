/*
 * Puts the web login screen into the main window and drives it from the user model's status.
 * `start` makes the screen and binds it; each status then updates the texts and may set off the
 * next step, which is to open the browser sign-in, look for an obstacle or raise the window.
 * `restart` cleans up the browser session and binds anew.
 */
#include "features/program/signin/AuthCoordinator.h"

#include "core/Log.h"
#include "features/program/signin/WebAuthSheet.h"
#include "features/program/signin/WebLoginViewController.h"
#include "ui/containers/LayoutHelpers.h"

namespace {

/// A browser that has just handed over a link may take the focus back.
constexpr auto secondActivationWait = 1s;

} // namespace

AuthCoordinator::AuthCoordinator(QWidget* mainView, UserViewModel& user, const WebAuthSheet& sheet)
    : m_mainView(mainView), m_user(user)
{
    connect(&sheet, &WebAuthSheet::closedByUser, this, [this] {
        // The connection is older than the screen, so the sheet may be closed while there is none.
        if (m_screen)
            m_screen->offerToReopenBrowser();
    });
}

void AuthCoordinator::start()
{
    logMessage("AuthCoordinator:start() - loading web login window");
    m_screen = new WebLoginViewController;
    connect(m_screen, &WebLoginViewController::backPressed, this, &AuthCoordinator::quitRequested);
    connect(m_screen, &WebLoginViewController::retryPressed, this, [this] {
        // Trying again need not change the status, so the screen is redrawn here to clear an
        // obstacle's text.
        m_screen->showStatus(m_user.status.value());
        m_user.webSignIn();
    });
    myPresent(m_screen, m_mainView);
    bindLoginStatus();
}

void AuthCoordinator::restart()
{
    m_user.cleanUpWebAuthSession();
    bindLoginStatus();
}

void AuthCoordinator::bindLoginStatus()
{
    // Without this, a restart would leave the old subscriptions beside the new ones, and each
    // status would be handled twice.
    m_loginStatus.clear();
    if (!m_screen)
        return;
    m_loginStatus.add(m_user.signInObstacles.subscribe(
        m_screen, [this](const QString& obstacle) { m_screen->showObstacle(obstacle); }));
    m_loginStatus.add(m_user.status.removeDuplicates().subscribe(
        m_screen, [this](UserViewModel::Status status) { loginStatusChanged(status); }));
}

void AuthCoordinator::loginStatusChanged(UserViewModel::Status status)
{
    m_screen->showStatus(status);
    // A second activation still pending from `signingIn` would otherwise raise the main window
    // over whatever the new status brings up.
    m_secondActivation.stop();
    if (status == UserViewModel::Status::idle) {
        // A sign-in that failed is still winding up.
        callSoon(this, [this] { m_user.webSignIn(); });
    } else if (status == UserViewModel::Status::unavailable) {
        m_user.findSignInObstacle();
    } else if (status == UserViewModel::Status::signingIn) {
        bringToFront();
        m_secondActivation.start(secondActivationWait, [this] { bringToFront(); });
    }
}

void AuthCoordinator::bringToFront()
{
    m_mainView->window()->raise();
    m_mainView->window()->activateWindow();
}
