/*
 * Builds the alerts of signing in and out, as plain values that the user view model publishes. An
 * alert does nothing itself: a button may carry an action, which the view model receives once the
 * button is pressed. Buttons without an action just close.
 */
#include "state/SignInAlert.h"

#include "core/AnalyticsLogger.h"

SignInAlert SignInAlert::linkNeedsSignIn()
{
    return {tr("Unable to Open Link"), tr("Please sign in, then open the link again."), {{tr("OK")}}};
}

SignInAlert SignInAlert::invalidLink()
{
    return {tr("This sign-in link is not valid or has expired."), {}, {{tr("OK")}}};
}

SignInAlert SignInAlert::unauthorizedLink()
{
    return {tr("Unable to Open Link"),
            tr("This sign-in link was not accepted. Please ask for a new one."),
            {{tr("OK")}}};
}

SignInAlert SignInAlert::confirmSignOut(SignInCredential pending)
{
    // The credential travels inside the button, so it is still at hand when the student agrees to
    // sign out.
    const SignInAlertAction signOut{SignInAlertAction::Kind::confirmSignOut, std::move(pending)};
    return {tr("Sign Out"),
            tr("Are you sure you want to sign out?"),
            {{tr("Sign Out"), Button::Role::Destructive, signOut}, {tr("Cancel"), Button::Role::Cancel}}};
}

SignInAlert SignInAlert::endedByService()
{
    return {tr("You have been signed out"),
            tr("The library service has ended your sign-in, so your books were closed. Your notes and "
               "downloads are still here, and will be yours again once you are signed in."),
            {{tr("OK")}}};
}

SignInAlert SignInAlert::signInFailed(const NonFatalError& error)
{
    // An error from outside the engine reads "Application - 0", as nonFatalError fills it in.
    const QString label = error.domain + " - " + QString::number(error.code);
    return {tr("Something went wrong. Please try again later. (%1)").arg(label), {}, {}};
}
