/*
 * Answers the calls about the signed-in account and those that pass a sign-in between browser and
 * program. Most handlers are wrapped by withToken, which checks the access token and hands them
 * the caller's claims. The two ticket calls go without it, because their ticket stands in for the
 * token. Tickets come from redirect and makeSignInLink, derived from the caller's session, and
 * signInWithTicket exchanges one for a new access token.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

namespace publisher {
namespace {

using Kind = Sessions::Kind;

Reply account(Service& service, const Request&, const Claims& caller)
{
    return Reply::json(service.accounts.find(caller.account).toJson());
}

Reply setTerms(Service& service, const Request& request, const Claims& caller)
{
    const QJsonValue accepted = request.json().value("accepted");
    // toBool would read a missing or misspelt value as false and so record a refusal that nobody
    // made.
    if (!accepted.isBool())
        throw Refusal(Refusal::BadRequest, tr("Say whether the terms are accepted."));
    service.accounts.setAcceptedTerms(caller.account, accepted.toBool());
    return account(service, request, caller);
}

Reply signOut(Service& service, const Request&, const Claims& caller)
{
    service.sessions.end(caller);
    return Reply::json(QJsonObject());
}

Reply features(Service& service, const Request&, const Claims&)
{
    return Reply::json({{"practiceQuestions", service.catalog.settings().practiceQuestions}});
}

// The port isn't compared, and both names of the local machine count as the same.
bool isLoopback(const QUrl& address)
{
    return address.scheme() == "http" && (address.host() == "127.0.0.1" || address.host() == "localhost");
}

Reply redirect(Service& service, const Request& request, const Claims& caller)
{
    const QUrl origin(request.origin);
    // A bare path such as /books is taken as relative to the origin, and a full address stays as
    // it is.
    const QUrl target = origin.resolved(QUrl(request.json().value("to").toString()));
    // An address kept from an earlier run has that run's port. Only its path and query are used.
    const bool isOurs = isLoopback(origin) ? isLoopback(target) : target.authority() == origin.authority();
    if (!isOurs || target.path().isEmpty())
        throw Refusal(Refusal::BadRequest, tr("This address is not one of the service's pages."));

    const QByteArray page = target.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority);
    // The page is percent-encoded as a whole. Otherwise an & in its query would end the "to"
    // parameter early.
    return Reply::json(
        {{"url", request.origin + "/session?ticket=" + service.sessions.derive(caller, Kind::BrowserTicket)
                     + "&to=" + page.toPercentEncoding()}});
}

Reply makeSignInLink(Service& service, const Request& request, const Claims& caller)
{
    QString target = "sso?ticket=" + service.sessions.derive(caller, Kind::SignInTicket);
    // The book is optional, and encoded so that its characters can't add parameters to the link.
    if (const QString book = request.json().value("book").toString(); !book.isEmpty())
        target += "&book=" + QUrl::toPercentEncoding(book);
    return Reply::json({{"url", service.programLink(target).toString(QUrl::FullyEncoded)}});
}

// Tells whose ticket it is without beginning a session. It uses check, where signInWithTicket uses
// spend.
Reply validateTicket(Service& service, const Request& request)
{
    const Claims claims =
        service.sessions.check(request.json().value("ticket").toString(), Kind::SignInTicket);
    return Reply::json({{"user", service.accounts.find(claims.account).toJson()}});
}

Reply signInWithTicket(Service& service, const Request& request)
{
    const Claims claims =
        service.sessions.spend(request.json().value("ticket").toString(), Kind::SignInTicket);
    const Account account = service.accounts.find(claims.account);
    return Reply::json({{"accessToken", service.sessions.begin(account)}, {"user", account.toJson()}});
}

} // namespace

// The token is checked anew at each request, before the handler runs, so a failed check keeps the
// handler from being called. The service is held by reference and must outlive the router.
Router::Handler withToken(Service& service, SignedInHandler handler)
{
    return [&service, handler = std::move(handler)](const Request& request) {
        return handler(service, request, service.sessions.check(request.bearerToken(), Kind::Access));
    };
}

void addAccountCalls(Router& router, Service& service)
{
    router.add("GET /api/account", withToken(service, account));
    router.add("POST /api/account/terms", withToken(service, setTerms));
    router.add("POST /api/sign-out", withToken(service, signOut));
    router.add("GET /api/features", withToken(service, features));
    router.add("POST /api/redirect", withToken(service, redirect));
    router.add("POST /api/sso/links", withToken(service, makeSignInLink));
    // std::ref is needed because bind_front would otherwise copy the service into the handler.
    router.add("POST /api/sso/validate", std::bind_front(validateTicket, std::ref(service)));
    router.add("POST /api/sso/sign-in", std::bind_front(signInWithTicket, std::ref(service)));
}

} // namespace publisher
