/*
 * Checks when notices about expired or soon expiring titles appear, on which window, and what
 * closing or renewing them leads to. addTitle() gives the engine a title whose end lies a chosen
 * span from now; start() then builds the coordinator and moves the manual clock on until a notice
 * is due. UserState remembers which expiry notices were closed and outlasts the coordinator, so a
 * second start() in a test meets what the first left behind.
 */
#include "clients/AppClient.h"
#include "clients/UserServiceClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/expirations/ExpirationsCoordinator.h"
#include "features/library/model/support/FakeLibrary.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

namespace {

// Adds a ticket to the address it is given, so the link that is opened shows that it went through
// this step.
Task<QString> redirectTo(QString address)
{
    co_return address + "ticket=1";
}

class ExpirationsTest : public testing::Test
{
protected:
    ExpirationsTest()
    {
        window.resize(800, 600);
        showAndActivate(window);
    }

    BookViewModelPtr addTitle(const QString& id, std::chrono::seconds left,
                              const QString& codeType = "standard")
    {
        // A negative span gives an end in the past: -1h makes a title that ran out an hour ago.
        const QString expires = QDateTime::currentDateTimeUtc().addSecs(left.count()).toString(Qt::ISODate);
        engine.addTitle(id, EpubBuilder::textbook(),
                        {{"title", id}, {"expires", expires}, {"codeType", codeType}});
        return library.awaitBook(id);
    }

    void start(std::optional<QString> storeAddress = "https://store.example.org/?")
    {
        // emplace destroys the coordinator of an earlier start first, while the library, the
        // windows and the user state carry over.
        expirations.emplace(library, windows, userState);
        expirations->scheduleExpiryToast(std::move(storeAddress));
        scheduler.advance(2s);
    }

    TestEngine engine;
    ManualScheduler scheduler;
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    FakeWindowManager windows;
    UserState userState;
    QWidget window;
    std::optional<ExpirationsCoordinator> expirations;
};

} // namespace

TEST_F(ExpirationsTest, AnExpiredTitleIsReportedUntilTheNoticeIsClosed)
{
    AnalyticsRecorder analytics;
    addTitle("winter", -1h);
    start();
    ASSERT_TRUE(isShowing("winter has expired."));
    EXPECT_FALSE(isShowing("Renew"));

    click("Close");
    // Closing the notice of an expired title also closes the book itself.
    EXPECT_EQ(windows.closedIds, QStringList{"winter"});
    EXPECT_TRUE(library.calls.isEmpty()) << "an update that nobody asked for is not reported";
    EXPECT_EQ(analytics.sent(AnalyticsEvent::show_book_expire),
              (QList<QVariantMap>{{{"has_cta", "true"}, {"LXBID", "winter"}}}));
    scheduler.advance(2s);
    EXPECT_FALSE(isShowing("winter has expired."));

    await(model.updateLibrary());
    // The flag is set again and the coordinator built anew, so what keeps the notice away now is
    // the remembered closing.
    model.shouldShowExpirationToasts = true;
    start();
    EXPECT_FALSE(isShowing("winter has expired."));
}

TEST_F(ExpirationsTest, ANoticeThatIsShowingDoesNotInterruptAgain)
{
    addTitle("winter", -1h);
    start();
    ASSERT_TRUE(isShowing("winter has expired."));

    // Starts listening once the notice is up, so whatever it hears comes from the second pass.
    const AnnouncementRecorder announced;
    model.runExpiryPass();
    scheduler.advance(2s);
    EXPECT_TRUE(isShowing("winter has expired."));
    EXPECT_TRUE(announced.messages.isEmpty());
}

TEST_F(ExpirationsTest, WhoAsksForAnExpiredTitleIsToldWhereverItsNoticeStands)
{
    const BookViewModelPtr winter = addTitle("winter", -1h);
    start();
    QWidget other;
    other.resize(800, 600);
    showAndActivate(other);
    // The notice stays on the first window although another is active now; asking for the book is
    // what brings it over.
    EXPECT_FALSE(isShowing("winter has expired.", &other));

    expirations->bookHasExpired(winter);
    EXPECT_TRUE(waitUntil([&] { return isShowing("winter has expired.", &other); }));
}

TEST_F(ExpirationsTest, ARentalCanBeRenewedInTheStoreIfThereIsOne)
{
    QList<QUrl> opened;
    DependencyOverride<AppClient> browser;
    browser->openExternalBrowser = [&](const QUrl& url) { opened << url; };
    DependencyOverride<UserServiceClient> users;
    users->ssoRedirect = redirectTo;
    addTitle("winter", -1h, "rental");

    // Without a store address even a rental has no Renew button; the second start supplies one.
    start(std::nullopt);
    EXPECT_TRUE(isShowing("winter has expired."));
    EXPECT_FALSE(isShowing("Renew"));

    start();
    saveSnapshots(window, "expired-toast");
    click("Renew");
    ASSERT_TRUE(waitUntil([&] { return !opened.isEmpty(); }));
    // The path goes in before the question mark of the store address, giving "products/winter?",
    // and redirectTo then appends "ticket=1".
    EXPECT_EQ(opened.first(), QUrl("https://store.example.org/products/winter?ticket=1"));
    // Renewing does not count as closing, so the expiry can still be reported.
    EXPECT_FALSE(userState.hasSeenExpiredPopup("winter"));
}

TEST_F(ExpirationsTest, TheLastDayIsMentionedOnceAnHourAndDoesNotSilenceTheExpiry)
{
    addTitle("algebra", 5h);
    start();
    ASSERT_TRUE(isShowing("algebra expires in less than a day."));
    click("Close");
    // Closing a last-day notice neither marks the expiry as seen nor closes the book, so the real
    // expiry can still be told.
    EXPECT_FALSE(userState.hasSeenExpiredPopup("algebra"));
    EXPECT_TRUE(windows.closedIds.isEmpty());

    // This pass falls within the hour after the notice and stays silent, even once the clock has
    // moved on. The next pass comes after that hour and brings the notice back.
    model.runExpiryPass();
    scheduler.advance(1h);
    EXPECT_FALSE(isShowing("Close"));
    model.runExpiryPass();
    scheduler.advance(2s);
    EXPECT_TRUE(isShowing("Close"));
}

TEST_F(ExpirationsTest, ARenewedTitleWillBeReportedAgain)
{
    addTitle("winter", 2400h);
    // Set as if an earlier expiry notice had been closed. With 2400 hours, or 100 days, left, the
    // start has to clear the mark, or the next expiry would go unreported.
    userState.setSeenExpiredPopup("winter");
    start();
    EXPECT_FALSE(userState.hasSeenExpiredPopup("winter"));
}

TEST_F(ExpirationsTest, ANoticeGoesOnceTheTitleIsRenewed)
{
    addTitle("winter", -1h);
    start();
    ASSERT_TRUE(isShowing("winter has expired."));
    // The same id is added again with 100 days left, and updateLibrary brings the new date to the
    // library. The notice then has to go without a click.
    addTitle("winter", 2400h);
    await(model.updateLibrary());
    EXPECT_TRUE(waitUntil([] { return !isShowing("winter has expired."); }));
}

TEST_F(ExpirationsTest, ANoticeShowsOnTheWindowInUse)
{
    addTitle("winter", -1h);
    QWidget reader;
    reader.resize(800, 600);
    // Activated after the fixture's window, so this is the window in use when the notice comes.
    showAndActivate(reader);
    start();
    ASSERT_TRUE(isShowing("winter has expired."));
    EXPECT_EQ(findNamed("Close")->window(), &reader);
}
