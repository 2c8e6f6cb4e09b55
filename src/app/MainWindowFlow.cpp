/*
 * Moves the main window between its small launch and sign-in screens and the library. Starting the
 * library ends the sign-in first; signing out takes the library down before the account is signed
 * out, and brings it back if the user turns out to be still signed in. `m_auth` and `m_library`
 * are null while there is no such coordinator, and other methods go by that. One web sheet serves
 * the user model and each sign-in.
 */
#include "app/MainWindowFlow.h"

#include "app/MainViewController.h"
#include "app/StartUp.h"
#include "app/WindowController.h"
#include "app/windows/TabWindow.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "features/library/model/LibraryViewModel_V2.h"
#include "features/library/window/LibraryCoordinator.h"
#include "features/program/signin/AuthCoordinator.h"
#include "features/program/signin/LaunchViewController.h"
#include "features/program/signin/SSOLoginViewController.h"
#include "features/reader/window/BookViewController.h"
#include "platform/Text.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/sheets/Question.h"

namespace {

constexpr QSize smallWindowSize(400, 300);

/// About as many as the library's first screen shows.
constexpr int firstCoverCount = 24;

// Acts once, on the first list that has a value: an empty optional is passed over, and later
// changes load nothing here. A list of 10 titles loads 10 covers, one of 100 loads 24.
void loadFirstTitles(const LibraryViewModel_V2* library)
{
    library->booksInLicenseSubject.filter([](const auto& books) { return books.has_value(); })
        .first()
        .subscribe(library, [](const std::optional<BookList>& books) {
            for (const BookViewModelPtr& book : books->mid(0, firstCoverCount))
                book->loadCover();
            if (const BookViewModelPtr resumed = ReaderWindows::titleToResume(*books))
                BookViewController::prepareFor(resumed);
        });
}

} // namespace

MainWindowFlow::MainWindowFlow(WindowController& windows, MainViewController& mainView, UserViewModel& user,
                               const AppConfiguration& appConfig)
    : m_windows(windows), m_mainView(mainView), m_user(user), m_appConfig(appConfig),
      m_webAuthSheet(&mainView)
{
    m_user.setWebAuthSession(&m_webAuthSheet);
    connect(&windows, &WindowController::signOutRequested, this, &MainWindowFlow::onSignOut);
    connect(&mainView, &MainViewController::didFirstAppear, this, &MainWindowFlow::prepareFirstScreen);
}

void MainWindowFlow::showLaunchScreen()
{
    const QString title = m_appConfig.getAppName();
    logMessage("showLaunchScreen: " + title);
    m_windows.setWindowTitle(title);
    presentSmallScreen(new LaunchViewController(m_appConfig.signInLogoLoader, title));
    m_windows.libraryWindow()->show();
}

/// Loads, behind the launch screen, what the screen after it will need.
void MainWindowFlow::prepareFirstScreen()
{
    if (m_user.signedIn.value())
        loadFirstTitles(m_user.libraryViewModel_V2());
    else
        m_webAuthSheet.warmUp();
}

void MainWindowFlow::showSSOScreen()
{
    presentSmallScreen(new SSOLoginViewController);
}

void MainWindowFlow::showSignIn()
{
    logMessage("WindowController:showSignIn()");
    m_auth = new AuthCoordinator(&m_mainView, m_user, m_webAuthSheet);
    m_auth->setParent(this);
    connect(m_auth, &AuthCoordinator::quitRequested, this, &MainWindowFlow::quitFromSignInRequested);
    m_windows.setWindowTitle(m_appConfig.getAppName());
    m_auth->start();
    shrinkWindow();
    m_windows.libraryWindow()->raise();
}

void MainWindowFlow::startLibrary()
{
    logMessage("startLibrary()");
    endSignIn();

    logMessage("createWindowForLibrary()");
    m_library = new LibraryCoordinator(&m_mainView, m_user, m_windows, m_appConfig);
    m_library->setParent(this);
    connect(&m_windows, &WindowController::filesImported, m_library, &LibraryCoordinator::postSideLoading);
    // This comes before the title and before `start`: the window controller marks the title of a
    // development server only while it has a library, and it subscribes to the book lists here.
    m_windows.beginLibrary(m_user, *m_library);
    m_windows.setWindowTitle(tr("Home"));
    m_library->start();
    logMessage("...created Library");

    m_windows.libraryWindow()->raise();
    logMessage("...started Session");
}

void MainWindowFlow::onSignOut(bool requestSignOut)
{
    logMessage(QString("WindowManager::onSignOut(%1)").arg(textOf(requestSignOut)));
    // `signOutOrReturn` relies on this having cleared `m_library`: a library found there later
    // must be a new one.
    takeDownContent();
    shrinkWindow();
    m_windows.setWindowTitle({});
    if (requestSignOut)
        signOutOrReturn();
    recordCleanExit("onSignOut");
}

Job<> MainWindowFlow::signOutOrReturn()
{
    co_await m_user.signOut();
    // Done if the account is signed out, or if a library was started during the wait. Otherwise
    // the user would be left signed in with an empty window.
    if (!m_user.signedIn.value() || m_library)
        co_return;
    startLibrary();
    presentError(nullptr, tr("Sign Out"),
                 tr("You are still signed in, since the change could not be saved on this device."));
}

void MainWindowFlow::takeDownContent()
{
    // The readers and menus refer to the library, so they go before it does.
    m_windows.endLibrary();
    m_mainView.clear();
    // The member is cleared before `tearDown`, so whatever that sets off already sees no library,
    // and a second call finds nothing to do.
    if (LibraryCoordinator* library = std::exchange(m_library, nullptr)) {
        library->tearDown();
        library->deleteLater(); // it may be the one that asked
    }
    endSignIn();
}

void MainWindowFlow::restartSignIn()
{
    if (m_auth)
        m_auth->restart();
}

void MainWindowFlow::bringToFront()
{
    m_windows.libraryWindow()->comeForward(TabWindow::AskedFrom::Outside);
}

void MainWindowFlow::presentSmallScreen(QWidget* screen)
{
    myPresent(screen, &m_mainView);
    shrinkWindow();
}

void MainWindowFlow::shrinkWindow()
{
    m_windows.setWindowSizeCentered(smallWindowSize.width(), smallWindowSize.height());
}

void MainWindowFlow::endSignIn()
{
    // `m_auth` is null before the destructor runs. Deleting null does nothing, so this may be
    // called with no sign-in showing.
    delete std::exchange(m_auth, nullptr);
    m_user.cleanUpWebAuthSession();
}
