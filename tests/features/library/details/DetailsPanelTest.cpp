/*
 * Checks the rounding of expiry texts and drives the book details panel by visible names, keyboard
 * focus and the requests that FakeLibrary records. The fixture lays the panel over a button in an
 * active window, and show() hands it a title and moves the manual clock on. The accessibility
 * claims appear in a web view, so those tests wait for its address or height. Where the base
 * address has to be missing or unreachable, they override LocationsClient.
 */
#include "clients/LocationsClient.h"
#include "features/covers/ExpiryText.h"
#include "features/library/details/PanelHolderViewController.h"
#include "features/library/details/ViewPanelViewController.h"
#include "features/library/model/support/FakeLibrary.h"
#include "platform/Appearance.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QPushButton>
#include <QUrlQuery>
#include <QWebEngineView>

using testing::IsSupersetOf;
using Tab = ViewPanelViewController::Tab;

namespace {

// A coroutine, so that an override can return a plain value in the awaitable type the client uses.
// The address is taken by value and thus lives in the coroutine's own frame; nullopt means that
// there is no address.
LocationsClient::Address answerWith(std::optional<QString> address)
{
    co_return address;
}

class DetailsPanelTest : public testing::Test
{
protected:
    DetailsPanelTest()
    {
        // Lies beneath the panel in the same window, so a Tab that escaped the panel could land on
        // it and upset the expected focus order.
        new QPushButton("Underneath", &window);
        window.resize(900, 640);
        showAndActivate(window);
    }

    BookPtr addTides(QJsonObject entry = {})
    {
        // insert replaces an existing key, so the entry passed in can add fields but cannot rename
        // the book.
        entry.insert("title", "Tides");
        return engine.addTitle("tides", EpubBuilder::textbook(), entry);
    }

    void show(const BookPtr& book, Tab tab = Tab::Details)
    {
        panel->showBook(library.awaitBook(book->id()), tab);
        // Gives what the panel puts on the scheduler when it opens a chance to run before the
        // checks.
        scheduler.advance(1s);
    }

    QWebEngineView* webView() const { return panel->findChild<QWebEngineView*>(); }

    /// The claims page's query, once it shows with `value` for `key`.
    [[nodiscard]] bool showsClaims(const QString& key, const QString& value) const
    {
        // The view is looked up again on each try because it is made late; a missing or hidden
        // view counts as not there yet.
        return waitUntil([&] {
            return webView() && webView()->isVisible()
                   && QUrlQuery(webView()->url()).queryItemValue(key) == value;
        });
    }

    TestEngine engine;
    ManualScheduler scheduler;
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    QWidget window;
    ViewPanelViewController* panel = new ViewPanelViewController(library, &window);
};

} // namespace

TEST(ExpiryTextTest, RoundsToDaysOrHours)
{
    // Hours left and the text they give. Half an hour rounds down, so 5.5 reads 5 hours and 5.7
    // reads 6, but half a day rounds up, so 60 hours, or 2.5 days, read 3 days. 24 hours are still
    // told in hours and 48 in days. At 367 days there is no text.
    const std::pair<double, std::optional<QString>> cases[] = {
        {-1, "Expired"},           {0.5, "Expires in less than an hour"},
        {1.2, "Expires: 1 hour"},  {5.3, "Expires: 5 hours"},
        {5.5, "Expires: 5 hours"}, {5.7, "Expires: 6 hours"},
        {24, "Expires: 24 hours"}, {48, "Expires: 2 days"},
        {60, "Expires: 3 days"},   {24 * 367, std::nullopt},
    };
    for (const auto& [hours, text] : cases)
        EXPECT_EQ(expiryText(hours * 3600, QDateTime::currentDateTime()), text) << hours;
}

TEST_F(DetailsPanelTest, ShowsATitleAndOffersMoreOnceItIsDownloaded)
{
    AnnouncementRecorder heard;
    // The edition 3 has to come out as "3rd Edition" and 2.5 days as "Expires: 3 days", in line
    // with the 60-hour case above.
    show(addTides(
        {{"authors", QJsonArray{"Ada Quill"}}, {"publisher", "Quill & Co"}, {"edition", 3}, {"days", 2.5}}));
    EXPECT_EQ(heard.last(), "Showing book information for Tides");
    EXPECT_THAT(visibleNames(panel), IsSupersetOf({"Book Information", "Tab bar, 2 tabs", "eBook",
                                                   "3rd Edition", "Author(s)", "Ada Quill", "Quill & Co",
                                                   "ePub", "LXBID", "tides", "URL", "Expires: 3 days"}));
    EXPECT_FALSE(isShowing("Remove from Device"));
    // The details tab alone does not create the web view.
    EXPECT_EQ(webView(), nullptr);

    click("Book card for Tides");
    ASSERT_TRUE(waitUntil([] { return isShowing("Book card for downloaded book: Tides"); }));
    for (const char* name :
         {"Copy URL", "Check for Book Updates", "Remove from Device", "Book card for downloaded book: Tides"})
        click(name);
    // The first click on the card downloads and closes nothing. Removing closes the panel with the
    // focus given back before it asks, while opening the downloaded book closes the panel without
    // "refocus".
    EXPECT_EQ(library.calls, (QStringList{"openOrDownloadBook tides", "copyBookURL tides",
                                          "checkForBookUpdate tides showErrors",
                                          "closeBookInfoPanel drop refocus", "confirmRemoveFromDevice tides",
                                          "openOrDownloadBook tides", "closeBookInfoPanel drop"}));
}

TEST_F(DetailsPanelTest, KeepsTheKeyboardUntilEscape)
{
    show(addTides());
    // Goes backwards to the card, the last stop. The loop names the card first and last, which
    // shows that Tab wraps round inside the panel and does not reach the button beneath.
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    for (const char* name :
         {"Book card for Tides", "Close Panel", "Details", "Accessibility",
          "Author(s): Ada Author. Format: ePub. LXBID: tides", "Copy URL", "Book card for Tides"}) {
        EXPECT_EQ(focusedName(), name);
        pressKey(Qt::Key_Tab);
    }
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(library.calls, QStringList{"closeBookInfoPanel drop refocus"});
}

TEST_F(DetailsPanelTest, ASideLoadedTitleHasNoIdentifiersAndNoClaims)
{
    // Another title is shown first, so the checks below fail if its name or rows are left behind.
    show(addTides());
    show(engine.sideLoad("mine.epub"));
    EXPECT_TRUE(isShowing("SIDELOADED (UNLIMITED USE)"));
    for (const char* name : {"Tides", "LXBID", "URL", "Check for Book Updates"})
        EXPECT_FALSE(isShowing(name)) << name;

    click("Show Tooltip");
    EXPECT_TRUE(isShowing("Sideloaded eBooks have no limits on downloading or copying."));
    // Pressed while the tooltip is up; the panel must still be there for the click on the tab that
    // follows.
    pressKey(Qt::Key_Escape);

    click("Accessibility");
    EXPECT_TRUE(isShowing("No Accessibility Info Available"));
    EXPECT_EQ(webView(), nullptr);
}

TEST_F(DetailsPanelTest, TheClaimsFollowTheNetworkTheAppearanceAndTheTitle)
{
    const BookPtr tides = addTides();
    const BookPtr bridges = engine.addTitle("bridges");
    // Stopped before the panel opens, so the offline notice comes first, and starting the service
    // must then bring the page without a click.
    engine.stopService();
    show(tides, Tab::Accessibility);
    EXPECT_THAT(visibleNames(panel),
                IsSupersetOf({"No internet connection", "Please check your connection or try again later."}));

    engine.startService();
    ASSERT_TRUE(showsClaims("lxbid", "tides"));
    EXPECT_FALSE(isShowing("No internet connection"));

    Appearance::shared().setPreference(Appearance::Preference::Dark);
    EXPECT_TRUE(showsClaims("mode", "dark"));
    // The appearance is shared by the whole process, so it is put back for later tests. The EXPECT
    // above lets this line run even when its check fails.
    Appearance::shared().setPreference(Appearance::Preference::System);

    show(bridges, Tab::Accessibility);
    EXPECT_TRUE(showsClaims("lxbid", "bridges"));

    DependencyOverride<LocationsClient> locations;
    // Without a base address the panel has to hide the view it already has. That view exists from
    // the steps before, so it is used below without a null check.
    locations->getAccessibilityPanelBaseUrl = [] { return answerWith(std::nullopt); };
    show(tides, Tab::Accessibility);
    EXPECT_FALSE(webView()->isVisible());
}

TEST_F(DetailsPanelTest, AClaimsPageThatFailsCanBeTriedAgainAndShowsAtItsFullHeight)
{
    DependencyOverride<LocationsClient> locations;
    // Port 1 on the local machine is not expected to answer, so loading fails and the notice
    // appears.
    locations->getAccessibilityPanelBaseUrl = [] { return answerWith("http://127.0.0.1:1/"); };
    show(addTides(), Tab::Accessibility);
    ASSERT_TRUE(waitUntil([] { return isShowing("No internet connection"); }));

    // Replaced before the click, so the retry asks for the address again. The page is held in the
    // address itself and needs no server; a block of 1200 pixels without margins makes the
    // expected height exactly 1200.
    locations->getAccessibilityPanelBaseUrl = [] {
        return answerWith("data:text/html,<!doctype html><body style='margin:0'><div style='height:1200px'>");
    };
    click("Please check your connection or try again later.");
    EXPECT_TRUE(waitUntil([&] { return webView()->isVisible() && webView()->height() == 1200; }));

    // With the focus inside the web page, Escape must still reach the panel.
    webView()->setFocus();
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(library.calls, QStringList{"closeBookInfoPanel drop refocus"});
}

TEST_F(DetailsPanelTest, ThePlainPanelShowsOneTitleAndRemovesItWithoutAsking)
{
    PanelHolderViewController holder(library, &window);
    holder.showDetails(library.awaitBook(addTides()->id()));
    const BookPtr book = engine.addDownloadedTitle("bridges");
    holder.showDetails(library.awaitBook("bridges"));
    scheduler.advance(1s);
    EXPECT_FALSE(isShowing("tides"));
    EXPECT_TRUE(isShowing("bridges"));
    saveSnapshots(window, "plain-panel");

    click("Remove from Device");
    // Checked without a wait, so the book must be gone when the click returns. The exact list at
    // the end shows that no confirmation was requested.
    EXPECT_FALSE(book->isDownloaded());
    EXPECT_FALSE(isShowing("Check for Book Updates"));
    click("Close Panel");
    EXPECT_EQ(library.calls, QStringList{"closeBookInfoPanel drop refocus"});
}
