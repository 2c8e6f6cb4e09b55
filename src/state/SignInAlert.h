#pragma once

#include "praxion/LXLink.h"

#include <QCoreApplication>

#include <variant>

struct NonFatalError;

/// What a user signs in with: a token, or a link.
using SignInCredential = std::variant<QString, LXLink>;

/// What a button of a sign-in alert asks the user view model to do.
struct SignInAlertAction
{
    enum class Kind { confirmSignOut, retryWebAuth, quit };

    Kind kind = Kind::confirmSignOut;

    /// For `confirmSignOut`: what waits until the current user has been signed out.
    SignInCredential pending = {};
};

/// An alert that signing in wants shown. Without buttons, the presenter adds its own to close it.
struct SignInAlert
{
    Q_DECLARE_TR_FUNCTIONS(SignInAlert)

public:
    struct Button
    {
        enum class Role { None, Cancel, Destructive };

        QString label;
        Role role = Role::None;
        std::optional<SignInAlertAction> action = {};
    };

    static SignInAlert linkNeedsSignIn();
    static SignInAlert invalidLink();
    static SignInAlert unauthorizedLink();
    static SignInAlert confirmSignOut(SignInCredential pending);
    static SignInAlert endedByService();
    static SignInAlert signInFailed(const NonFatalError& error);

    QString title;

    /// Empty where the title says it all.
    QString message;

    QList<Button> buttons;
};
