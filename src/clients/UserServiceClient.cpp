/*
 * Connects the user client to the engine. Most operations are bound straight to one service object
 * that the whole program shares, while a few go through the current user of the PraxionSession.
 * The client holds no user state of its own, so its copies all speak to the same service.
 */
#include "clients/UserServiceClient.h"

#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

// Lives as long as the tasks that are started on it.
const PraxionUserService service;

} // namespace

UserServiceClient UserServiceClient::liveValue()
{
    UserServiceClient client;
    // bind_front stores the address of the service, not a copy, which is why the service has to
    // outlive every client. The service is const, so only its const methods can be bound this way.
    client.getEmail = std::bind_front(&PraxionUserService::email, &service);
    client.getFirstName = std::bind_front(&PraxionUserService::firstName, &service);
    client.getLastName = std::bind_front(&PraxionUserService::lastName, &service);
    client.isReferenceUser = std::bind_front(&PraxionUserService::isReferenceUser, &service);
    client.anonymousUserGuid = std::bind_front(&PraxionUserService::anonymousUserGuid, &service);
    client.lexoraUserGuid = std::bind_front(&PraxionUserService::lexoraUserGuid, &service);
    client.getData = std::bind_front(&PraxionUserService::getData, &service);
    client.isSignedIn = std::bind_front(&PraxionUserService::isSignedIn, &service);
    client.setTermsOfUseFlag = std::bind_front(&PraxionUserService::setTermsOfUseFlag, &service);
    client.signOut = std::bind_front(&PraxionUserService::signOut, &service);
    client.isLinkForCurrentUser = std::bind_front(&PraxionUserService::isSSOLinkForCurrentUser, &service);
    client.ssoRedirect = std::bind_front(&PraxionUserService::ssoRedirect, &service);
    client.observeHighlighters = std::bind_front(&PraxionUserService::observeHighlighters, &service);
    client.createHighlighter = std::bind_front(&PraxionUserService::createHighlighter, &service);
    client.getBridgeSession = std::bind_front(&PraxionUserService::getBridgeSession, &service);
    client.validateSSO = std::bind_front(&PraxionUserService::validateSSO, &service);
    // signIn is overloaded, so its bare address would be ambiguous. The lambdas let the argument
    // types choose: a token with a progress handler here, a link in the next one.
    client.signIn = [](QString jwt, ProgressHandler progress) { return service.signIn(jwt, progress); };
    client.signInWithLink = [](LXLink link) { return service.signIn(link); };
    // The session's user is looked up inside the lambda, at each call, so these three operations
    // follow the user of the moment and not the one present when the client was built.
    client.getAnalyticsIdentifier = [] { return PraxionSession::shared().user().getAnalyticsIdentifier(); };
    client.flashcards = [] { return PraxionSession::shared().user().flashcards(); };
    client.mentivaService = [] { return PraxionSession::shared().user().mentivaService(); };
    return client;
}
