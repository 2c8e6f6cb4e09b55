/*
 * Checks what the service clients give in two settings. TestValues switches the dependencies to
 * the test context, where an operation that nobody has replaced reports itself and gives a
 * default, and it gathers those reports in issues. The LiveValues tests that start a TestEngine
 * sign in and out or stop the service, and look at what the live clients return afterwards. The
 * last test puts a script in place of the desktop's opener to see which addresses are refused.
 */
#include "clients/AppClient.h"
#include "clients/ExploreServiceClient.h"
#include "clients/LibraryServiceClient.h"
#include "clients/LocationsClient.h"
#include "clients/NetworkMonitorClient.h"
#include "clients/SessionClient.h"
#include "clients/StorageClients.h"
#include "clients/UserDataStoreClient.h"
#include "clients/UserDefaultsClient.h"
#include "clients/UserServiceClient.h"
#include "praxion/support/TestEngine.h"
#include "support/Waiting.h"

#include <QTemporaryDir>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct TestValues : testing::Test
{
    TestValues()
    {
        Dependencies::setContext(DependencyContext::Test);
        Dependencies::setIssueReporter([this](const QString& issue) { issues << issue; });
    }

    ~TestValues() override
    {
        // Context and reporter are set through static calls and outlast the fixture. The reporter
        // holds this fixture's address, so it has to be replaced before issues is gone.
        Dependencies::setContext(DependencyContext::Live);
        Dependencies::setIssueReporter({});
    }

    QStringList issues;
};

TEST_F(TestValues, AMissingOperationReportsItselfAndGivesItsDefault)
{
    // The defaults differ by operation: signed in is false but online is true, and of the awaited
    // calls one throws while the other gives an empty result. Each call adds one report, in the
    // order of the calls.
    EXPECT_FALSE(dependency<UserServiceClient>().isSignedIn());
    EXPECT_TRUE(dependency<NetworkMonitorClient>().isOnline());
    EXPECT_THROW(await(dependency<SessionClient>().getLocations()), UnimplementedOperation);
    EXPECT_EQ(await(dependency<LocationsClient>().getSupportUrl()), std::nullopt);
    EXPECT_EQ(dependency<LexoraUserStorageEntityClient>().getText("key"), "");
    EXPECT_THAT(issues, ElementsAre("Unimplemented: 'UserServiceClient.isSignedIn'",
                                    "Unimplemented: 'NetworkMonitorClient.isOnline'",
                                    "Unimplemented: 'SessionClient.getLocations'",
                                    "Unimplemented: 'LocationsClient.getSupportUrl'",
                                    "Unimplemented: 'LexoraUserStorageEntityClient.getText'"));
}

TEST_F(TestValues, SampleClientsAndReplacedOperationsAreQuiet)
{
    EXPECT_EQ(await(dependency<LibraryServiceClient>().getBooks({}, {}, {})).size(), 2);
    {
        // The override lasts for this block only, and the last line of the test sees the default
        // again.
        const DependencyOverride<NetworkMonitorClient> network;
        network->isOnline.answer(false);
        EXPECT_FALSE(dependency<NetworkMonitorClient>().isOnline());
    }

    const auto& device = dependency<AnonymousUserStorageEntityClient>();
    device.setInt(5, "key");
    EXPECT_EQ(device.getInt("key"), 5);
    EXPECT_FALSE(device.getBool("key"));

    // In this context a write leaves no trace: it cannot be read back, and asking the live value
    // directly shows that the real settings were not touched.
    dependency<UserDefaultsClient>().set("text", "key");
    EXPECT_EQ(dependency<UserDefaultsClient>().data("key"), std::nullopt);
    EXPECT_FALSE(UserDefaultsClient::liveValue().getValue("key").isValid());

    // This check has to come before the next one, since isOnline() without its override reports
    // itself and would add to the list.
    EXPECT_TRUE(issues.isEmpty());
    EXPECT_TRUE(dependency<NetworkMonitorClient>().isOnline()) << "the override has ended";
}

TEST(LiveValues, FollowTheSignedInAccountFromOneCallToTheNext)
{
    TestEngine engine;
    // The references are taken once and used through every change of account, so each operation
    // must look up the current user when it is called.
    const auto& searches = dependency<UserDataStoreClient>();
    const auto& account = dependency<LexoraUserStorageEntityClient>();
    const auto& device = dependency<AnonymousUserStorageEntityClient>();
    searches.pushTocSearch("cells");
    account.setText("Ada's", "key");
    device.setText("shared", "key");

    // With nobody signed in, a write to the account's store is dropped: it reads back empty now
    // and turns up under neither account later. The device's store goes on working.
    engine.signOut();
    account.setText("nobody's", "key");
    EXPECT_EQ(account.getText("key"), "");
    EXPECT_EQ(device.getText("key"), "shared");
    EXPECT_FALSE(await(dependency<ExploreServiceClient>().hasAssets()));

    engine.signIn("grace@example.org");
    EXPECT_EQ(dependency<UserServiceClient>().getEmail(), "grace@example.org");
    EXPECT_EQ(account.getText("key"), "");
    EXPECT_TRUE(searches.recentTocSearches(10).isEmpty());

    // Without an argument signIn() returns to the account the engine began with, whose text and
    // searches have survived.
    engine.signIn();
    EXPECT_EQ(account.getText("key"), "Ada's");
    EXPECT_THAT(searches.recentTocSearches(10), ElementsAre("cells"));
}

TEST(LiveValues, LocationsAreRewrittenAndNeverHandedOutUnredirected)
{
    TestEngine engine;
    // The default locale belongs to the whole process, so it is set back after the two addresses.
    // The address carries pt_BR with a hyphen, as pt-BR.
    QLocale::setDefault(QLocale("pt_BR"));
    const auto& locations = dependency<LocationsClient>();
    EXPECT_TRUE(await(locations.getPortvaneUrl("pellora://pellora"))->endsWith("&locale=pt-BR"));
    EXPECT_TRUE(await(locations.getRegistrationUrl())->endsWith("=lbk://"));
    QLocale::setDefault(QLocale::system());

    const auto accountPage = await(locations.getMyAccountUrl());
    ASSERT_TRUE(accountPage);
    EXPECT_NE(*accountPage, await(engine.session().getLocations()).getUserHelpUrl());

    // With the service stopped, and later with nobody signed in, the result is empty rather than
    // an exception or a plain address.
    engine.stopService();
    EXPECT_EQ(await(locations.getMyAccountUrl()), std::nullopt);
    engine.startService();
    engine.signOut();
    EXPECT_EQ(await(locations.getExploreUrl()), std::nullopt);
}

TEST(LiveValues, AnAddressThatTheDesktopHasNoProgramForIsReported)
{
    const QTemporaryDir folder;
    QFile opener(folder.filePath("xdg-open"));
    // The script's exit status is that of its test: 0 for the bare mailto address and 1 for
    // anything else, which counts as a refusal.
    ASSERT_TRUE(opener.open(QFile::WriteOnly)
                && opener.write("#!/bin/sh\n[ \"$1\" = mailto:ada@example.org ]\n") > 0);
    opener.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    // Closing writes out what is buffered, and Linux will not run a file that is still open for
    // writing.
    opener.close();
    const QByteArray path = qgetenv("PATH");
    // The folder goes in front, so the script is found before an installed opener of the same
    // name.
    qputenv("PATH", folder.path().toUtf8() + ':' + path);

    QObject owner;
    QList<QUrl> refused;
    NotificationCenter::shared()
        .publisher(AppClient::addressWasRefused)
        .subscribe(&owner, [&](const QUrl& url) { refused << url; });
    const AppClient desktop = AppClient::liveValue();
    // The part after the question mark must be gone before the opener runs, or the script would
    // refuse this address too and the list below would not match.
    desktop.openExternalBrowser(QUrl("mailto:ada@example.org?attach=/etc/passwd"));
    desktop.openExternalBrowser(QUrl("https://example.org/"));
    EXPECT_TRUE(waitUntil([&] { return !refused.isEmpty(); }));
    EXPECT_THAT(refused, ElementsAre(QUrl("https://example.org/")));
    qputenv("PATH", path);
}

} // namespace
