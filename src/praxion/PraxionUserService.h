#pragma once

#include "platform/Stream.h"
#include "platform/Task.h"
#include "praxion/ExploreService.h"
#include "praxion/LXHighlighter.h"
#include "praxion/LXLink.h"
#include "praxion/LXUserRecord.h"
#include "praxion/ProgressEvent.h"

/// Signing in and out of the shared session, and who is signed in. It holds nothing: make one for
/// each call. Texts are empty while nobody is signed in.
class PraxionUserService
{
public:
    bool isSignedIn() const;
    QString email() const;
    QString firstName() const;
    QString lastName() const;
    bool isReferenceUser() const;
    QString anonymousUserGuid() const;
    QString lexoraUserGuid() const;

    /// Asks the service anew.
    Task<LXUserRecord> getData() const;
    Task<LXBridgeSessionRecord> getBridgeSession() const;
    Task<> setTermsOfUseFlag(bool accepted) const;

    /// Each ends after `LXUserEventsMonitor`'s notification. Another user is signed out first, but
    /// only once the new sign-in has been accepted.
    Task<> signIn(QString jwt, ProgressHandler progress = {}) const;
    Task<> signIn(LXLink link) const;

    /// Needs no network. Downloads and annotations stay on the device for the next sign-in.
    Task<> signOut() const;

    /// Lets those who follow the account see the last changes of its public highlighters, as far as the
    /// service takes them in a few seconds.
    Task<> finishSharing() const;

    /// Throws unless the service accepts the link, which can still be used afterwards.
    Task<> validateSSO(LXLink link) const;

    /// Whether the signed-in user can follow the link as they are; true of any plain link.
    bool isSSOLinkForCurrentUser(const std::optional<LXLink>& link) const;

    /// As `User::getRedirect`.
    Task<QString> ssoRedirect(QString address) const;

    std::optional<ExploreService> exploreService() const;

    /// The account's highlighters, at once and after each change.
    Stream<QList<LXHighlighter>> observeHighlighters() const;
    void createHighlighter(const QString& label, LXHighlighterColorEnum color, bool shared) const;

    /// The one that new highlights are made with.
    std::optional<LXHighlighter> activeHighlighter() const;
};
