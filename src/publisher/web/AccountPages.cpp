/*
 * Serves the pages where a visitor sees the account, follows people and changes the password, and
 * starts the browser session that they rest on. beginBrowserSession trades a ticket for the
 * session cookie, and withCookie turns that cookie back into the claims that the other handlers
 * get. Handlers build a Page from templates and turn it into a Reply. When follow or
 * changePassword is refused, the same page comes back with the complaint in it.
 */
#include "publisher/Service.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

#include <QLocale>

namespace publisher {
namespace {

using Kind = Sessions::Kind;

constexpr auto sessionCookie = "pellora_session";

Reply beginBrowserSession(Service& service, const Request& request)
{
    // With the origin in front, no value of `to` can name another site.
    const QString page = request.fields.value("to");
    QUrl target(request.origin + page);
    // The slash is what keeps the origin whole: "/account" passes, while ".other/account" would
    // have run on into the host name.
    if (!page.startsWith('/') || !target.isValid())
        throw Refusal(Refusal::BadRequest, tr("This address is not one of the service's pages."));
    // The mode joins whatever query `to` already had, so "/explore?q=sea" with the mode "dark"
    // becomes "/explore?q=sea&mode=dark". Encoding keeps an ampersand in it from starting another
    // field.
    if (const QString mode = request.fields.value("mode"); !mode.isEmpty())
        target.setQuery(target.query(QUrl::FullyEncoded) + "&mode=" + QUrl::toPercentEncoding(mode));

    // The ticket is spent after the address has been checked, so a refused address does not use it
    // up.
    const Claims claims = service.sessions.spend(request.fields.value("ticket"), Kind::BrowserTicket);
    Reply reply = Reply::redirect(target);
    reply.setCookie(sessionCookie, service.sessions.derive(claims, Kind::Browser), request.origin);
    return reply;
}

// An absent end means a licence without limit. With an end of 1767225600 on a server in UTC the
// day is "January 1, 2026", after "Until" or "Expired on" as hasEnded decides.
QString describeTerm(const Licence& licence, qint64 now)
{
    if (!licence.ends)
        return tr("Yours to keep");
    // The locale is fixed, so the month is named in English whatever the system's language.
    const QString day = QLocale(QLocale::English)
                            .toString(QDateTime::fromSecsSinceEpoch(*licence.ends).date(), "MMMM d, yyyy");
    return (licence.hasEnded(now) ? tr("Expired on %1") : tr("Until %1")).arg(day);
}

Html titleRows(Service& service, const Account& account)
{
    const auto listing = service.catalog.latest();
    QList<Licence> licences = service.licences.library(account.guid, *listing);
    std::ranges::sort(licences, {}, [](const Licence& licence) { return licence.title->metadata.title; });

    Html rows;
    for (const Licence& licence : std::as_const(licences)) {
        rows += Html::fill(R"(<tr><td><a href="/books/{{id}}">{{title}}</a></td><td>{{term}}</td></tr>)",
                           {{"id", licence.title->id},
                            {"title", licence.title->metadata.title},
                            {"term", describeTerm(licence, service.store.now())}});
    }
    return rows;
}

// The button itself carries the email address, so the form needs no hidden field. The label adds
// the person's name, because the visible word is the same on every button.
Html unfollowButton(const Account& person)
{
    return Html::fill(R"(<form method="post" action="/account/unfollow">)"
                      R"(<button class="secondary" name="email" value="{{email}}" aria-label="{{label}}">)"
                      R"({{title}}</button></form>)",
                      {{"email", person.email},
                       {"title", tr("Unfollow")},
                       {"label", tr("Unfollow %1").arg(person.fullName())}});
}

Html peopleList(const QList<Account>& people, const QString& nobody, Html (*action)(const Account&) = nullptr)
{
    if (people.isEmpty())
        return Html::fill(R"(<p class="quiet">{{text}}</p>)", {{"text", nobody}});
    Html items;
    for (const Account& person : people) {
        // Without an action an empty Html still has to be given, as Html::fill throws when a
        // placeholder has no value.
        items +=
            Html::fill(R"(<li><span>{{name}} <span class="quiet">{{email}}</span></span>{{action}}</li>)",
                       {{"name", person.fullName()},
                        {"email", person.email},
                        {"action", action ? action(person) : Html()}});
    }
    return Html::fill(R"(<ul class="people">{{items}}</ul>)", {{"items", items}});
}

Page accountPage(Service& service, const Claims& visitor, const QString& complaint = {},
                 const QString& typedEmail = {})
{
    const Account account = service.accounts.find(visitor.account);
    const Html followed =
        peopleList(service.sharing.followedBy(account.guid), tr("You follow nobody."), unfollowButton);
    const Html followers = peopleList(service.sharing.followersOf(account.guid), tr("Nobody follows you."));
    return {tr("Your account"), Html::fromFile("account.html", {{"name", account.fullName()},
                                                                {"email", account.email},
                                                                {"rows", titleRows(service, account)},
                                                                {"followed", followed},
                                                                {"alert", Page::alert(complaint)},
                                                                {"typedEmail", typedEmail},
                                                                {"followers", followers}})};
}

Reply showAccount(Service& service, const Request& request, const Claims& visitor)
{
    return accountPage(service, visitor).replyTo(request);
}

Reply backToFollowing(const Request& request)
{
    return Reply::redirect(QUrl(request.origin + "/account#following"));
}

// A Refusal becomes a page that keeps the address as it was typed; other exceptions pass through.
Reply follow(Service& service, const Request& request, const Claims& visitor)
{
    try {
        service.sharing.follow(visitor.account, request.fields["email"]);
        return backToFollowing(request);
    } catch (const Refusal& refusal) {
        return accountPage(service, visitor, refusal.message(), request.fields["email"])
            .replyTo(request, refusal);
    }
}

Reply unfollow(Service& service, const Request& request, const Claims& visitor)
{
    service.sharing.unfollow(visitor.account, request.fields["email"]);
    return backToFollowing(request);
}

// Exactly one field gets the autofocus, and Page::form therefore keeps it off the title. A
// complaint about "password" starts at the new password, a first visit or another complaint at the
// current one. Where no current password is asked for, the new one gets it.
Page passwordPage(Service& service, const Claims& visitor, const QString& complaint = {},
                  const QString& faultyField = {})
{
    const auto focus = [](bool isWanted) { return QString(isWanted ? "autofocus" : ""); };
    const bool asksForCurrent = !service.recovery.isFree();
    const bool startsAtCurrent = asksForCurrent && faultyField != "password";
    const Html current =
        Html::fromFile("current-password.html", {{"focusOnCurrent", focus(startsAtCurrent)}});
    const Html newPassword = Html::fromFile(
        "new-password.html", {{"label", tr("New password")}, {"focus", focus(!startsAtCurrent)}});
    return Page::form(tr("Change your password"),
                      Html::fromFile("change-password.html", {{"alert", Page::alert(complaint)},
                                                              {"email", visitor.email},
                                                              {"current", asksForCurrent ? current : Html()},
                                                              {"newPassword", newPassword}}));
}

Reply showPasswordForm(Service& service, const Request& request, const Claims& visitor)
{
    return passwordPage(service, visitor).replyTo(request);
}

// Uses the same test as passwordPage, so the current password is checked just when the form asks
// for it.
void checkCurrentPassword(Service& service, const Request& request, const Claims& visitor)
{
    if (service.recovery.isFree())
        return;
    try {
        service.accounts.authenticate(visitor.email, request.fields["current"], request.client);
    } catch (const Refusal& refusal) {
        // Refusals for other reasons go on to changePassword in their own words. This one is
        // reworded and names its field, so that passwordPage starts the keyboard there.
        if (refusal.reason().status != Refusal::Unauthorized.status)
            throw;
        throw Refusal(Refusal::Unauthorized, tr("Your current password is not right."), "current");
    }
}

Reply changePassword(Service& service, const Request& request, const Claims& visitor)
{
    // The order matters: refuseIfOneTooMany and checkChoice come before the current password is
    // tried, and setPassword runs after all three have returned without throwing.
    try {
        request.refuseIfOneTooMany();
        Accounts::checkChoice(request.fields["password"]);
        checkCurrentPassword(service, request, visitor);
        service.accounts.setPassword(visitor.email, request.fields["password"]);
    } catch (const Refusal& refusal) {
        return passwordPage(service, visitor, refusal.message(), refusal.field()).replyTo(request, refusal);
    }
    service.sessions.endOthers(visitor); // someone else may have known the old one
    // A page made this way has no focus of its own, so replyTo starts the keyboard at its title.
    return Page{tr("Your password has been changed"), Html::fromFile("password-changed.html"),
                Page::Layout::Form}
        .replyTo(request);
}

} // namespace

// The session is checked on each request, before the handler runs. The service is held by
// reference and must outlive the router that keeps the handler.
Router::Handler withCookie(Service& service, SignedInHandler handler)
{
    return [&service, handler = std::move(handler)](const Request& request) {
        return handler(service, request,
                       service.sessions.check(request.cookie(sessionCookie), Kind::Browser));
    };
}

void addAccountPages(Router& router, Service& service)
{
    // This route stands without withCookie, since the browser gets its cookie here.
    router.add("GET /session", std::bind_front(beginBrowserSession, std::ref(service)));
    router.add("GET /account", withCookie(service, showAccount));
    router.add("GET /account/password", withCookie(service, showPasswordForm));
    router.add("POST /account/password", withCookie(service, changePassword));
    router.add("POST /account/follow", withCookie(service, follow));
    router.add("POST /account/unfollow", withCookie(service, unfollow));
}

} // namespace publisher
