/*
 * Shows and takes the forms for signing in, registering and choosing a new password, each of which
 * ends by redirecting to the program with an access token. A Form joins a template to the function
 * that yields the account; formPage draws it, and submitForm runs it and begins the session. If
 * the account still needs a recovery question, the token waits in a field of the question page
 * until chooseQuestion hands it over. The redirect address travels along from page to page, and
 * callbackOf checks it again at each step.
 */
#include "publisher/Service.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

#include <QFile>
#include <QStandardPaths>

namespace publisher {
namespace {

/// A form that ends in a signed-in account.
struct Form
{
    QString title;
    QString file;
    // Has the focus when the form is fresh. If it already holds a value, formPage takes the form
    // as begun and moves the focus to the password.
    QString firstField;
    // Returns the account to sign in to, or throws; submitForm turns what it throws into the same
    // form with a message.
    Account (*submit)(Service&, const Request&);
    /// What it says or asks as things stand.
    Html (*inset)(Service&, const Request&);
};

/// The accounts on this computer that the student may have meant, if none has the address that they typed.
QList<Account> likelyAccounts(Service& service, const Request& request)
{
    // Without an offer of recovery the list stays empty, so the pages name no accounts and signIn
    // goes straight to the password.
    const QList<Account> accounts = service.recovery.isOffered() ? service.accounts.all() : QList<Account>();
    const auto guid = service.accounts.guidOf(request.fields["email"]);
    // The address must belong to one of the listed accounts, not just have a guid. An empty result
    // therefore means that the address is known or that there is nothing to suggest.
    return guid && std::ranges::count(accounts, *guid, &Account::guid) > 0 ? QList<Account>() : accounts;
}

Account signIn(Service& service, const Request& request)
{
    // Comes before the password is looked at, as no password can fit an address without an
    // account. When the form is drawn again after this refusal, noteOnAccounts works out the same
    // list and shows it as links.
    if (!likelyAccounts(service, request).isEmpty())
        throw Refusal(
            Refusal::Unauthorized,
            tr("There is no account with this email address on this computer. Is one of these yours?"),
            "email");
    return service.accounts.authenticate(request.fields["email"], request.fields["password"], request.client);
}

/// An impatient second click on the form finds the account that the first one made, and signs in to it.
Account createOrSignIn(Service& service, const Request& request)
{
    const auto& fields = request.fields;
    try {
        return service.accounts.create(
            {.email = fields["email"], .firstName = fields["firstName"], .lastName = fields["lastName"]},
            fields["password"]);
    } catch (const Refusal& refusal) {
        // Only a taken address can mean a repeated click; other refusals go back to the form as
        // they are.
        if (refusal.reason().status != Refusal::EmailTaken.status)
            throw;
        try {
            return signIn(service, request);
        } catch (const Refusal&) {
            // Throws the first refusal, not the one from signIn, so that someone who is
            // registering reads that the address is taken and not that a password is wrong.
            throw refusal;
        }
    }
}

Account signUp(Service& service, const Request& request)
{
    // First, so that nobody can register under the instructor's address.
    service.sharing.enrol(service.catalog.settings().instructor);

    const Account account = createOrSignIn(service, request);
    // Needs the guid, so it can only follow the account's creation. It also runs when
    // createOrSignIn has found an existing account.
    service.sharing.introduceInstructor(account.guid);
    return account;
}

Account choosePassword(Service& service, const Request& request)
{
    const QString email = request.fields["email"];
    service.recovery.choosePassword(email, request.fields["answer"], request.fields["password"]);
    // If no account has this address, value() throws a standard exception, which submitForm
    // answers like a refusal.
    const Account account = service.accounts.find(service.accounts.guidOf(email).value());
    // Must come before submitForm begins the new session, or that one would end with the rest.
    service.sessions.endAll(account.guid); // someone else may have known the old one
    return account;
}

/// Where the access token is sent: into the program, and nowhere else.
QString callbackOf(const Service& service, const Request& request)
{
    const QString asked = request.fields.value("redirect");
    QUrl callback = asked.isEmpty() ? service.programLink("pellora") : QUrl(asked);
    // The scheme decides: an address whose scheme is not in the options is refused, whatever
    // follows it. Case is ignored, as schemes have none.
    if (!callback.isValid() || !service.options.schemes.contains(callback.scheme(), Qt::CaseInsensitive))
        throw Refusal(Refusal::BadRequest, tr("This sign-in link does not lead back to Pellora."));
    return callback.toString(QUrl::RemoveQuery | QUrl::RemoveFragment | QUrl::FullyEncoded);
}

QString encodedCallbackOf(const Service& service, const Request& request)
{
    return QUrl::toPercentEncoding(callbackOf(service, request));
}

/// No list, as the screen reader would not speak the page that a link in one leads to.
Html accountLinks(const QList<Account>& accounts, const QString& path, const QString& encodedCallback)
{
    Html links;
    for (const Account& account : accounts) {
        // The address is encoded because a plus or an ampersand would otherwise change its meaning
        // in a query: a+b@c becomes a%2Bb%40c. Following the link to the sign-in form fills in the
        // address, so the focus goes to the password.
        links += Html::fill(
            R"(<p><a href="{{path}}?redirect={{redirect}}&amp;email={{encodedEmail}}">{{label}}</a></p>)",
            {{"path", path},
             {"redirect", encodedCallback},
             {"encodedEmail", QString(QUrl::toPercentEncoding(account.email))},
             {"label", account.fullName() + ", " + account.email}});
    }
    return links;
}

Html noteOnLostAccount(Service& service, const Request& request)
{
    // All three conditions hold when recoverPassword asks for this note, as it does so only on a
    // GET, with recovery on offer and no accounts.
    const bool isNeeded =
        request.method == "GET" && service.recovery.isOffered() && service.accounts.all().isEmpty();
    return isNeeded
               ? Html::fromFile("no-account.html", {{"encodedRedirect", encodedCallbackOf(service, request)}})
               : Html();
}

/// Whoever mistyped the address as they made the account, or has two, would only make an empty one.
Html noteOnAccounts(Service& service, const Request& request)
{
    const QList<Account> accounts = likelyAccounts(service, request);
    // A form that has just been opened has no typed address to doubt, so the list of accounts
    // waits for a submission. After a known address with a wrong password, the list is empty and
    // no note appears either.
    if (request.method == "GET" || accounts.isEmpty())
        return noteOnLostAccount(service, request);
    const QString callback = encodedCallbackOf(service, request);
    return Html::fromFile("other-accounts.html", {{"accounts", accountLinks(accounts, "/sign-in", callback)},
                                                  {"encodedRedirect", callback}});
}

Html nothing(Service&, const Request&)
{
    return {};
}

/// As a terminal on this computer takes it, also before Pellora is installed.
QString operatorsProgram()
{
    const QString program = "pellora-publisher";
    const QString path = QCoreApplication::applicationDirPath() + '/' + program;
    // The full path is given only if the search path lacks the program and it lies beside this
    // one. If it is found in neither place, the short name stands.
    const bool needsPath = QStandardPaths::findExecutable(program).isEmpty() && QFile::exists(path);
    return needsPath ? path : program;
}

Html ownQuestion(Service& service, const Request& request)
{
    if (service.recovery.isFree())
        return {};
    // An address without a question yields an empty text, so the template is still filled.
    const QString question = service.recovery.questionOf(request.fields["email"]).value_or(QString());
    return Html::fromFile("own-question.html", {{"question", question}, {"program", operatorsProgram()}});
}

const Form& signInForm()
{
    // Static, because the handler that addForm makes for GET keeps a reference to it. The title is
    // translated once, on the first call.
    static const Form form{tr("Sign in to Pellora"), "sign-in.html", "email", signIn, noteOnAccounts};
    return form;
}

const Form& registrationForm()
{
    static const Form form{tr("Create your account"), "register.html", "firstName", signUp, nothing};
    return form;
}

const Form& recoveryForm()
{
    static const Form form{tr("Choose a new password"), "forgot-password.html", "password", choosePassword,
                           ownQuestion};
    return form;
}

Page formPage(Service& service, const Form& form, const Request& request, const QString& complaint = {},
              const QString& faultyField = {})
{
    const bool isBegun = !request.fields[form.firstField].isEmpty();
    // A refused field comes first, then the password of a begun form, then the first field. On the
    // sign-in form, a refusal that names "email" focuses the address, a link with an address
    // focuses the password, and a bare visit focuses the address.
    const QString focused = !faultyField.isEmpty() ? faultyField : isBegun ? "password" : form.firstField;
    const auto focusOn = [&](const QString& field) { return QString(field == focused ? "autofocus" : ""); };
    // The function pointer tells registration from the other forms, so a form with another submit
    // function gets the label for a new password.
    const QString label = form.submit == signUp ? tr("Password") : tr("New password");
    const Html newPassword =
        Html::fromFile("new-password.html", {{"label", label}, {"focus", focusOn("password")}});
    // The names and the address are given back after a refusal, but the password is not and has to
    // be typed again.
    return Page::form(form.title,
                      Html::fromFile(form.file, {{"alert", Page::alert(complaint)},
                                                 {"newPassword", newPassword},
                                                 {"inset", form.inset(service, request)},
                                                 {"redirect", callbackOf(service, request)},
                                                 {"encodedRedirect", encodedCallbackOf(service, request)},
                                                 {"email", request.fields["email"]},
                                                 {"firstName", request.fields["firstName"]},
                                                 {"lastName", request.fields["lastName"]},
                                                 {"focusOnEmail", focusOn("email")},
                                                 {"focusOnPassword", focusOn("password")},
                                                 {"focusOnFirstName", focusOn("firstName")},
                                                 {"focusOnLastName", focusOn("lastName")}}));
}

/// Where several people have accounts on one computer, each chooses a question before it is needed.
Page questionPage(const Service& service, const Request& request, const QString& token,
                  const QString& complaint = {})
{
    // The session has already begun here, so the token has to go into the page or the sign-in
    // could not be completed. After a refusal, the question and answer are given back for
    // correction.
    return Page::form(tr("In case you forget your password"),
                      Html::fromFile("choose-question.html", {{"alert", Page::alert(complaint)},
                                                              {"redirect", callbackOf(service, request)},
                                                              {"token", token},
                                                              {"question", request.fields["question"]},
                                                              {"answer", request.fields["answer"]}}));
}

Reply handOver(const Service& service, const Request& request, const QString& token)
{
    QUrl callback(callbackOf(service, request));
    callback.setQuery("access_token=" + token);
    return Reply::redirect(callback);
}

Reply submitForm(Service& service, const Form& form, const Request& request)
{
    // Stands outside the try, as drawing the form in the catch block calls callbackOf too and
    // would throw again.
    callbackOf(service, request); // or nothing is to happen
    try {
        // Counts the attempt before the form's own work, so that one too many never reaches the
        // check of a password or an answer.
        request.refuseIfOneTooMany();
        const Account account = form.submit(service, request);
        const QString token = service.sessions.begin(account);
        if (service.recovery.needsQuestion(account.email))
            return questionPage(service, request, token).replyTo(request);
        return handOver(service, request, token);
    } catch (const std::exception& failure) {
        // Takes every standard exception, not just a Refusal, so that an unexpected failure also
        // leads back to the form with what was typed.
        const Refusal refusal = Refusal::of(failure);
        return formPage(service, form, request, refusal.message(), refusal.field()).replyTo(request, refusal);
    }
}

Reply chooseQuestion(Service& service, const Request& request)
{
    const QString token = request.fields["token"];
    // Also outside the try: if the token does not pass, the question page must not be drawn again
    // with it.
    const Claims visitor = service.sessions.check(token, Sessions::Kind::Access);
    try {
        // The mere presence of this field postpones the question, whatever its value; the token is
        // handed over all the same.
        if (!request.fields.contains("later")) {
            request.refuseIfOneTooMany();
            service.recovery.setQuestion(visitor.account, request.fields["question"],
                                         request.fields["answer"]);
        }
        return handOver(service, request, token);
    } catch (const Refusal& refusal) {
        return questionPage(service, request, token, refusal.message()).replyTo(request, refusal);
    }
}

/// In place of the form, where it can't help, or not yet.
Page advicePage(const Html& advice, const QString& encodedCallback)
{
    return {
        tr("Forgot your password?"),
        Html::fromFile("password-advice.html", {{"advice", advice}, {"encodedRedirect", encodedCallback}}),
        Page::Layout::Form};
}

Html operatorAdvice(const QString& supportEmail)
{
    QString advice =
        tr("Ask whoever runs your library service, such as your school, for a new password. Your "
           "books and notes stay yours.");
    if (!supportEmail.isEmpty())
        advice += ' ' + tr("The address is %1.").arg(supportEmail);
    return Html::fill("<p>{{advice}}</p>", {{"advice", advice}});
}

// Takes the request by value, because the address may be filled in below for the functions that
// read it afterwards.
Reply recoverPassword(Service& service, Request request)
{
    const QString callback = encodedCallbackOf(service, request);
    const auto advise = [&](const Html& advice) { return advicePage(advice, callback).replyTo(request); };
    if (!service.recovery.isOffered())
        return advise(operatorAdvice(service.catalog.settings().supportEmail));

    const QList<Account> accounts = service.accounts.all();
    QString& email = request.fields["email"];
    // With a single account there is nothing to choose, so its address is taken as if it had been
    // typed.
    if (email.isEmpty() && accounts.size() == 1)
        email = accounts[0].email;
    if (accounts.isEmpty())
        return advise(noteOnLostAccount(service, request));
    if (email.isEmpty())
        return advise(Html::fill("<p>{{question}}</p>{{accounts}}",
                                 {{"question", tr("Which account is yours?")},
                                  {"accounts", accountLinks(accounts, "/forgot-password", callback)}}));
    // Without a chosen question the form could not help, so the page names the operator's program
    // instead.
    if (service.recovery.needsQuestion(email))
        return advise(Html::fromFile("no-question.html", {{"program", operatorsProgram()}}));
    return formPage(service, recoveryForm(), request).replyTo(request);
}

void addForm(Router& router, Service& service, const QString& path, const Form& form)
{
    // Keeps only a reference to the form, so the form must outlive the router, as the static ones
    // do.
    router.add("GET " + path, [&service, &form](const Request& request) {
        return formPage(service, form, request).replyTo(request);
    });
    router.add("POST " + path, std::bind_front(submitForm, std::ref(service), form));
}

} // namespace

void addSignInPages(Router& router, Service& service)
{
    addForm(router, service, "/sign-in", signInForm());
    addForm(router, service, "/register", registrationForm());
    // Not added through addForm, since opening this page may give advice or a choice of accounts
    // in place of the form. Submitting it works as for the others.
    router.add("GET /forgot-password", std::bind_front(recoverPassword, std::ref(service)));
    router.add("POST /forgot-password", std::bind_front(submitForm, std::ref(service), recoveryForm()));
    router.add("POST /recovery-question", std::bind_front(chooseQuestion, std::ref(service)));
}

} // namespace publisher
