/*
 * Declares the account operations as replaceable members, so that a caller depends on this struct
 * and not on the engine's service. Plain results come back at once, longer work comes back as a
 * Task, and the highlighters arrive as a Stream.
 */
#pragma once

#include "clients/Operation.h"
#include "praxion/Flashcards.h"
#include "praxion/MentivaService.h"
#include "praxion/PraxionUserService.h"

/// Who is signed in, signing in and out, and the account's highlighters.
struct UserServiceClient
{
    static constexpr auto clientName = "UserServiceClient";

    CLIENT_OPERATION(getEmail, QString());
    CLIENT_OPERATION(getFirstName, QString());
    CLIENT_OPERATION(getLastName, QString());
    CLIENT_OPERATION(isReferenceUser, bool());
    CLIENT_OPERATION(anonymousUserGuid, QString());
    CLIENT_OPERATION(lexoraUserGuid, QString());
    CLIENT_OPERATION(getData, Task<LXUserRecord>());
    CLIENT_OPERATION(isSignedIn, bool());
    CLIENT_OPERATION(getAnalyticsIdentifier, QString());
    // The optional is empty when the session's user has no such object to give, so a caller has to
    // test it first. The same goes for mentivaService.
    CLIENT_OPERATION(flashcards, std::optional<Flashcards>());
    CLIENT_OPERATION(mentivaService, std::optional<MentivaService>());
    CLIENT_OPERATION(setTermsOfUseFlag, Task<>(bool accepted));
    CLIENT_OPERATION(signOut, Task<>());
    CLIENT_OPERATION(isLinkForCurrentUser, bool(const LXLink& link));
    // The operations that return a Task take their arguments by value. A task can run on after the
    // call has returned, when a reference to the caller's object might no longer be valid.
    CLIENT_OPERATION(ssoRedirect, Task<QString>(QString address));
    CLIENT_OPERATION(observeHighlighters, Stream<QList<LXHighlighter>>());
    CLIENT_OPERATION(createHighlighter,
                     void(const QString& label, LXHighlighterColorEnum color, bool shared));
    CLIENT_OPERATION(getBridgeSession, Task<LXBridgeSessionRecord>());
    CLIENT_OPERATION(signIn, Task<>(QString jwt, ProgressHandler progress));
    CLIENT_OPERATION(signInWithLink, Task<>(LXLink link));
    CLIENT_OPERATION(validateSSO, Task<>(LXLink link));

    static UserServiceClient liveValue();
    // Assigns no operation, so a preview or a test has to fill in the ones that it uses.
    static UserServiceClient previewValue() { return {}; }
    static UserServiceClient testValue() { return {}; }
};
