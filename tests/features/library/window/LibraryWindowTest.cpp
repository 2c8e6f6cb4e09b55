/*
 * Drives a complete library window through its controls, keys and commands, and checks what a user
 * would notice: the window title, the focused control, sheets, notifications and opened files.
 * Both fixtures share the window, engine, scheduler and recorders of LibraryTest. ExploreTest
 * starts the library in its constructor, whereas a LibraryWindowTest calls start() itself, after
 * the setup that the library has to find in place. Results that come from the service are polled
 * with waitUntil or eventually, while delays pass when a test advances scheduler.
 */
#include "clients/LibraryServiceClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "features/library/shelves/BookListViewController.h"
#include "features/library/window/LibraryTest.h"
#include "ui/views/DragAndDropView.h"

#include <QDropEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QWebEngineView>

using testing::ElementsAre;

namespace {

struct LibraryWindowTest : LibraryTest
{
    // Sends both events straight to the view, so no real drag by the platform is needed. The
    // events only point to data, which lives on the stack; that is fine with sendEvent, which
    // returns after delivery, but would not be with postEvent. The second at the end gives
    // scheduled work its turn before the caller looks at windows.openedFiles.
    void drop(const QUrl& file)
    {
        QMimeData data;
        data.setUrls({file});
        QDragEnterEvent enter({}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QDropEvent drop({}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QApplication::sendEvent(window.findChild<DragAndDropView*>(), &enter);
        QApplication::sendEvent(window.findChild<DragAndDropView*>(), &drop);
        scheduler.advance(1s);
    }
};

struct ExploreTest : LibraryTest
{
    // The flag may still be unset when start() returns, so the constructor waits for it. It has to
    // use EXPECT, because the fatal ASSERT macros return from the function and do not compile in a
    // constructor.
    ExploreTest() : LibraryTest(TestPublisher::Samples::Included)
    {
        start();
        EXPECT_TRUE(waitUntil([&] { return user.hasExplore.value(); }));
    }

    // Null while the window holds no web view: before the first visit, while offline and some time
    // after leaving the page. Looked up on each call, so that nobody holds on to a view that has
    // been deleted.
    QWebEngineView* webView() const { return window.findChild<QWebEngineView*>(); }

    // The address is compared as a part of the URL, so "/explore" or "added=tides" is enough,
    // without the host. The null check comes first because polling may begin before the view
    // exists.
    bool showsPage(const QString& address)
    {
        return waitUntil([&] {
            return webView() && webView()->isVisible() && !webView()->page()->isLoading()
                   && webView()->url().toString().contains(address);
        });
    }
};

} // namespace

TEST_F(LibraryWindowTest, StartsAtHomeAndReopensTheLastSessionOnce)
{
    engine.addTitle("tides");
    start();
    EXPECT_EQ(windows.windowTitle, "Home");
    EXPECT_EQ(focusedName(), "Home");
    // ElementsAre fails on additional calls too, so no other recorded call may have happened by
    // now.
    EXPECT_THAT(windows.calls, ElementsAre("restoreSavedWindowSize"));
    EXPECT_FALSE(isShowing("Explore")) << "this service lends nothing";

    add("Bridges");
    // Even with a title arriving late and five seconds gone there is a single request. Its size of
    // 2 matches the title that was in the engine before start() and the one just added.
    scheduler.advance(5s);
    ASSERT_EQ(windows.reopenRequests.size(), 1);
    EXPECT_EQ(windows.reopenRequests.first().size(), 2);
}

TEST_F(LibraryWindowTest, TheSidebarWorksByKeyboardAndAPageChangeClearsTheSelection)
{
    start();
    // Something must be selected beforehand, or the last expectation would pass without the page
    // change clearing anything.
    library->selectedBookViewModel.set(add("Tides"));
    // The focus starts on Home, and three steps down lead to Favorites. Return then opens that
    // page.
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(windows.windowTitle, "Favorites");
    EXPECT_FALSE(library->selectedBookViewModel.value());
}

TEST_F(LibraryWindowTest, TheFocusGoesToTheSidebarWithAClickThereOrWhenItsPageGoes)
{
    start();
    for (const QString id : {"Tides", "Bridges", "Colour"})
        add(id);
    // Return opens another page and so takes away the button that had the focus. The sidebar entry
    // of the new page receives it, rather than nothing at all.
    findNamed<QAbstractButton>("View All Books")->setFocus();
    pressKey(Qt::Key_Return);
    EXPECT_EQ(focusedName(), "My Library");

    click("Redeem a Code");
    answer("Cancel");
    EXPECT_EQ(window.focusWidget(), findNamed<QAbstractButton>("Redeem a Code"));
}

TEST_F(LibraryWindowTest, AShelfTakesTheKeyboardOnEachVisitByKey)
{
    start();
    add("Tides");
    const std::pair<QString, QString> shelves[] = {{"My Library", "Redeem Code"}, {"Favorites", "View FAQs"}};
    // The second visit finds pages that were shown before, and the focus must again go to the
    // first control and not stay in the sidebar.
    for (int visit = 1; visit <= 2; ++visit) {
        for (const auto& [shelf, first] : shelves) {
            findNamed<QAbstractButton>(shelf)->setFocus();
            // Up and Down cancel each other out, so the entry is reached by key before Return
            // opens it.
            pressKey(Qt::Key_Up);
            pressKey(Qt::Key_Down);
            pressKey(Qt::Key_Return);
            scheduler.advance(1s);
            EXPECT_EQ(focusedName(), first) << visit;
        }
    }
}

TEST_F(LibraryWindowTest, TheScrollingKeysWorkWhereverTheKeyboardIs)
{
    start();
    for (const QString id : {"Tides", "Bridges", "Colour"})
        add(id);
    // Small enough for three cards to overflow. If everything fitted, the maximum would be 0, End
    // and Home would prove nothing and PageDown could not move the bar.
    window.resize(700, 400);
    click("My Library");
    const QScrollBar* bar = window.findChild<BookListViewController*>()->verticalScrollBar();
    // One round with the focus in the sidebar, outside the list, and one with it on a card inside.
    for (const QString name : {"My Library", "Book card for Bridges"}) {
        findNamed(name)->setFocus();
        pressKey(Qt::Key_End);
        EXPECT_EQ(bar->value(), bar->maximum()) << name.toStdString();
        pressKey(Qt::Key_Home);
        EXPECT_EQ(bar->value(), 0);
        pressKey(Qt::Key_PageDown);
        EXPECT_GT(bar->value(), 0);
        pressKey(Qt::Key_PageUp);
        EXPECT_EQ(bar->value(), 0);
    }
}

TEST_F(LibraryWindowTest, HomeFollowsTheFirstTitleAndTheIntroductionStaysDismissed)
{
    start();

    EXPECT_TRUE(isShowing("Add Your First Book"));
    add("Tides");
    EXPECT_TRUE(shows("Grow Your Library"));

    click("Got It");
    // Destroying the library and starting again shows that the dismissal is remembered outside the
    // library object.
    library.reset();
    start();
    EXPECT_FALSE(isShowing("Got It"));
}

TEST_F(LibraryWindowTest, OffersOnlyWhatTheBrandHas)
{
    configuration->redeemEnabled = configuration->shopNowEnabled = configuration->showAccountEnabled = false;
    start();
    for (const QString name : {"Redeem a Code", "Redeem an Access Code", "Shop for Textbooks"})
        EXPECT_FALSE(isShowing(name)) << name.toStdString();
    for (const Command command : {Command::ShowRedeem, Command::Shop, Command::MyAccount})
        EXPECT_FALSE(stateOf(command).visible);
}

TEST_F(LibraryWindowTest, AnUpdateCoversTheLibraryAndThenGivesTheFocusBack)
{
    const AnalyticsRecorder analytics;
    start();
    ASSERT_TRUE(perform(Command::UpdateLibrary));
    EXPECT_EQ(focusedName(), "Updating Library");

    ASSERT_TRUE(waitUntil([] { return !isShowing("Updating Library"); }));
    // Home had the focus before the update covered it, so that is where it has to return.
    EXPECT_EQ(focusedName(), "Home");
    EXPECT_EQ(windows.notifications.last().title, "Library Update Complete");
    EXPECT_EQ(analytics.sent(AnalyticsEvent::main_menu_sync_books).size(), 1);
}

TEST_F(LibraryWindowTest, AnUpdateNamesTheFilesThatItLeftOutButNotAgainAndAgain)
{
    // Overridden before start(), so that the library takes its refused files from the stream
    // below. The lambda captures refused by reference, and the later refused.set() reaches the
    // library through the same stream.
    DependencyOverride<LibraryServiceClient> service;
    QMap<QString, QString> files{{"locked.pdf", "The PDF is locked."}};
    Published refused(files);
    service->observeRefusedFiles = [&refused]() -> Stream<QMap<QString, QString>> { return refused; };
    start();
    ASSERT_TRUE(perform(Command::UpdateLibrary));
    const QString line = "“locked.pdf” was left out. The PDF is locked.";
    ASSERT_TRUE(shows(line));
    answer("OK");
    ASSERT_TRUE(perform(Command::UpdateLibrary));
    // The second notification proves that the second update has finished, and drainEvents() lets a
    // late message appear. Only then does the absence of the line mean anything.
    ASSERT_TRUE(waitUntil([this] { return windows.notifications.size() == 2; }));
    drainEvents();
    EXPECT_FALSE(isShowing(line));

    // The locked file stays in the map. Just the addition of a new file brings a message back, and
    // it names that file.
    files["slow.pdf"] = "The PDF is damaged.";
    refused.set(files);
    EXPECT_TRUE(shows("“slow.pdf” was left out. The PDF is damaged."));
}

TEST_F(LibraryWindowTest, AFailedUpdateCanBeTriedAgain)
{
    start();
    engine.stopService();
    library->refreshLibrary(nullptr);
    ASSERT_TRUE(shows("Your library could not be updated"));
    EXPECT_FALSE(isShowing("Updating Library"));
    // A failed update sends no notification, so the one awaited at the end can only come from the
    // second try.
    EXPECT_TRUE(windows.notifications.isEmpty());

    engine.startService();
    answer("Try Again");
    EXPECT_TRUE(waitUntil([&] { return !windows.notifications.isEmpty(); }));
}

TEST_F(LibraryWindowTest, TheDetailsPanelRefusesDropsAndGoesWithItsTitle)
{
    const QUrl file = QUrl::fromLocalFile("/books/own.epub");
    start();
    // The second argument is the control that gets the focus once the panel closes, as the check
    // after the withdrawal shows.
    library->showBookInfo(add("Tides"), findNamed<QAbstractButton>("Favorites"));
    ASSERT_TRUE(shows("Close Panel"));
    EXPECT_EQ(stateOf(Command::DownloadOrOpenBook).title, "Download Book");
    EXPECT_TRUE(stateOf(Command::DownloadOrOpenBook).enabled);
    drop(file);
    EXPECT_TRUE(windows.openedFiles.isEmpty());

    engine.withdrawTitle("Tides");
    ASSERT_TRUE(eventually([] { return !isShowing("Close Panel"); }));
    EXPECT_EQ(focusedName(), "Favorites");
    EXPECT_FALSE(stateOf(Command::DownloadOrOpenBook).enabled);
    // The same file is dropped again now that the panel has gone. Its arrival shows that the first
    // refusal was due to the panel and not to the file.
    drop(file);
    EXPECT_THAT(windows.openedFiles, ElementsAre(file));
}

TEST_F(LibraryWindowTest, OneClickOnTheSidebarLeadsAwayFromTheDetailsPanel)
{
    start();
    library->showBookInfo(add("Tides"), findNamed<QAbstractButton>("Favorites"));
    ASSERT_TRUE(shows("Close Panel"));
    const auto* entry = findNamed<QAbstractButton>("My Library");
    // The click goes to the window at the entry's position, not to the entry itself, so whatever
    // lies on top there receives it. A panel that used up the first click just to close would fail
    // the test.
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {},
                      entry->mapTo(&window, entry->rect().center()));
    EXPECT_TRUE(eventually([&] { return windows.windowTitle == "My Library"; }));
    EXPECT_FALSE(isShowing("Close Panel"));
}

TEST_F(LibraryWindowTest, DetailsAskedForInAReaderLeadBackToIt)
{
    start();
    const BookViewModelPtr book = addDownloaded("Tides");
    QWidget reader;
    showAndActivate(reader);
    // Registers the widget as the reader of this book. With no control given to return to, closing
    // the panel leads back to the active reader, which is recorded as opening the title.
    windows.readers = {{book, &reader}};
    library->showBookInfo(book, nullptr);
    ASSERT_TRUE(shows("Close Panel"));
    click("Close Panel");
    EXPECT_EQ(windows.openedIds(), QStringList{"Tides"});
}

TEST_F(LibraryWindowTest, TheStripShowsWhileATitleDownloads)
{
    start();
    const BookViewModelPtr book = add("Tides");
    library->openOrDownloadBook(book);
    // Checked without waiting, as the strip has to be there as soon as the request returns.
    EXPECT_TRUE(isShowing("1 download in progress..."));
    EXPECT_TRUE(eventually([] { return !isShowing("1 download in progress..."); }));
}

TEST_F(LibraryWindowTest, SigningOutAsksFirstAndLeavesNothingBehind)
{
    start();
    const BookViewModelPtr book = add("Tides");
    library->confirmSignOut();
    answer("Sign Out");
    // The answer merely records one request in windows.signOuts. The test itself then does the
    // tearing down and the signing out.
    EXPECT_THAT(windows.signOuts, ElementsAre(true));

    // A refresh is still under way when the library is torn down, and a download is requested
    // afterwards. Neither may bring back a page or send a notification, even after five seconds.
    library->refreshLibrary(nullptr);
    library->tearDown();
    library->openOrDownloadBook(book);
    await(user.signOut());
    scheduler.advance(5s);
    EXPECT_FALSE(isShowing("Home"));
    EXPECT_FALSE(stateOf(Command::UpdateLibrary).enabled);
    EXPECT_TRUE(windows.notifications.isEmpty());
}

TEST_F(ExploreTest, ABorrowedTitleLinksBackAndJoinsTheLibrary)
{
    EXPECT_FALSE(webView());
    click("Explore");
    ASSERT_TRUE(showsPage("/explore"));

    // The form of the sample page lends the title and leads to an address with "added=tides". The
    // script runs in world 1, the application world of the web engine, apart from the page's own
    // scripts.
    webView()->page()->runJavaScript("document.querySelector('form[action*=tides] button').click()", 1);
    ASSERT_TRUE(showsPage("added=tides"));
    webView()->page()->runJavaScript("document.querySelector('a[href^=pellora]').click()", 1);
    ASSERT_TRUE(waitUntil([&] { return !windows.openedFiles.isEmpty(); }));
    EXPECT_THAT(windows.openedFiles, ElementsAre(QUrl("pellora://books/tides")));

    // Replaces the page's content by a link to another site. The address must turn up in browsed
    // while the view stays where it was, so nothing has to answer there.
    webView()->page()->runJavaScript(
        "document.body.innerHTML = '<a href=\"http://localhost:1/away\">a</a>'; document.links[0].click()",
        1);
    ASSERT_TRUE(waitUntil([&] { return !browsed.isEmpty(); }));
    EXPECT_TRUE(showsPage("added=tides")) << "another site is for the browser";

    click("Home");
    awaitBook("tides");
    // Leaving the page removes the web view, though not necessarily at once.
    EXPECT_TRUE(waitUntil([&] { return !webView(); }));
}

TEST_F(ExploreTest, OfflineItSaysSoWithoutTheWebEngineAndRecoversByItself)
{
    engine.stopService();
    click("Explore");
    ASSERT_TRUE(shows("You are offline"));
    EXPECT_FALSE(webView());

    // No second click follows: the return of the service alone must load the page and create the
    // view.
    engine.startService();
    EXPECT_TRUE(showsPage("/explore"));
}
