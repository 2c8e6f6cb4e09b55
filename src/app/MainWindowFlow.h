#pragma once

#include "features/program/signin/WebAuthSheet.h"

class AppConfiguration;
class AuthCoordinator;
class LibraryCoordinator;
class MainViewController;
class UserViewModel;
class WindowController;

/// Builds and takes down what fills the main window: the launch screen, the sign-in screens and the
/// library. The app coordinator says which. Owned by the application.
class MainWindowFlow : public QObject
{
    Q_OBJECT

public:
    MainWindowFlow(WindowController& windows, MainViewController& mainView, UserViewModel& user,
                   const AppConfiguration& appConfig);

    void showLaunchScreen();
    void showSSOScreen();
    void showSignIn();
    void startLibrary();

    /// Takes the library down and, if asked to, signs the account out.
    void onSignOut(bool requestSignOut);

    /// Closes all other windows and empties the main one. Harmless when that has been done.
    void takeDownContent();

    /// Drops the browser window and starts the sign-in over, if its screen is showing.
    void restartSignIn();
    void bringToFront();

    /// Null unless the library is showing.
    LibraryCoordinator* libraryCoordinator() const { return m_library; }

signals:
    /// The student wants to leave the sign-in screen.
    void quitFromSignInRequested();

private:
    void prepareFirstScreen();
    void presentSmallScreen(QWidget* screen);
    void shrinkWindow();
    void endSignIn();
    Job<> signOutOrReturn();

    WindowController& m_windows;
    MainViewController& m_mainView;
    UserViewModel& m_user;
    const AppConfiguration& m_appConfig;
    WebAuthSheet m_webAuthSheet;
    AuthCoordinator* m_auth = nullptr;
    LibraryCoordinator* m_library = nullptr;
};
