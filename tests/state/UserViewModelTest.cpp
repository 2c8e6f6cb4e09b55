/*
 * Drives the account model against a test engine: signing in by web sheet, token or link, asking
 * before one account replaces another, losing the service, and loading feature flags. The
 * fixture's launch() makes the model and can be called again to mimic a restart. The model gets a
 * sheet that merely records its calls, and the tests play the browser by emitting its signal. Work
 * that the model starts needs the event loop, so tests await it or drain events before they check
 * the outcome.
 */
#include "state/UserViewModel.h"

#include "clients/ExploreServiceClient.h"
#include "clients/MentivaServiceClient.h"
#include "clients/SessionClient.h"
#include "clients/UserServiceClient.h"
#include "core/JSONAppConfiguration.h"
#include "core/support/AnalyticsRecorder.h"
#include "praxion/PraxionError.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "state/WebAuthSession.h"
#include "support/Waiting.h"

using Status = UserViewModel::Status;

namespace {

// Stands in for the browser window. An empty address means that no page is open, which is what the
// tests check after a cancel.
struct FakeSheet : WebAuthSession
{
    void start(const QUrl& page, const QString& callbackScheme) override
    {
        address = page;
        scheme = callbackScheme;
    }
    void cancel() override { address.clear(); }

    QUrl address;
    QString scheme;
};

/// Takes each link at once, as the library does while it is showing.
struct FakeLibrary : QObject
{
    explicit FakeLibrary(const AccountChannels& channels) : account(channels)
    {
        // Reporting the link as handled inside the callback lets the model drop it at once, so it
        // is not delivered again to a later library.
        account.links.subscribe(this, [this](const LXLink& link) {
            linkedTitles << link.getBookIdentifier();
            account.onDidHandleLink();
        });
    }

    AccountChannels account;
    QStringList linkedTitles;
};

} // namespace

class AccountTest : public testing::Test
{
protected:
    AccountTest() { launch(); }

    // Destroys the previous model before it builds the next, which knows nothing of the sheet
    // until it is told.
    void launch()
    {
        user.emplace();
        user->setWebAuthSession(&sheet);
    }

    void signInAsAda() { await(user->processJWT(engine.tokenFor())); }
    QString gracesToken() { return engine.tokenFor("grace@example.org"); }
    void open(const QString& link)
    {
        await(user->processLink(dependency<SessionClient>().createLink(link).value()));
    }
    void press(int button) { await(user->handleAlertAction(alert().buttons.at(button).action)); }

    SignInAlert alert() const { return user->alert.value().value_or(SignInAlert()); }
    static QString email() { return dependency<UserServiceClient>().getEmail(); }
    FakeLibrary* library() { return user->libraryViewModel_V2<FakeLibrary>(); }

    // The model is declared last so that it is destroyed first, while the engine, the recorder and
    // the sheet that it uses still exist.
    TestEngine engine{{.signedIn = false, .appConfig = std::make_shared<JSONAppConfiguration>()}};
    AnalyticsRecorder analytics;
    FakeSheet sheet;
    std::optional<UserViewModel> user;
};

TEST_F(AccountTest, SignsInThroughTheWebSheet)
{
    await(user->webSignIn());
    EXPECT_EQ(sheet.address.authority(), engine.publisher().url().authority());
    EXPECT_EQ(sheet.scheme, "pellora");
    EXPECT_EQ(user->status.value(), Status::idle);

    // The slot runs during the emit, so the next two checks hold before the event loop has turned:
    // the status has changed and the sheet is closed. The rest of the sign-in needs the loop.
    emit sheet.finished(QUrl("pellora://pellora?access_token=" + engine.tokenFor()));
    EXPECT_EQ(user->status.value(), Status::signingIn);
    EXPECT_TRUE(sheet.address.isEmpty());
    ASSERT_TRUE(waitUntil([&] { return user->status.value() == Status::idle; }));
    EXPECT_TRUE(user->signedIn.value());
    EXPECT_EQ(analytics.sent(AnalyticsEvent::user_sign_in).size(), 1);

    // With somebody signed in, no page may be opened.
    await(user->webSignIn());
    EXPECT_TRUE(sheet.address.isEmpty());
}

TEST_F(AccountTest, GoingOfflineClosesTheSheet)
{
    await(user->webSignIn());
    engine.stopService();
    EXPECT_TRUE(sheet.address.isEmpty());
    EXPECT_EQ(user->status.value(), Status::unavailable);
    engine.startService();
    EXPECT_EQ(user->status.value(), Status::idle);
}

TEST_F(AccountTest, TellsWhyThereIsNoPageToLogInOnUnlessTheStatusDoes)
{
    DependencyOverride<SessionClient> session;
    // The co_return is never reached, but it makes the lambda a coroutine. Without it the
    // exception would leave the call itself instead of arriving through the task.
    session->getLocations = []() -> Task<LXNetworkLocations> {
        throw PraxionError::taskFailed({}, PraxionError::Unreachable, "It does not answer.");
        co_return LXNetworkLocations();
    };
    const Recorded obstacles(user->signInObstacles);
    await(user->findSignInObstacle());
    EXPECT_EQ(obstacles.values, QStringList("It does not answer."));

    // Status::unavailable already tells the reason, so the count has to stay at one.
    engine.stopService();
    await(user->findSignInObstacle());
    EXPECT_EQ(obstacles.values.size(), 1);
}

TEST_F(AccountTest, ARefusedTokenIsShownButOnlyOtherFailuresAreReported)
{
    // A 401 is an answer to a bad token: the user sees it, but analytics does not. The stopped
    // service below is the other case, which is reported.
    await(user->processJWT("forged"));
    EXPECT_THAT(alert().title.toStdString(),
                testing::MatchesRegex(R"(Something went wrong\. Please try again later\. \(.+ - 401\))"));
    EXPECT_TRUE(analytics.errors.isEmpty());
    EXPECT_EQ(user->status.value(), Status::idle);

    const QString token = engine.tokenFor();
    engine.stopService();
    await(user->processJWT(token));
    EXPECT_EQ(analytics.errors.size(), 1);
    EXPECT_EQ(user->status.value(), Status::unavailable);
    EXPECT_FALSE(user->signedIn.value());
}

TEST_F(AccountTest, OneSignInRunsAtATimeAndNoCallerCancelsIt)
{
    const QString ada = engine.tokenFor(), grace = gracesToken();
    // Cancelling the returned job must not stop the sign-in behind it. Grace's token arrives while
    // Ada's is in progress and is not taken up; had it been handled after Ada's, the alert that
    // asks for consent would be set.
    user->processJWT(ada).cancel();
    await(user->processJWT(grace));
    EXPECT_EQ(email(), "ada@example.org");
    EXPECT_EQ(user->status.value(), Status::idle);
    EXPECT_FALSE(user->alert.value());
}

TEST_F(AccountTest, AnotherAccountsLinkNeedsConsentAndThenReachesTheNewLibrary)
{
    signInAsAda();
    const QPointer<FakeLibrary> adasLibrary = library();
    QStringList seenByAda;
    // Tied to the sheet instead of the library, so this subscription outlives Ada's library and
    // would catch a link sent to her channels by mistake.
    adasLibrary->account.links.subscribe(&sheet,
                                         [&](const LXLink& link) { seenByAda << link.getBookIdentifier(); });

    open(engine.publisher().signInLink(gracesToken(), "living-planet"));
    EXPECT_EQ(alert().message, "Are you sure you want to sign out?");
    // Button 1 declines and leaves Ada signed in. The alert remains, so button 0 can then accept
    // the same request.
    press(1);
    EXPECT_EQ(email(), "ada@example.org");

    press(0);
    EXPECT_EQ(email(), "grace@example.org");
    // The link waits in the model until this call makes Grace's library, which takes it and leaves
    // the model's links empty.
    EXPECT_EQ(library()->linkedTitles, QStringList{"living-planet"});
    EXPECT_FALSE(user->links.value());
    EXPECT_TRUE(seenByAda.isEmpty());
    // The old library is deleted through the event loop, not at once.
    EXPECT_TRUE(waitUntil([&] { return !adasLibrary; }));
}

TEST_F(AccountTest, ATokenFromOutsideReplacesNobodyUnasked)
{
    signInAsAda();
    await(user->processJWT(gracesToken()));
    EXPECT_EQ(email(), "ada@example.org");
    press(0);
    EXPECT_EQ(email(), "grace@example.org");
    EXPECT_TRUE(user->signedIn.value());
}

TEST_F(AccountTest, LinksThatCannotBeFollowedSayWhy)
{
    open("pellora://books/living-planet");
    EXPECT_EQ(alert().message, SignInAlert::linkNeedsSignIn().message);
    open("pellora://sso?ticket=nonsense");
    EXPECT_EQ(alert().title, SignInAlert::invalidLink().title);

    QString forged = engine.publisher().signInLink(gracesToken());
    // A token's signature follows its last dot. Its first letter is replaced by A, or by B if it
    // is an A already, so the signature always differs from the real one.
    QChar& inSignature = forged[forged.lastIndexOf('.') + 1];
    inSignature = inSignature == 'A' ? 'B' : 'A';
    open(forged);
    EXPECT_EQ(alert().message, SignInAlert::unauthorizedLink().message);
    EXPECT_FALSE(user->signedIn.value());
}

TEST_F(AccountTest, TheSameLinkReachesTheLibraryEachTime)
{
    signInAsAda();
    open("pellora://books/field-notes");
    // Makes the library, which takes the link that was opened before it existed. The second link
    // finds the library in place, hence two entries.
    library();
    open("pellora://books/field-notes");
    EXPECT_EQ(library()->linkedTitles, QStringList(2, "field-notes"));
}

TEST_F(AccountTest, TheExploreFlagIsRetriedAndCachedForTheNextLaunch)
{
    DependencyOverride<ExploreServiceClient> explore;
    int calls = 0;
    explore->hasAssets = [&]() -> Task<bool> {
        // Calls one to three fail and the fourth answers, so the flag can only turn true if the
        // model keeps asking.
        if (++calls < 4)
            throw PraxionError::debug("busy");
        return ExploreServiceClient::testValue().hasAssets();
    };
    signInAsAda();
    ASSERT_TRUE(waitUntil([&] { return user->hasExplore.value(); }));

    // The count is still 4 when the new model has the flag, so the value came from the cache and
    // not from another call. A licence update does ask again.
    launch();
    EXPECT_TRUE(user->hasExplore.value());
    EXPECT_EQ(calls, 4);
    library()->account.onLicenseUpdated();
    EXPECT_EQ(calls, 5);
}

TEST_F(AccountTest, NoFeatureFlagOutlivesItsAccount)
{
    DependencyOverride<MentivaServiceClient> mentiva;
    DependencyOverride<ExploreServiceClient> explore;
    // Holds the explore answer back until after the sign-out, to show that a late reply cannot set
    // a flag for an account that has left.
    const Deferred<bool> lateAnswer;
    mentiva->isMentivaEnabled.answer(true);
    explore->hasAssets = [&] { return lateAnswer.job().toTask(); };
    signInAsAda();
    ASSERT_TRUE(waitUntil([&] { return user->mentivaIsEnabled.value(); }));

    await(user->signOut());
    lateAnswer.resolve(true);
    drainEvents();
    EXPECT_FALSE(user->signedIn.value());
    EXPECT_FALSE(user->mentivaIsEnabled.value());
    EXPECT_FALSE(user->hasExplore.value());
}
