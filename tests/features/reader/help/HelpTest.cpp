#include "features/reader/help/HelpAndOnboardingCoordinator.h"

#include "clients/AppClient.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <QPushButton>
#include <gmock/gmock.h>

namespace {

class HelpTest : public testing::Test
{
protected:
    HelpTest()
    {
        screen.setFocusProxy(control);
        screen.resize(900, 600);
        showAndActivate(screen);
    }

    void open(const BookPtr& book, bool onboardingEnabled = true)
    {
        help.reset();
        drainEvents();
        help.emplace(&screen, std::make_shared<BookViewModel>(book), onboardingEnabled);
        help->observeInitialPageLoaded(Stream<bool>::just(true));
        time.advance(1s);
    }

    TestEngine engine;
    ManualScheduler time;
    QWidget screen;
    QPushButton* control = new QPushButton("Contents", &screen);
    std::optional<HelpAndOnboardingCoordinator> help;
};

TEST_F(HelpTest, EachNoticeComesOnceAndOnlyIfTheBrandWantsThem)
{
    const QList<std::pair<BookPtr, QString>> notices{
        {engine.addTitle("cells"), "Welcome to the reader"},
        {engine.sideLoad("own.epub"), "You’re reading your own file"}};
    for (const auto& [book, notice] : notices) {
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
    open(engine.addTitle("cells"), false);
    help->setCallouts({{control, "Table of contents", "Go to a chapter."}, {nullptr, "Absent", {}}});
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
    showAndActivate(screen); // as a window manager does when a sheet closes
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Got It");
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Go to a chapter."));
    EXPECT_EQ(focusedName(), "Contents");
}

} // namespace
