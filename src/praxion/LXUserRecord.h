#pragma once

#include <QString>

/// An account as the service describes it.
struct LXUserRecord
{
    QString guid;
    QString email;
    QString firstName;
    QString lastName;
    bool isReferenceUser = false;
    bool hasAcceptedTermsOfUse = false;

    bool operator==(const LXUserRecord&) const = default;
};

/// A short-lived pass that carries the sign-in over to a browser.
struct LXBridgeSessionRecord
{
    /// Opens the account page, signed in. It is a secret: never log it.
    QString url;
};
