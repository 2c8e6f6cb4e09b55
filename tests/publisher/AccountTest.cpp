/*
 * Exercises accounts over HTTP against a running service: registering, signing in, resetting
 * passwords, and the tokens, tickets and browser sessions that hang on a sign-in. Requests from
 * `ada` carry the token of her sign-in, while `stranger` sends the forms of somebody who is not
 * signed in. Tests that need other options stop the service, change them and start it again, and
 * those about expiry move its clock instead of waiting. A form that succeeds mostly shows as a
 * 303, so the status codes tell the outcomes apart.
 */
#include "platform/sqlite/Database.h"
#include "publisher/ServiceTest.h"
#include "publisher/accounts/PasswordReset.h"

#include <QDirIterator>
#include <QUrlQuery>

using namespace std::chrono_literals;

namespace {

class Account : public ServiceTest
{
protected:
    /// As the program's own, which serves whoever sits at the computer.
    void embedService()
    {
        // The handler does nothing. What counts is that one is set when the service starts, as
        // this is the only option that differs from the other tests.
        service.stop();
        service.options.reportDamage = [](const QString&) {};
        service.start();
    }

    // Sent without a sign-in. The answer stays empty for an account that has no recovery question.
    HttpAnswer choosePassword(const QString& email, const QString& answer, const QString& password)
    {
        return stranger.postForm("/forgot-password",
                                 {{"email", email}, {"answer", answer}, {"password", password}});
    }

    // The address has a blank in front and capitals in it, so each use also checks that neither
    // keeps Ada out. Success is a 303 whose Location carries the access token.
    HttpAnswer signIn(const QString& password, const QString& redirect = {})
    {
        return stranger.postForm(
            "/sign-in", {{"email", " ADA@example.org"}, {"password", password}, {"redirect", redirect}});
    }

    // The body that the /api/sso calls take, with a fresh ticket cut out of a sign-in link. The
    // ticket belongs to the sign-in behind ada.token and ends with it.
    QJsonObject newTicket()
    {
        return {{"ticket", QUrlQuery(QUrl(service.signInLink(ada.token))).queryItemValue("ticket")}};
    }
};

// The form that the parts of a JSON Web Token have: the URL alphabet of Base64 without padding.
QString encoded(const QByteArray& part)
{
    return part.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
}

TEST_F(Account, SigningInSendsTheTokenToTheProgramAndNowhereElse)
{
    for (const QString callback : {"pellora://pellora", "lbk://"}) {
        const QString location = signIn(TestPublisher::password, callback).headers["Location"];
        ASSERT_TRUE(location.startsWith(callback + "?access_token=")) << location.toStdString();
        const HttpClient program{service.url(), location.section('=', 1)};
        EXPECT_EQ(program.get("/api/account")["firstName"], "Ada");
    }
    for (const QString foreign : {"https://example.org/", "//example.org", "javascript:alert(1)",
                                  "pellora.example.org", "pellorax://a"}) {
        EXPECT_THAT(signIn(TestPublisher::password, foreign), IsPageWith(400, "does not lead back"));
        EXPECT_EQ(stranger.get("/register?redirect=" + QUrl::toPercentEncoding(foreign)).status, 400);
    }
}

TEST_F(Account, RegistrationRefusesBadDetailsAndKeepsNothing)
{
    const HttpClient::Fields good{{"firstName", "Bo"},
                                  {"lastName", "O'Neil"},
                                  {"email", "bo@example.org"},
                                  {"password", "long enough"}};
    // Each case spoils one field of a form that is otherwise good. The last one differs from Ada's
    // address only in capitals and comes with a password that is not hers, hence 409 instead of
    // 400.
    const std::tuple<QString, QString, int> cases[] = {{"firstName", "\"><script>alert(1)</script>", 400},
                                                       {"lastName", " ", 400},
                                                       {"email", "bo", 400},
                                                       {"password", "short", 400},
                                                       {"email", "Ada@Example.org", 409}};
    for (const auto& [field, value, status] : cases) {
        auto fields = good;
        fields[field] = value;
        const HttpAnswer answer = stranger.postForm("/register", fields);
        EXPECT_THAT(answer, IsPageWith(status, "role=\"alert\""));
        // The page may show the bad value again only in escaped form, and the password not at all,
        // even where another field was at fault.
        EXPECT_FALSE(answer.body.contains("<script>alert") || answer.body.contains("long enough"));
    }
    EXPECT_EQ(stranger.postForm("/register", good).status, 303);
    // The same address with the same password leads on as the first time did, unlike the 409
    // above, where the password did not match the account.
    EXPECT_EQ(stranger.postForm("/register", good).status, 303) << "an impatient second click";
    // The refused attempt to register with Ada's address has left her password as it was.
    EXPECT_EQ(signIn(TestPublisher::password).status, 303);
}

TEST_F(Account, PasswordsAreStoredOnlyAsArgon2idInAPrivateFolder)
{
    service.stop();
    // The costs looked for below are those of full hashing: m=65536 is in KiB, so 64 MiB of
    // memory, and t=3 is three passes over it.
    service.options.cheapPasswordHashing = false;
    service.start();
    service.createAccount("bo@example.org");
    service.signIn("bo@example.org");
    service.stop();

    // Puts all files that lie directly in the data folder together, so that a password left in a
    // journal or log beside the database would be found too.
    QByteArray stored;
    for (QDirIterator files(service.options.dataFolder, QDir::Files); files.hasNext();) {
        QFile file(files.next());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        stored += file.readAll();
    }
    EXPECT_TRUE(stored.contains("$argon2id$v=19$m=65536,t=3"));
    EXPECT_FALSE(stored.contains(TestPublisher::password));
    // Without the execute bit on the folder, group and others cannot reach the files in it,
    // whatever the permissions of the files themselves.
    EXPECT_FALSE(QFile::permissions(service.options.dataFolder) & (QFile::ExeGroup | QFile::ExeOther));
}

TEST_F(Account, GuessingIsSlowedAndKeepsNobodyElseOut)
{
    service.stop();
    // With a public address the service is expected to sit behind a proxy, and the X-Forwarded-For
    // header below decides whom an attempt is counted against.
    service.options.publicUrl = QUrl("https://books.example.org");
    service.start();
    for (int guess = 0; guess < 20; ++guess)
        EXPECT_THAT(signIn("a wrong guess"), IsPageWith(403, "is not right"));
    EXPECT_EQ(signIn(TestPublisher::password).status, 303);

    stranger.headers["X-Forwarded-For"] = "10.0.0.1, 10.0.0.7";
    for (int guess = 0; guess < 50; ++guess)
        EXPECT_THAT(signIn("a wrong guess"), IsPageWith(403, "is not right"));
    stranger.headers["X-Forwarded-For"] = "10.0.0.2, 10.0.0.7";
    EXPECT_THAT(signIn(TestPublisher::password), IsPageWith(429, "too many attempts"));
    stranger.headers["X-Forwarded-For"] = "10.0.0.8";
    EXPECT_EQ(signIn(TestPublisher::password).status, 303);

    stranger.headers["X-Forwarded-For"] = "10.0.0.7";
    service.advanceClock(1min);
    EXPECT_EQ(signIn(TestPublisher::password).status, 303);

    // Uses the count up again, to show that it does not carry over to a new password: the one
    // given by resetPassword() works at once from the same address.
    for (int guess = 0; guess < 50; ++guess)
        signIn("a wrong guess");
    EXPECT_EQ(signIn(TestPublisher::password).status, 429);
    const QString given = publisher::resetPassword(service.options, "ada@example.org");
    EXPECT_EQ(signIn(given).status, 303) << "which nobody has guessed at yet";
}

TEST_F(Account, CapsLockCostsNobodyTheirAccount)
{
    // Accepted is the password with the case of all its letters swapped, as Caps Lock types it.
    // One wrong capital is still a wrong password, so this is no comparison that ignores case.
    EXPECT_EQ(signIn("CORRECT HORSE BATTERY").status, 303);
    EXPECT_EQ(signIn("Correct horse battery").status, 403);
}

TEST_F(Account, APasswordIsTheSameWithBlanksAroundItAndInOtherDigits)
{
    // The tab and the zero-width space count as blanks too, and the last one combines a blank with
    // Caps Lock. Blanks between the words do matter, as the refusal below shows.
    for (const QString copied :
         {"correct horse battery ", "\tcorrect horse battery\u200B", " CORRECT HORSE BATTERY"})
        EXPECT_EQ(signIn(copied).status, 303) << copied.toStdString();
    EXPECT_EQ(signIn("correcthorsebattery").status, 403);

    const HttpClient::Fields bo{{"email", "bo@example.org"}, {"firstName", "Bo"}, {"lastName", "Li"}};
    const auto send = [&](const QString& page, const QString& password) {
        HttpClient::Fields fields = bo;
        fields["password"] = password;
        return stranger.postForm(page, fields).status;
    };
    // Eight blanks would be long enough, but nothing is left once they are trimmed.
    EXPECT_EQ(send("/register", "        "), 400);
    // Registers with Persian digits and a blank at the end, then signs in with the plain digits of
    // the same values.
    EXPECT_EQ(send("/register", "۱۲۳۴۵۶۷۸ "), 303);
    EXPECT_EQ(send("/sign-in", "12345678"), 303);
}

TEST_F(Account, AnAddressIsTheSameInWideLettersAndOtherDigits)
{
    const QString guid = newAccount("li.26@example.org").get("/api/account")["guid"].toString();
    // In turn a full-width @, full-width letters with an ideographic full stop, Arabic digits, and
    // invisible direction marks around the address, as copied text may have. Asking for an account
    // with any of them has to lead to the one that exists, so the guid stays the same.
    for (const QString typed :
         {"li.26＠example.org", "ｌｉ.26@example。org", "li.٢٦@example.org", "\u202Ali.26@example.org\u202C"})
        EXPECT_EQ(newAccount(typed).get("/api/account")["guid"], guid) << typed.toStdString();

    service.stop();
    // Puts the wide full stop into the stored address itself, so that the plain spelling has to
    // find a row that is not plain. The service is stopped while the row changes beneath it.
    sqlite::Database(service.options.dataFolder + "/publisher.sqlite")
        .execute("UPDATE accounts SET email = ? WHERE guid = ?", QString("li.26@example。org"), guid);
    service.start();
    EXPECT_EQ(newAccount("li.26@example.org").get("/api/account")["guid"], guid) << "kept as it was typed";
}

TEST_F(Account, ASignInLastsAsLongAsItIsUsed)
{
    const HttpClient browser = browserOf(ada, "/account");
    // Four terms of 300 days make 1200, far more than the 366 days without use that end the
    // sign-in below. So each call must start the term anew.
    for (int term = 0; term < 4; ++term) {
        service.advanceClock(std::chrono::days(300));
        EXPECT_EQ(ada.get("/api/account").status, 200);
    }
    // The browser has not been used in all that time, but it hangs on Ada's sign-in, which has.
    EXPECT_EQ(browser.get("/account").status, 200);
    service.advanceClock(std::chrono::days(366));
    EXPECT_EQ(ada.get("/api/account").status, 401);
}

TEST_F(Account, WhoeverIsSignedInCanChangeThePasswordWhichEndsTheirOtherSignIns)
{
    // A second sign-in to the same account, next to Ada's own, from which the browser's session
    // comes.
    const HttpClient elsewhere{service.url(), service.signIn()};
    const HttpClient browser = browserOf(ada, "/account/password");
    EXPECT_THAT(browser.postForm("/account/password", {{"current", "a guess"}, {"password", "long enough"}}),
                IsPageWith(403, "current password is not right"));
    EXPECT_THAT(
        browser.postForm("/account/password", {{"current", TestPublisher::password}, {"password", "short"}}),
        IsPageWith(400, "at least 8"));
    // Neither refused attempt, one for the wrong current password and one for too short a new one,
    // may end the other sign-ins.
    EXPECT_EQ(elsewhere.get("/api/account").status, 200);

    EXPECT_EQ(browser
                  .postForm("/account/password",
                            {{"current", TestPublisher::password}, {"password", "long enough"}})
                  .status,
              200);
    EXPECT_EQ(signIn(TestPublisher::password).status, 403);
    EXPECT_EQ(signIn("long enough").status, 303);
    // The browser made the change and shares Ada's sign-in, so her token goes on working. Only the
    // sign-in elsewhere ends.
    EXPECT_EQ(ada.get("/api/account").status, 200);
    EXPECT_EQ(elsewhere.get("/api/account").status, 401);
}

TEST_F(Account, TheOperatorGivesANewPasswordWhileTheServiceRuns)
{
    const QJsonValue guid = ada.get("/api/account")["guid"];
    // Works on the data folder directly while the service has it open. The service must notice at
    // the next request, so the old token and the old password fail without a restart.
    const QString password = publisher::resetPassword(service.options, "Ada@example.org");
    EXPECT_EQ(ada.get("/api/account").status, 401);
    EXPECT_EQ(signIn(TestPublisher::password).status, 403);
    // Without a redirect of its own, signing in still leads to a Location with the token in its
    // query. The same guid then proves that the account was kept and not made anew.
    const QUrlQuery callback(QUrl(signIn(password).headers["Location"]));
    ada.token = callback.queryItemValue("access_token");
    EXPECT_EQ(ada.get("/api/account")["guid"], guid);

    EXPECT_THROW(publisher::resetPassword(service.options, "bob@example.org"), std::runtime_error);
    publisher::ServerOptions mistyped = service.options;
    // A folder that does not exist must be reported and not created, or a typing error would leave
    // an empty library behind.
    mistyped.dataFolder += "x";
    EXPECT_THROW(publisher::resetPassword(mistyped, "ada@example.org"), std::runtime_error);
    EXPECT_FALSE(QFile::exists(mistyped.dataFolder));

    EXPECT_THAT(stranger.get("/forgot-password"), IsPageWith(200, "Ask whoever runs"));
    // A service that is not embedded lets nobody reset a password by form, nor set up a question
    // for later, even with a valid token.
    EXPECT_EQ(choosePassword("ada@example.org", "", "long enough").status, 403);
    EXPECT_THAT(stranger.postForm("/recovery-question",
                                  {{"token", ada.token}, {"question", "Which tree?"}, {"answer", "The elm"}}),
                IsPageWith(403, "Ask whoever runs"));
}

TEST_F(Account, WhoeverSitsAtTheComputerChoosesANewPasswordUnlessOthersHaveAccountsThere)
{
    embedService();
    // For want of the first one's password.
    service.createAccount("ada2@example.org", "Áda", "LOVELACE");
    // The account just added has Ada's first name but for an accent and does not count as somebody
    // else's. So the page still offers her account, and an empty answer is enough to choose a
    // password.
    EXPECT_THAT(stranger.get("/forgot-password"), IsPageWith(200, "email=ada%40example.org"));
    EXPECT_THAT(stranger.get("/forgot-password?email=ada@example.org"), IsPageWith(200, "New password"));
    EXPECT_EQ(choosePassword("ada@example.org", "", "long enough").status, 303);
    EXPECT_EQ(signIn("long enough").status, 303);
    EXPECT_EQ(ada.get("/api/account").status, 401) << "who signed in with the former one";

    const HttpClient::Fields bob{{"email", "bob@example.org"},
                                 {"password", "long enough"},
                                 {"firstName", "Bob"},
                                 {"lastName", "Stone"}};
    // Bob is somebody else, so from here on sitting at the computer proves nothing. Registering
    // now ends in a page that asks for a recovery question, a 200 in place of the 303.
    HttpAnswer page = stranger.postForm("/register", bob);
    ASSERT_THAT(page, IsPageWith(200, "A question that only you can answer"));
    // Cuts the token out of the hidden field of that page: what follows the marker, up to the next
    // quotation mark.
    const QString token = QString(page.body).section("name=\"token\" value=\"", 1).section('"', 0, 0);
    HttpClient::Fields choice{{"token", token}, {"question", "Which tree?"}, {"answer", " "}};
    EXPECT_THAT(stranger.postForm("/recovery-question", choice), IsPageWith(400, "Which tree?"));
    choice["answer"] = "The old  Elm, İzmir";
    EXPECT_TRUE(stranger.postForm("/recovery-question", choice).headers["Location"].endsWith(token));

    EXPECT_THAT(stranger.get("/forgot-password?email=bob@example.org"), IsPageWith(200, "Which tree?"));
    // The same wrong answer twice: the first time the page says so, the second time it names the
    // operator's command.
    EXPECT_THAT(choosePassword("bob@example.org", "an oak", "even longer"),
                IsPageWith(403, "not the answer"));
    EXPECT_THAT(choosePassword("bob@example.org", "an oak", "even longer"),
                IsPageWith(403, "pellora-publisher <span>--new-password"));
    // Compared with "The old  Elm, İzmir", these differ in capitals, accents, punctuation and the
    // number of blanks, none of which may count. They also show that the wrong answers before did
    // not lock Bob out.
    for (const QString answer : {"the old elm  izmir ", "THE OLD ELM, IZMIR.", "“Thé old elm”, İZMİR"})
        EXPECT_EQ(choosePassword("bob@example.org", answer, "even longer").status, 303)
            << answer.toStdString();
    // Ada never chose a question, so with Bob on the same computer only the operator can help her.
    // The form is refused too when it is sent without its page.
    EXPECT_THAT(stranger.get("/forgot-password?email=ada@example.org"),
                IsPageWith(200, "pellora-publisher <span>--new-password"));
    EXPECT_EQ(choosePassword("ada@example.org", "", "taken over").status, 403);

    // A password from the operator also drops the old question, so Bob is asked for a new one at
    // his next sign-in.
    const QString given = publisher::resetPassword(service.options, "bob@example.org");
    EXPECT_THAT(stranger.postForm("/sign-in", {{"email", "bob@example.org"}, {"password", given}}),
                IsPageWith(200, "A question that only you can answer"));
}

TEST_F(Account, WhoeverMistypesTheAddressIsOfferedTheAccountsOfTheirOwnComputer)
{
    const HttpClient::Fields mistyped{{"email", "ada@exmaple.org"}, {"password", TestPublisher::password}};
    // A service that others can reach must not reveal which addresses have accounts. Only the
    // embedded one offers them.
    EXPECT_FALSE(stranger.postForm("/sign-in", mistyped).body.contains("ada@example.org"));
    embedService();
    EXPECT_THAT(stranger.postForm("/sign-in", mistyped), IsPageWith(403, "email=ada%40example.org"));
    EXPECT_THAT(stranger.get("/sign-in?email=ada%40example.org"),
                IsPageWith(200, "value=\"ada@example.org\""));
    // Here the address was right and the password wrong, so there is nothing to offer.
    EXPECT_FALSE(signIn("a wrong guess").body.contains("Is one of these yours?"));
}

TEST_F(Account, WhoJoinedSinceTheRestoredBackupCreatesTheSameAccountAgain)
{
    const auto guidOf = [](const HttpClient& client) { return client.get("/api/account")["guid"]; };
    const QString database = service.options.dataFolder + "/publisher.sqlite";
    service.stop();
    // Copied while the service is stopped, so that the file is whole. Bo joins after this and is
    // therefore missing from the backup.
    ASSERT_TRUE(QFile::copy(database, database + ".backup"));
    service.start();
    const QJsonValue joinedSince = guidOf(newAccount("bo@example.org"));
    service.stop();
    // QFile::rename() does not overwrite, so the newer database has to be removed first.
    ASSERT_TRUE(QFile::remove(database) && QFile::rename(database + ".backup", database));
    service.options.publicUrl = QUrl("https://books.example.org"); // the service moves as well
    service.start();

    EXPECT_EQ(signIn(TestPublisher::password).status, 303);
    EXPECT_THAT(
        stranger.postForm("/sign-in", {{"email", "bo@example.org"}, {"password", TestPublisher::password}}),
        IsPageWith(403, "create it again with the same email address"));
    // The guid has to follow from the address and from something that the library keeps. A random
    // one would differ after the restore, and one made from the public address would differ after
    // the move. Without anything of the library's own, the other service below would give the
    // same.
    EXPECT_EQ(guidOf(newAccount(" Bo@example.org")), joinedSince);

    TestPublisher other(TestPublisher::Samples::None);
    EXPECT_NE(guidOf({other.url(), other.createAccount("bo@example.org")}), joinedSince)
        << "a library of its own";
}

TEST_F(Account, EveryCallRefusesABadToken)
{
    const QStringList own = ada.token.split('.');
    const QStringList other = service.createAccount("bo@example.org").split('.');
    // A second sign-in of Ada's, ended at once, so that its token is well formed and signed but no
    // longer valid.
    const HttpClient signedOut{service.url(), service.signIn()};
    ASSERT_EQ(signedOut.post("/api/sign-out").status, 200);
    // After an empty and a shapeless token come Bob-free mixtures of real ones: Ada's signature
    // under another account's payload, then her payload with no signature and a header that claims
    // none is needed. The rest are genuine but out of place: from another service, a sign-in
    // ticket, a browser's cookie, and the token that was signed out.
    const QStringList badTokens{"",
                                "a.b.c",
                                own[0] + '.' + other[1] + '.' + own[2],
                                encoded(R"({"alg":"none","typ":"JWT"})") + '.' + own[1] + '.',
                                TestPublisher(TestPublisher::Samples::None).createAccount(),
                                newTicket()["ticket"].toString(),
                                browserOf(ada, "/account").headers["Cookie"].section('=', 1),
                                signedOut.token};
    // Method and path below /api/, split at the blank: "GET account" becomes GET /api/account. A
    // call is covered here only if it is listed.
    const QStringList calls{"GET account",
                            "POST account/terms",
                            "POST sign-out",
                            "POST redirect",
                            "GET features",
                            "POST sso/links",
                            "GET library",
                            "GET titles/living-planet",
                            "GET titles/living-planet/content",
                            "POST codes/redeem",
                            "GET explore",
                            "GET explore/available",
                            "POST explore/tides/borrow",
                            "GET titles/living-planet/prints",
                            "POST titles/living-planet/prints",
                            "DELETE titles/living-planet/prints/1"};
    // The calls go out without a body, so the token has to be checked before anything else, or
    // some would answer 400 or 404 instead of 401.
    for (const QString& token : badTokens) {
        for (const QString& call : calls) {
            EXPECT_THAT((HttpClient{service.url(), token}.send(call.section(' ', 0, 0),
                                                               "/api/" + call.section(' ', 1))),
                        IsRefusal(401, "unauthorized"))
                << call.toStdString() << ' ' << token.toStdString();
        }
    }

    // Among the calls above were sign-outs with tokens made from Ada's, and none of them may have
    // ended her sign-in.
    EXPECT_EQ(ada.get("/api/account").status, 200);
    service.advanceClock(std::chrono::days(366));
    EXPECT_THAT(ada.get("/api/account"), IsRefusal(401, "unauthorized"));
}

TEST_F(Account, ASignInLinkOutlivesValidationButWorksOnceExpiresAndEndsWithItsSignIn)
{
    const QJsonObject ticket = newTicket();
    const QJsonObject unused = newTicket();
    // Validating leaves the ticket unspent, and signing in with it below spends it. An access
    // token does not pass for a ticket either.
    EXPECT_EQ(stranger.post("/api/sso/validate", ticket)["user"]["email"], "ada@example.org");

    const HttpClient program{service.url(),
                             stranger.post("/api/sso/sign-in", ticket)["accessToken"].toString()};
    EXPECT_EQ(program.get("/api/account")["email"], "ada@example.org");
    EXPECT_THAT(stranger.post("/api/sso/sign-in", ticket), IsRefusal(401, "unauthorized"));
    EXPECT_THAT(stranger.post("/api/sso/validate", {{"ticket", program.token}}),
                IsRefusal(401, "unauthorized"));

    service.advanceClock(11min);
    EXPECT_THAT(stranger.post("/api/sso/validate", unused), IsRefusal(401, "unauthorized"));

    // Issued after the clock was moved, so that its refusal can only come from the sign-out and
    // not from its age.
    const QJsonObject unspent = newTicket();
    ada.post("/api/sign-out");
    EXPECT_THAT(stranger.post("/api/sso/sign-in", unspent), IsRefusal(401, "unauthorized"));
}

TEST_F(Account, ARedirectSignsABrowserInOnceAndOnlyToOurPages)
{
    const QString link =
        ada.post("/api/redirect", {{"to", "http://127.0.0.1:1/explore?q=a&locale=en"}})["url"].toString();
    // Appended to the service's own address, "@example.org" would turn that address into a user
    // name and lead to example.org. The refusal must not spend the link, which still works in the
    // next line.
    EXPECT_EQ(stranger.get(link.section("&to=", 0, 0) + "&to=@example.org").status, 400);
    // Of the page asked for, only path and query are kept. Host and port become those of the
    // service, whatever port the program had noted.
    EXPECT_EQ(stranger.get(link).headers["Location"], service.url().toString() + "/explore?q=a&locale=en");
    EXPECT_EQ(stranger.get(link).status, 401);
    for (const char* foreign :
         {"https://example.org/account", "//example.org/account", "file:///etc/passwd", ""})
        EXPECT_THAT(ada.post("/api/redirect", {{"to", foreign}}), IsRefusal(400, "bad_request")) << foreign;

    const HttpClient browser = browserOf(ada, "/account");
    EXPECT_THAT(browser.get("/account"), IsPageWith(200, "ada@example.org"));
    // The browser's session came from Ada's sign-in and ends with it.
    ada.post("/api/sign-out");
    EXPECT_EQ(browser.get("/account").status, 401);
}

TEST_F(Account, ASessionSurvivesARestartOnAnotherPort)
{
    ada.post("/api/account/terms", {{"accepted", true}});
    service.stop();
    // Takes the port that the service had, so that it has to start on another one.
    TestPublisher squatter(TestPublisher::Samples::None);
    squatter.stop();
    squatter.options.port = service.url().port();
    squatter.start();

    service.start();
    ASSERT_NE(service.url(), squatter.url());
    // Needs a client of its own, as `ada` still has the former address. The accepted terms show
    // that the token leads to the same stored account.
    EXPECT_EQ((HttpClient{service.url(), ada.token}.get("/api/account")["acceptedTerms"]), true);
}

} // namespace
