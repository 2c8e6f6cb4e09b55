/*
 * Checks when the reader's first-time notices appear and what the tiles of its help sheet lead to.
 * Each open() builds a new reader on the same engine, so what one reader has shown is remembered
 * for the next. Notices and sheets come with a delay, which the tests pass by advancing a manual
 * clock after they open a title or choose a tile.
 */
#include "features/reader/help/HelpAndOnboardingCoordinator.h"

#include "clients/AppClient.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <gmock/gmock.h>

namespace {

class HelpTest : public testing::Test
{
protected:
    void open(const BookPtr& book, bool onboardingEnabled = true)
    {
        // The old reader and its pending events go first, so that two readers never share the
        // engine. The help pointer dangles from here until it is assigned again below.
        title.reset();
        drainEvents();
        title.emplace(book);
        title->configuration.onboardingEnabled = onboardingEnabled;
        help = &title->add<HelpAndOnboardingCoordinator>();
        title->showFirstPage();
        time.advance(2s);
    }

    TestEngine engine;
    ManualScheduler time;
    std::optional<HostedTitle> title;
    HelpAndOnboardingCoordinator* help = nullptr;
};

TEST_F(HelpTest, EachNoticeComesOnceAndOnlyIfTheBrandWantsThem)
{
    const QList<std::pair<BookPtr, QString>> notices{
        {engine.addDownloadedTitle("tides", unlabelledTitle()), "Welcome to the reader"},
        {engine.sideLoad("own.epub"), "You’re reading your own file"}};
    for (const auto& [book, notice] : notices) {
        // Opening with notices switched off must not use the notice up: the second open still
        // shows it, and only the third does without. The side-loaded title has a notice of its
        // own, which the first title's does not spend.
        open(book, false);
        EXPECT_FALSE(isShowing(notice));
        open(book);
        EXPECT_TRUE(isShowing(notice));
        open(book);
        EXPECT_FALSE(isShowing(notice));
    }
}

TEST_F(HelpTest, EveryTileLeadsSomewhereAndTheOverviewGivesTheFocusBack)
{
    QUrl opened;
    const DependencyOverride<AppClient> browser;
    browser->openExternalBrowser = [&](const QUrl& url) { opened = url; };
    open(engine.addDownloadedTitle("tides", unlabelledTitle()));
    QWidget* control = findNamed("Table of Contents");
    // Focus given to the window goes on to this control, which makes it the place the overview has
    // to return to.
    title->setFocusProxy(control);
    // The second callout has no control to point at, so the overview is to leave it out.
    title->host.callouts = {{control, "Table of contents", "Go to a chapter."}, {nullptr, "Absent", {}}};
    const auto choose = [&](const QString& tile) {
        help->showHelp();
        time.advance(1s);
        click(tile);
        time.advance(1s);
    };

    choose("Contact Support");
    EXPECT_TRUE(waitUntil([&] { return opened.isValid(); }));
    choose("What’s New");
    EXPECT_TRUE(isShowing("What’s New in Pellora"));
    click("Got It");

    choose("Reader Overview");
    EXPECT_TRUE(isShowing("Go to a chapter."));
    EXPECT_FALSE(isShowing("Absent"));
    showAndActivate(*title); // as a window manager does when a sheet closes
    EXPECT_EQ(focusedName(), "Got It");
    pressKey(Qt::Key_Tab); // round within the overview, which hides the reader
    EXPECT_EQ(focusedName(), "Table of contents: Go to a chapter.");
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Got It");
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Go to a chapter."));
    EXPECT_EQ(focusedName(), "Table of Contents");
    EXPECT_TRUE(isShowing("Welcome to the reader")) << "Escape was not for the tip behind the overview";
}

} // namespace
