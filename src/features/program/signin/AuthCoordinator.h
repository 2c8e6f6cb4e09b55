#pragma once

#include "platform/Timer.h"
#include "state/UserViewModel.h"

#include <QPointer>

class WebAuthSheet;
class WebLoginViewController;

/// Puts the sign-in screen into the main window, and starts the browser sign-in whenever the account is
/// ready for one. Owned by the application for as long as nobody is signed in.
class AuthCoordinator : public QObject
{
    Q_OBJECT

public:
    AuthCoordinator(QWidget* mainView, UserViewModel& user, const WebAuthSheet& sheet);

    void start();

    /// Drops the browser window and starts over from the current status.
    void restart();

signals:
    /// The back button was pressed. There is nothing to go back to, so it stands for quitting.
    void quitRequested();

private:
    void bindLoginStatus();
    void loginStatusChanged(UserViewModel::Status status);
    void bringToFront();

    QWidget* m_mainView;
    UserViewModel& m_user;
    QPointer<WebLoginViewController> m_screen;
    Subscriptions m_loginStatus;
    Timer m_secondActivation;
};
