#include "publisher/Service.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

#include <QLocale>

namespace publisher {
namespace {

using Kind = Sessions::Kind;

constexpr auto sessionCookie = "pellora_session";

/// A form that ends in a signed-in account.
struct Form
{
    QString title;
    QString file;
    QString firstField;
    Account (*submit)(Service&, const QHash<QString, QString>& fields);
};

Account signIn(Service& service, const QHash<QString, QString>& fields)
{
    return service.accounts.authenticate(fields["email"], fields["password"]);
}

/// An impatient second click on the form finds the account that the first one made, and signs in to it.
Account createOrSignIn(Accounts& accounts, const Account& details, const QString& password)
{
    try {
        return accounts.create(details, password);
    } catch (const Refusal& refusal) {
        if (refusal.reason().status != Refusal::EmailTaken.status)
            throw;
        try {
            return accounts.authenticate(details.email, password);
        } catch (const Refusal&) {
            throw refusal;
        }
    }
}

Account signUp(Service& service, const QHash<QString, QString>& fields)
{
    // First, so that nobody can register under the instructor's address.
    const auto instructor = service.catalog.settings().instructor;
    if (instructor)
        service.sharing.enrol(*instructor);

    const Account account = createOrSignIn(
        service.accounts,
        {.email = fields["email"], .firstName = fields["firstName"], .lastName = fields["lastName"]},
        fields["password"]);
    if (instructor)
        service.sharing.introduceInstructor(account.guid);
    return account;
}

/// Where the access token is sent: into the program, and nowhere else.
QUrl callbackOf(const Service& service, const Request& request)
{
    const QString asked = request.fields.value("redirect");
    QUrl callback = asked.isEmpty() ? service.programLink("pellora") : QUrl(asked);
    if (!callback.isValid() || !service.options.schemes.contains(callback.scheme(), Qt::CaseInsensitive))
        throw Refusal(Refusal::BadRequest, tr("This sign-in link does not lead back to Pellora."));
    return callback.adjusted(QUrl::RemoveQuery | QUrl::RemoveFragment);
}

Html wayBackIn(Service& service, const QString& encodedRedirect)
{
    return service.accounts.awaitsStudent()
               ? Html::fromFile("no-account.html", {{"encodedRedirect", encodedRedirect}})
               : Html();
}

Page formPage(Service& service, const Form& form, const Request& request, const QString& complaint = {},
              const QString& faultyField = {})
{
    const QString focused = faultyField.isEmpty() ? form.firstField : faultyField;
    const auto focusOn = [&](const QString& field) { return QString(field == focused ? "autofocus" : ""); };
    const QByteArray callback = callbackOf(service, request).toEncoded();
    const QString encodedCallback(callback.toPercentEncoding());
    return {form.title,
            Html::fromFile(form.file,
                           {{"alert", Page::alert(complaint)},
                            {"notice", complaint.isEmpty() ? wayBackIn(service, encodedCallback) : Html()},
                            {"redirect", QString(callback)},
                            {"encodedRedirect", encodedCallback},
                            {"email", request.fields["email"]},
                            {"firstName", request.fields["firstName"]},
                            {"lastName", request.fields["lastName"]},
                            {"focusOnEmail", focusOn("email")},
                            {"focusOnPassword", focusOn("password")},
                            {"focusOnFirstName", focusOn("firstName")},
                            {"focusOnLastName", focusOn("lastName")}}),
            Page::Layout::Form};
}

Reply submitForm(Service& service, const Form& form, const Request& request)
{
    QUrl callback = callbackOf(service, request);
    try {
        if (request.isOneTooMany)
            throw Refusal(Refusal::TooManyAttempts,
                          tr("Very many people are signing in just now. Wait a minute, then try again."),
                          "password");
        callback.setQuery("access_token=" + service.sessions.begin(form.submit(service, request.fields)));
        return Reply::redirect(callback);
    } catch (const std::exception& failure) {
        const Refusal refusal = Refusal::of(failure);
        Page page = formPage(service, form, request, refusal.message(), refusal.field());
        // A browser would take 401 for a request to ask for a password itself.
        page.status = refusal.reason().status == Refusal::Unauthorized.status ? Refusal::Forbidden.status
                                                                              : refusal.reason().status;
        return page.replyTo(request);
    }
}

void addForm(Router& router, Service& service, const QString& path, const Form& form)
{
    router.add("GET " + path, [&service, form](const Request& request) {
        return formPage(service, form, request).replyTo(request);
    });
    router.add("POST " + path, std::bind_front(submitForm, std::ref(service), form));
}

Reply beginBrowserSession(Service& service, const Request& request)
{
    // With the origin in front, no value of `to` can name another site.
    const QString page = request.fields.value("to");
    QUrl target(request.origin + page);
    if (!page.startsWith('/') || !target.isValid())
        throw Refusal(Refusal::BadRequest, tr("This address is not one of the service's pages."));
    if (const QString mode = request.fields.value("mode"); !mode.isEmpty())
        target.setQuery(target.query(QUrl::FullyEncoded) + "&mode=" + QUrl::toPercentEncoding(mode));

    const Claims claims = service.sessions.spend(request.fields.value("ticket"), Kind::BrowserTicket);
    Reply reply = Reply::redirect(target);
    reply.setCookie(sessionCookie, service.sessions.derive(claims, Kind::Browser), request.origin);
    return reply;
}

QString describeTerm(const Licence& licence, qint64 now)
{
    if (!licence.ends)
        return tr("Yours to keep");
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

Reply follow(Service& service, const Request& request, const Claims& visitor)
{
    try {
        service.sharing.follow(visitor.account, request.fields["email"]);
        return backToFollowing(request);
    } catch (const Refusal& refusal) {
        Page page = accountPage(service, visitor, refusal.message(), request.fields["email"]);
        page.status = refusal.reason().status;
        return page.replyTo(request);
    }
}

Reply unfollow(Service& service, const Request& request, const Claims& visitor)
{
    service.sharing.unfollow(visitor.account, request.fields["email"]);
    return backToFollowing(request);
}

} // namespace

Router::Handler withCookie(Service& service, SignedInHandler handler)
{
    return [&service, handler = std::move(handler)](const Request& request) {
        return handler(service, request,
                       service.sessions.check(request.cookie(sessionCookie), Kind::Browser));
    };
}

void addAccountPages(Router& router, Service& service)
{
    addForm(router, service, "/sign-in", {tr("Sign in to Pellora"), "sign-in.html", "email", signIn});
    addForm(router, service, "/register", {tr("Create your account"), "register.html", "firstName", signUp});
    router.add("GET /session", std::bind_front(beginBrowserSession, std::ref(service)));
    router.add("GET /account", withCookie(service, showAccount));
    router.add("POST /account/follow", withCookie(service, follow));
    router.add("POST /account/unfollow", withCookie(service, unfollow));
}

} // namespace publisher
