/*
 * Runs sign-in, sign-out and outages end to end, with a whole session against a test publisher, a
 * bare TCP server in its place or the embedded service. The tests act through the user service,
 * the link processor and the network monitor, then compare what was announced with what holds
 * afterwards. Sign-ins and notes are kept in the data folder, so they outlast engine.restart(),
 * whose callback is where tests change files or the service's address. Where time matters, a
 * ManualScheduler decides when it passes, and waitUntil covers what arrives by itself.
 */
#include "platform/sqlite/Database.h"
#include "praxion/LXUserEventsMonitor.h"
#include "praxion/LinkProcessor.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "publisher/support/HttpClient.h"
#include "support/ManualScheduler.h"

#include <QDirIterator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrlQuery>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class AccountTest : public testing::Test
{
protected:
    /// Who was signed in at each notification.
    static Stream<QString> userEvents()
    {
        // The e-mail address is read when a notification arrives, not when the stream is made. An
        // "out " with nothing after it therefore shows that the user had already gone when the
        // sign-out was announced.
        const auto& center = NotificationCenter::shared();
        return merge(center.publisher(LXUserEventsMonitor::UserDidSignInNotification).map([](Nothing) {
            return "in " + PraxionUserService().email();
        }),
                     center.publisher(LXUserEventsMonitor::UserDidSignOutNotification).map([](Nothing) {
                         return "out " + PraxionUserService().email();
                     }));
    }

    LXLink signInLink(const QString& email, const QString& bookId = {})
    {
        return engine.session()
            .createLink(engine.publisher().signInLink(engine.tokenFor(email), bookId))
            .value();
    }

    /// Creates the account on the embedded service's page, and signs in to it.
    void signUpAtEmbedded(const QString& email)
    {
        // With an empty service address in the settings, the embedded service has to be found
        // through one of its own pages. Path and query are dropped so that "/register" is asked of
        // its root.
        const QUrl service = QUrl(await(engine.session().getLocations()).getSupportUrl())
                                 .adjusted(QUrl::RemovePath | QUrl::RemoveQuery);
        const HttpAnswer registered =
            HttpClient{service}.postForm("/register", {{"email", email},
                                                       {"password", TestPublisher::password},
                                                       {"firstName", "Eve"},
                                                       {"lastName", "Stone"}});
        // The service hands out the token in the query of the address it redirects to, so the
        // answer's Location header is read here and the redirect itself is not needed.
        await(users.signIn(QUrlQuery(QUrl(registered.headers["Location"])).queryItemValue("access_token")));
    }

    QFileInfoList filesHolding(const QString& secret)
    {
        QFileInfoList found;
        for (QDirIterator files(engine.config().dataFolder, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            // files.next() has to come first: it moves the iterator on, and fileInfo() below then
            // describes the same file that was just searched. A file that cannot be opened is
            // passed over.
            if (QFile file(files.next());
                file.open(QFile::ReadOnly) && file.readAll().contains(secret.toUtf8()))
                found.append(files.fileInfo());
        }
        return found;
    }

    // Members are made in this order, so the session exists before the user service is used and
    // before the recording starts. The engine begins signed out, which leaves the recording empty
    // until a test signs someone in.
    TestEngine engine{{.signedIn = false}};
    PraxionUserService users;
    Recorded<QString> events{userEvents()};
};

} // namespace

TEST_F(AccountTest, EachChangeOfUserIsAnnouncedAfterItHasHappened)
{
    engine.signIn("ada@example.org");
    const QString adaIdentifier = engine.session().user().getAnalyticsIdentifier();
    engine.signIn("bob@example.org");
    EXPECT_NE(engine.session().user().getAnalyticsIdentifier(), adaIdentifier);
    // Signing out has to work without the service. The second call finds nobody signed in and must
    // announce nothing, so the list below has four entries and not five. Signing in as Bob
    // accounts for the first "out ".
    engine.stopService();
    engine.signOut();
    engine.signOut();

    EXPECT_THAT(events.values, ElementsAre("in ada@example.org", "out ", "in bob@example.org", "out "));
    EXPECT_EQ(failureOf(PraxionLibraryService().getBooks()).kind(), PraxionError::Kind::Auth);
    engine.restart();
    EXPECT_FALSE(users.isSignedIn());
}

TEST_F(AccountTest, ABadTokenIsRefusedAndLeavesTheUserSignedIn)
{
    engine.signIn();
    const QString good = engine.tokenFor("bob@example.org");
    // The four are an empty token, one of no known form, one of the right length whose last four
    // characters are replaced, and one whose line break would start another header if it were sent
    // as it is.
    for (const QString& token :
         {QString(), QString("nonsense"), good.chopped(4) + "AAAA", good + "\r\nX-Injected: 1"})
        EXPECT_EQ(failureOf(users.signIn(token)).kind(), PraxionError::Kind::Auth) << token.toStdString();
    // No "out " may follow: a refused token must not cost Ada the sign-in she has.
    EXPECT_THAT(events.values, ElementsAre("in ada@example.org"));
}

TEST_F(AccountTest, WithoutAKeyringTheTokenLivesInOnePrivateFileUntilSignOut)
{
    const QString token = engine.tokenFor();
    await(users.signIn(token));
    const QFileInfoList files = filesHolding(token);
    ASSERT_EQ(files.size(), 1);
    // The token alone is enough to act as the user, so neither the group nor others may read its
    // file.
    EXPECT_FALSE(files[0].permissions() & (QFile::ReadGroup | QFile::ReadOther));

    // After the restart nothing but the stored token can identify the user, so a setting that the
    // service accepts shows that it was read back. The next restart does the same for signing out.
    engine.restart();
    await(users.setTermsOfUseFlag(true));
    EXPECT_TRUE(await(users.getData()).hasAcceptedTermsOfUse);

    engine.restart();
    engine.signOut();
    EXPECT_TRUE(filesHolding(token).isEmpty());
    // The local file is gone as soon as signOut() returns, but the service may learn of it later.
    // Hence the old token is tried again and again until it is answered with 401.
    EXPECT_TRUE(waitUntil([&] {
        return HttpClient{engine.publisher().url(), token}.get("/api/account").status == 401;
    }));
}

TEST_F(AccountTest, TheServiceCanEndASignInButAnOutageCannot)
{
    engine.signIn();
    engine.stopService();
    EXPECT_EQ(failureOf(PraxionLibraryService().refresh()).code(), PraxionError::Unreachable);
    EXPECT_TRUE(users.isSignedIn());

    engine.startService();
    // Moves only the publisher's clock, by 400 days, so that the sign-in has run out there. Its
    // refusal signs the user out, while the unreachable service above did not.
    engine.publisher().advanceClock(24h * 400);
    EXPECT_EQ(failureOf(PraxionLibraryService().refresh()).kind(), PraxionError::Kind::Auth);
    EXPECT_THAT(events.values, ElementsAre("in ada@example.org", "out "));
}

TEST_F(AccountTest, ATokenIsNotShownToAnotherServiceNorSentInClearOffThisMachine)
{
    engine.signIn();
    // Keeps the publisher's address while a plain HTTP address on another host takes its place.
    // There the stored token must not count as a sign-in, and a new one must be refused before it
    // travels unencrypted.
    const QUrl own = std::exchange(engine.config().serviceUrl, QUrl("http://library.invalid"));
    engine.restart();
    EXPECT_FALSE(users.isSignedIn());
    EXPECT_TRUE(failureOf(users.signIn("token")).message().contains("HTTPS"));
    EXPECT_FALSE(NetworkMonitor::shared().isOnline());

    // The added slash must not make this another service. Ada is signed in again without a new
    // token, so the detour has not deleted the one she had.
    engine.config().serviceUrl = own.toString() + '/';
    engine.restart();
    EXPECT_EQ(await(users.getData()).email, "ada@example.org");
}

TEST_F(AccountTest, ATokenThatCannotBeReadForNowEndsNoSignIn)
{
    ManualScheduler scheduler;
    engine.signIn();
    const QString token = engine.config().dataFolder + "/token-" + users.lexoraUserGuid();
    // The file is renamed within the restart, so that the session starts without being able to
    // read it. That has to be reported as a failure of the keyring and not as a sign-out, since
    // the token may come back.
    engine.restart([&] { ASSERT_TRUE(QFile::rename(token, token + ".locked")); });
    EXPECT_TRUE(failureOf(PraxionLibraryService().refresh()).message().contains("keyring"));

    ASSERT_TRUE(QFile::rename(token + ".locked", token));
    scheduler.advance(10s);
    await(PraxionLibraryService().refresh());
    EXPECT_TRUE(users.isSignedIn());
}

TEST_F(AccountTest, ASignInLinkSurvivesValidationAndWorksOnceWhateverThisComputersClockSays)
{
    // Puts the service an hour behind this computer. A link judged by the local clock would look
    // an hour older than it is.
    engine.publisher().advanceClock(-1h);
    engine.signIn();
    const LXLink link = signInLink("bob@example.org");
    EXPECT_TRUE(link.isSSORequest() && link.isSSOValid());
    EXPECT_FALSE(link.isSSOAuthorized() || users.isSSOLinkForCurrentUser(link));
    // A link for the user who is signed in counts as theirs, and so does a plain book link, which
    // names no user.
    EXPECT_TRUE(users.isSSOLinkForCurrentUser(signInLink("ada@example.org")));
    EXPECT_TRUE(users.isSSOLinkForCurrentUser(engine.session().createLink("lbk://books/tides")));

    // Validation marks the link as authorized without using it up, so it still signs Bob in once.
    // The second try with the same link has to fail.
    await(users.validateSSO(link));
    EXPECT_TRUE(link.isSSOAuthorized());
    engine.signOut();
    await(users.signIn(link));
    EXPECT_EQ(users.email(), "bob@example.org");

    engine.signOut();
    EXPECT_EQ(failureOf(users.signIn(link)).kind(), PraxionError::Kind::Auth);
}

TEST_F(AccountTest, TheLinkProcessorSignsOutOnlyWhenAllowed)
{
    struct Allowing : SSOSignOutAllowedDelegate
    {
        bool isSignOutAllowed(const LXLink&) override { return true; }
    };
    LinkProcessor& processor = PraxionSession::linkProcessor();
    const Recorded errors(processor.linkErrors().map(std::mem_fn(&PraxionError::linkError)));
    const Recorded ready(processor.linksReadyForLibraryProcessing());
    const LXLink bobs = signInLink("bob@example.org");

    // Each of the three calls fails for another reason: a book link while nobody is signed in, a
    // ticket that means nothing, and Bob's link while Ada is signed in and no delegate allows her
    // to be signed out. Bob's link is used again below, so the refusal must not spend it.
    await(processor.process(engine.session().createLink("lbk://books/tides").value()));
    await(processor.process(engine.session().createLink("lbk://sso?ticket=junk").value()));
    engine.signIn();
    await(processor.process(bobs));
    EXPECT_THAT(errors.values,
                ElementsAre(LinkError::NotSignedIn, LinkError::Invalid, LinkError::SignOutRefused));

    const auto delegate = std::make_shared<Allowing>();
    processor.setSignOutAllowedDelegate(delegate);
    await(processor.process(bobs));
    EXPECT_EQ(users.email(), "bob@example.org");
    EXPECT_TRUE(ready.values.last() == bobs);
}

TEST_F(AccountTest, OnlyTheServicesOwnPagesAreRedirected)
{
    const LXNetworkLocations locations = await(engine.session().getLocations());
    // The inner address has to be encoded within the outer query, or its own signs could be taken
    // for part of it. Decoding must give back exactly what was passed in.
    EXPECT_EQ(QUrlQuery(QUrl(locations.getPortvaneUrl("pellora://pellora")))
                  .queryItemValue("redirect", QUrl::FullyDecoded),
              "pellora://pellora");
    engine.signIn();

    const QString redirect = await(users.ssoRedirect(locations.getUserHelpUrl()));
    EXPECT_NE(redirect, locations.getUserHelpUrl());
    EXPECT_EQ(QUrl(redirect).port(), engine.publisher().url().port());
    EXPECT_EQ(await(users.ssoRedirect("https://example.org/store")), "https://example.org/store");
}

TEST_F(AccountTest, NoticesByItselfThatTheServiceIsBack)
{
    ManualScheduler scheduler;
    // The service stops before the recording starts, so the first value is false and the only
    // change to come is true.
    engine.stopService();
    const Recorded online(NetworkMonitor::shared().onlineStatus());

    engine.publisher().start();
    // A question that was asked before the start may still be waiting for its refusal.
    EXPECT_TRUE(scheduler.advanceUntil([&] { return online.values == QList{false, true}; }));
}

TEST_F(AccountTest, NoticesAtOnceThatTheServiceWentInMidAnswerAndIgnoresACallThatWasOvertaken)
{
    const ManualScheduler scheduler; // by which no time passes
    engine.signIn();
    engine.publisher().stop();
    QTcpServer service;
    ASSERT_TRUE(service.listen(QHostAddress::LocalHost, engine.publisher().url().port()));
    QList<QTcpSocket*> callers;
    QObject::connect(&service, &QTcpServer::newConnection, [&] {
        QTcpSocket* caller = service.nextPendingConnection();
        // A connection counts as a caller only once it has sent something, so the places in the
        // list follow the order in which requests arrive.
        QObject::connect(caller, &QTcpSocket::readyRead, [&, caller] {
            caller->readAll(); // or closing would break off the reply
            callers << caller;
            if (!service.isListening())
                caller->abort(); // it was connected ahead of time
        });
    });
    // Starts a request and waits until it has reached the server. This fixes the indices used
    // below: the first call is callers[0] and the second is callers[1].
    const auto call = [&] {
        auto answer = users.getData();
        EXPECT_TRUE(waitUntil([&, count = callers.size()] { return callers.size() > count; }));
        return answer;
    };
    // The header promises two bytes, which "{}" has. With "{" the connection closes one byte
    // early, and the client sees an answer that broke off.
    const auto reply = [](QTcpSocket* caller, const char* status, const char* body = "{}") {
        caller->write(QByteArray("HTTP/1.1 ") + status + "\r\nContent-Length: 2\r\nConnection: close\r\n\r\n"
                      + body);
        caller->disconnectFromHost();
    };
    const Recorded online(NetworkMonitor::shared().onlineStatus());

    auto overtaken = call();
    auto answered = call();
    reply(callers[1], "200 OK");
    await(std::move(answered));
    // This failure belongs to a call that began before the one that has just succeeded, so it must
    // not count as an outage. The monitor asks for itself instead, as callers[2], and the good
    // answer keeps it online.
    reply(callers[0], "504 Gateway Time-out");
    EXPECT_EQ(failureOf(std::move(overtaken)).code(), PraxionError::Unreachable);
    ASSERT_TRUE(waitUntil([&] { return callers.size() == 3; })) << "to find out";
    reply(callers[2], "200 OK");
    auto brokenOff = call();
    EXPECT_THAT(online.values, ElementsAre(true));

    // Closing only stops the listening, so callers[3] can still get its half answer. New questions
    // find nobody, and the monitor has to go offline although the scheduler's time stands still.
    service.close();
    reply(callers[3], "200 OK", "{");
    EXPECT_EQ(failureOf(std::move(brokenOff)).code(), PraxionError::Interrupted);
    EXPECT_TRUE(waitUntil([] { return !NetworkMonitor::shared().isOnline(); }));
}

TEST_F(AccountTest, AProxyThatAnswersInPlaceOfAStoppedServiceCountsAsAnOutage)
{
    ManualScheduler scheduler;
    engine.signIn();
    engine.publisher().stop();
    QTcpServer proxy;
    ASSERT_TRUE(proxy.listen(QHostAddress::LocalHost, engine.publisher().url().port()));
    QByteArray status;
    QObject::connect(&proxy, &QTcpServer::newConnection, [&] {
        QTcpSocket* visitor = proxy.nextPendingConnection();
        visitor->write("HTTP/1.1 " + status + "\r\nContent-Length: 5\r\nConnection: close\r\n\r\nnginx");
        visitor->disconnectFromHost();
    });
    for (const char* answer : {"502 Bad Gateway", "503 Service Unavailable", "504 Gateway Time-out"}) {
        status = answer;
        // Sets the monitor back to online in each round, so that every one of the three answers
        // has to turn it off by itself.
        NetworkMonitor::shared().setOnline(true);
        EXPECT_EQ(failureOf(PraxionLibraryService().refresh()).code(), PraxionError::Unreachable) << answer;
        EXPECT_FALSE(NetworkMonitor::shared().isOnline()) << answer;
    }

    // The proxy has to give up the port first, since the publisher starts on the same one.
    proxy.close();
    engine.publisher().start();
    EXPECT_TRUE(scheduler.advanceUntil([] { return NetworkMonitor::shared().isOnline(); }));
}

TEST_F(AccountTest, TheEmbeddedServiceNeedsNoSetUpAndKeepsItsAccounts)
{
    // An empty address selects the embedded service.
    engine.config().serviceUrl.clear();
    engine.restart();
    signUpAtEmbedded("eve@example.org");

    engine.restart([&] {
        EpubBuilder::textbook("My Own Book").write(engine.config().dataFolder + "/Catalog/own.epub");
    });
    await(PraxionLibraryService().refresh());

    EXPECT_THAT(await(PraxionLibraryService().getBooks()),
                testing::Contains(testing::Pointee(testing::Property(&Book::title, "My Own Book"))));
    // A second shutdown must do no harm, and the storage must still take a value after both.
    engine.session().applicationShutdown();
    engine.session().applicationShutdown();
    EXPECT_TRUE(engine.session().appStorage().setBool(true, "written while quitting"));
}

TEST_F(AccountTest, WhoCreatesAnAccountAgainThatTheEmbeddedServiceLostFindsTheirWorkAndNobodyElses)
{
    engine.config().serviceUrl.clear();
    engine.restart();
    signUpAtEmbedded("eve@example.org");
    const auto flashcards = [&] { return engine.session().user().flashcards().value(); };
    await(flashcards().addDeck("Tides", "tides"));
    // Removing the Publisher folder makes the service forget its accounts, and the new guid in the
    // store rules out a match by guid. What is left to recognise Eve by is her address, which she
    // later types with a blank and a capital letter.
    engine.restart([&] {
        const QString data = engine.config().dataFolder;
        QDir(data + "/Publisher").removeRecursively();
        sqlite::Database(data + "/store.db")
            .execute("UPDATE accounts SET guid = '5c89bc81-3931-4c53-a13d-bfafb98a96c1'");
    });

    signUpAtEmbedded("bob@example.org");
    EXPECT_EQ(await(flashcards().getDeckList("tides")).size(), 0);
    signUpAtEmbedded(" Eve@example.org");
    EXPECT_EQ(await(flashcards().getDeckList("tides")).size(), 1);
}

TEST_F(AccountTest, EveryServiceOnThisComputerHasASignInAndNotesOfItsOwn)
{
    const auto decks = [&] {
        return await(engine.session().user().flashcards()->getDeckList("tides")).size();
    };
    const TestPublisher neighbour(TestPublisher::Samples::None);
    const QUrl school = engine.config().serviceUrl;
    const auto changeTo = [&](const QUrl& service) {
        engine.restart([&] { engine.config().serviceUrl = service; });
    };
    engine.signIn("eve@example.org");
    await(engine.session().user().flashcards()->addDeck("Tides", "tides"));
    // Replaces the recorded service by a bare host name. The deck has to be found all the same.
    engine.restart([&] {
        sqlite::Database(engine.config().dataFolder + "/store.db")
            .execute("UPDATE accounts SET signed_in_at_service = 'localhost'"); // as earlier versions did
    });
    EXPECT_EQ(decks(), 1);

    changeTo(neighbour.url());
    EXPECT_FALSE(users.isSignedIn());
    changeTo({});
    EXPECT_FALSE(users.isSignedIn());
    // The same address at another service is another account, so it starts with no decks.
    signUpAtEmbedded("eve@example.org");
    EXPECT_EQ(decks(), 0);

    // Goes back to each service without signing in again. The refresh succeeds only if that
    // service's own token was kept, and the deck shows up only at the school.
    for (const QUrl& service : {school, QUrl()}) {
        changeTo(service);
        await(PraxionLibraryService().refresh());
        EXPECT_EQ(decks(), service == school ? 1 : 0);
    }
}
