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
    Account (*submit)(Accounts&, const QHash<QString, QString>& fields);
};

Account signIn(Accounts& accounts, const QHash<QString, QString>& fields)
{
    return accounts.authenticate(fields["email"], fields["password"]);
}

Account signUp(Accounts& accounts, const QHash<QString, QString>& fields)
{
    return accounts.create(
        {.email = fields["email"], .firstName = fields["firstName"], .lastName = fields["lastName"]},
        fields["password"]);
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

Page formPage(const Service& service, const Form& form, const Request& request, const QString& complaint = {})
{
    const QByteArray callback = callbackOf(service, request).toEncoded();
    return {form.title,
            Html::fromFile(form.file, {{"alert", Page::alert(complaint)},
                                       {"redirect", QString(callback)},
                                       {"encodedRedirect", QString(callback.toPercentEncoding())},
                                       {"email", request.fields["email"]},
                                       {"firstName", request.fields["firstName"]},
                                       {"lastName", request.fields["lastName"]}}),
            Page::Layout::Form};
}

Reply submitForm(Service& service, const Form& form, const Request& request)
{
    QUrl callback = callbackOf(service, request);
    try {
        callback.setQuery("access_token="
                          + service.sessions.begin(form.submit(service.accounts, request.fields)));
        return Reply::redirect(callback);
    } catch (const Refusal& refusal) {
        Page page = formPage(service, form, request, refusal.message());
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

Reply accountPage(Service& service, const Request& request, const Claims& visitor)
{
    const Account account = service.accounts.find(visitor.account);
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
    const Html content = Html::fromFile("account.html", {{"firstName", account.firstName},
                                                         {"lastName", account.lastName},
                                                         {"email", account.email},
                                                         {"rows", rows}});
    return Page{tr("Your account"), content}.replyTo(request);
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
    addForm(router, service, "/sign-in", {tr("Sign in to Pellora"), "sign-in.html", signIn});
    addForm(router, service, "/register", {tr("Create your account"), "register.html", signUp});
    router.add("GET /session", std::bind_front(beginBrowserSession, std::ref(service)));
    router.add("GET /account", withCookie(service, accountPage));
}

} // namespace publisher
