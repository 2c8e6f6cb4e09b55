/*
 * Checks that the settings window, the menus and the stored preferences agree, both for the
 * general tab and for the tab of an open book. Tests of a book's tab go through showSettingsOf(),
 * which launches the app, opens the book and selects its tab; controls are then found by their
 * visible names. The last test needs no window and compares the session configurations that
 * different developer overrides lead to.
 */
#include "app/support/TestApplication.h"
#include "platform/UserDefaults.h"
#include "ui/support/Driving.h"

#include "app/StartUp.h"
#include "core/DeveloperOverrides.h"
#include "core/JSONAppConfiguration.h"
#include <QAbstractButton>
#include <QComboBox>
#include <QSlider>
#include <QTest>
#include <gtest/gtest.h>

namespace {

bool isOn(const QString& name)
{
    return findNamed<QAbstractButton>(name)->isChecked();
}

void chooseLast(const QString& popup)
{
    QTest::keyClick(findNamed<QComboBox>(popup), Qt::Key_End);
}

class SettingsTest : public testing::Test
{
protected:
    // The appearance is shared by the whole process, so a dark preference left behind would reach
    // the tests that run after this one.
    ~SettingsTest() override { Appearance::shared().setPreference(Appearance::Preference::System); }

    // The book is passed in because it has to be added to the engine before the launch. The steps
    // can't move to a constructor, since the ASSERT macros work only in functions that return
    // void.
    void showSettingsOf(const BookPtr& book)
    {
        app.launch();
        WindowController& windows = app.application().windowController();
        // The book is opened only after the windows of the last session have been dealt with, so
        // that the two do not get mixed up.
        ASSERT_TRUE(app.eventually([&] { return windows.reopenedBooksFromLastSession(); }));
        windows.openBookWithId(book->id());
        app.perform(Command::ShowPreferences);
        tab = "Settings for book: " + book->title();
        ASSERT_TRUE(app.shows(tab));
        click(tab);
    }

    TestApplication app;
    QString tab;
};

TEST_F(SettingsTest, TheGeneralTabKeepsInStepWithTheMenusAndSurvivesARestart)
{
    const std::pair<const char*, Command> switches[] = {
        {"Confirm before quitting", Command::ToggleConfirmOnQuit},
        {"Open books in new windows", Command::ToggleOpenBooksInNewWindow},
        {"Automatically check for updates", Command::ToggleCheckForUpdates},
        {"Automatically download updates", Command::ToggleAutomaticallyDownloadUpdates}};
    app.launch();
    app.perform(Command::ShowPreferences);

    QList<bool> chosen;
    for (const auto& [name, command] : switches) {
        const bool was = isOn(name);
        // The command is performed twice so that the click starts from the first state. If a
        // switch was off, the command turns it on, the second call turns it off, the click turns
        // it on again, and true is kept for the check after the restart.
        app.perform(command);
        EXPECT_NE(isOn(name), was) << name;
        app.perform(command);
        click(name);
        EXPECT_NE(app.stateOf(command).checked, was) << name;
        chosen << !was;
    }
    chooseLast("Appearance");
    EXPECT_TRUE(Appearance::shared().dark.value());

    app.restart();
    app.perform(Command::ShowPreferences);
    // The states are taken from the front of the list, so this loop must go through the switches
    // in the order in which they were added.
    for (const auto& [name, command] : switches)
        EXPECT_EQ(isOn(name), chosen.takeFirst()) << name;
    EXPECT_EQ(findNamed<QComboBox>("Appearance")->currentText(), "Dark");
}

TEST_F(SettingsTest, DeveloperOptionsWorkSignedOutAndCountFromTheNextLaunch)
{
    app.engine.signOut();
    app.launch();
    app.perform(Command::ShowPreferences);
    click("Developer Options");
    click("Use the development server");
    // toString() would turn a stored number 1 into "1" as well, so the type has to be checked
    // separately.
    EXPECT_EQ(UserDefaults::value("LXLoginServer").typeId(), QMetaType::QString);
    EXPECT_EQ(UserDefaults::value("LXLoginServer").toString(), "1");

    click("Software Upgrade Debug…");
    EXPECT_TRUE(isShowing("Check Now"));
    EXPECT_FALSE(isShowing("Developer Options"));
}

TEST_F(SettingsTest, ATitlesTabSteersItsReaderFollowsItAndGoesWithIt)
{
    showSettingsOf(app.engine.addDownloadedPdf("notes"));
    EXPECT_FALSE(isShowing("Page Background"));

    click("Favorite Book");
    EXPECT_TRUE(app.eventually(
        [&] { return app.stateOf(Command::ToggleFavorites).title == "Remove from Favorites"; }));
    click("Fast Highlight");
    EXPECT_TRUE(app.stateOf(Command::ToggleFastHighlights).checked);
    click("Double Page");
    EXPECT_TRUE(app.stateOf(Command::ToggleDoublePage).checked);

    app.perform(Command::ToggleContinuousScrolling);
    // Scrolling and double pages exclude each other: turning on the first from the menu also turns
    // off the second, which was chosen in the tab just before.
    EXPECT_TRUE(isOn("Scrolling"));
    EXPECT_FALSE(isOn("Double Page"));

    const auto* zoom = findNamed<QSlider>("Zoom the page size");
    const int former = zoom->value();
    app.perform(Command::IncreaseTextSizeOrZoom);
    EXPECT_GT(zoom->value(), former);
    EXPECT_TRUE(isShowing("Zoom, selected"));

    app.perform(Command::Close);
    // With the title closed its tab goes too, and the window falls back to the general tab instead
    // of closing.
    EXPECT_FALSE(isShowing(tab));
    EXPECT_TRUE(isShowing("Confirm before quitting"));
}

TEST_F(SettingsTest, ATitlesTabSteersReadingAloudBeforeAndAfterThePlayerHasBeenOpen)
{
    showSettingsOf(app.engine.addDownloadedTitle("sky", EpubBuilder::textbook(), {{"serviceVoices", false}}));
    EXPECT_TRUE(isOn("Device Voices"));
    EXPECT_TRUE(isShowing("Feature Not Available."));
    EXPECT_TRUE(isShowing("Simplified Reading Mode"));

    auto* speed = findNamed<QSlider>("Reading speed");
    // The first round changes the speed before the player has ever been open, the second after it
    // was closed. Each page step adds a half, so the player must show 1.5x and then 2.0x.
    for (const char* shown : {"1.5x", "2.0x"}) {
        speed->triggerAction(QSlider::SliderPageStepAdd);
        app.perform(Command::OpenReadAloud);
        EXPECT_TRUE(isShowing(shown));
        app.perform(Command::CloseReadAloud);
    }
}

TEST_F(SettingsTest, TheKeysForReadingAloudWorkInATitlesTab)
{
    showSettingsOf(app.engine.addDownloadedPdf("notes"));
    // Key presses reach shortcuts only in an active window, so the settings window is brought to
    // the front first.
    showAndActivate(*findNamed(tab)->window());
    QTest::keySequence(findNamed(tab)->window(), describe(Command::OpenReadAloud).shortcuts.first());
    EXPECT_TRUE(app.shows("Play"));
}

TEST_F(SettingsTest, ASideLoadedTitleHasTheTextSettingsButNoFastHighlight)
{
    showSettingsOf(app.engine.sideLoad("mine.epub"));
    EXPECT_FALSE(isShowing("Fast Highlight"));
    EXPECT_FALSE(isShowing("Scrolling"));

    // The tab and the reader's own preferences are checked in both directions: the margin is set
    // here and read there, the line height the other way round.
    chooseLast("Margin");
    app.perform(Command::ShowReaderPreferences);
    EXPECT_TRUE(isShowing("Large Margin, selected"));

    click("Medium Line Height, not selected");
    EXPECT_EQ(findNamed<QComboBox>("Line Height")->currentText(), "Medium Line Height");
}

TEST(DevelopmentServerTest, IsASecondServiceWithFoldersOfItsOwn)
{
    // Builds a new configuration at each call, so that it picks up the overrides set just before.
    const auto config = [] { return sessionConfigFor(std::make_shared<JSONAppConfiguration>()); };
    DeveloperOverrides::set(DeveloperOverrides::loginServer, 1);
    const LXSessionConfig embedded = config();
    UserDefaults::set(DeveloperOverrides::developmentAddress, "https://dev.example.org");
    const LXSessionConfig remote = config();
    // The development address stays stored, yet the service URL is empty again: the address counts
    // only while the switch is on.
    DeveloperOverrides::set(DeveloperOverrides::loginServer, 0);
    const LXSessionConfig usual = config();

    EXPECT_TRUE(embedded.serviceUrl.isEmpty() && usual.serviceUrl.isEmpty());
    EXPECT_EQ(remote.serviceUrl.host(), "dev.example.org");
    EXPECT_NE(embedded.dataFolder, usual.dataFolder);
}

} // namespace
