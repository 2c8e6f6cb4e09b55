/*
 * Checks the read-aloud player as the student meets it: its window, keys, focus and settings, and
 * how page and voice follow or leave each other. The titles share one player, which turns to
 * another title only under certain conditions, so several tests open two. Speech advances through
 * the fake speaker and delays through the manual time, so a test plays some samples first and then
 * lets the time pass in which the page or a button reacts.
 */
#include "features/reader/readaloud/ReadAloudSlider.h"
#include "features/reader/readaloud/ReadAloudTest.h"
#include "ui/popups/TipBar.h"
#include "ui/support/AnnouncementRecorder.h"

#include <QAccessible>
#include <QStackedWidget>
#include <QTest>
#include <QWindow>

namespace {

using enum Command;

struct Player : ReadAloudTest
{
    /// Without the service's voices: to them a busy computer is a slow line, and they pause to ask about it.
    BookPtr addTitle(const QString& id = "tides")
    {
        return ReadAloudTest::addTitle(id, {{"serviceVoices", false}});
    }

    // Plays a drag that starts at 100 and ends distance further on, in a view of 600 by 400. The
    // second afterwards gives the offer to recenter time to appear.
    void drag(double distance)
    {
        BookReaderDelegate& events = title->model.bookReaderDelegate;
        events.willBeginScrollDragging.send({0, 100});
        time.advance(1s);
        EXPECT_FALSE(isShowing("Recenter")) << "not while dragging";
        events.didEndScrollDragging.send({{0, 100 + distance}, {600, 400}});
        time.advance(1s);
    }
};

TEST_F(Player, OpensSilentAndSpeaksFromThePageThatTheStudentHasTurnedTo)
{
    open(addTitle());
    for (const Command command :
         {PlayOrPauseReadAloud, CloseReadAloud, ReadAloudFaster, ShowReadAloudSettings})
        EXPECT_FALSE(state(command).enabled);

    perform(OpenReadAloud);
    EXPECT_EQ(findNamed("1.0x")->toolTip(), "Reading Speed: 1.0x");
    // Turning the page while the player is open but silent must neither start the voice nor offer
    // a way back to it.
    title->goToPage("3");
    time.advance(2s);
    EXPECT_FALSE(isReading());
    EXPECT_FALSE(isShowing("Recenter"));

    click("Play");
    EXPECT_EQ(state(PlayOrPauseReadAloud).title, "Pause");
    // Enough speech for the page to have followed it away, had reading begun anywhere but on page
    // 3.
    speaker.playUntil([&] { return speaker.samples.size() > 20'000; });
    time.advance(1s);
    EXPECT_EQ(title->pageLabel(), "3") << "the page follows the speech";

    showAndActivate(*findNamed("Pause")->window());
    // Recording starts only now, so "Paused" has to be the single announcement that the click
    // causes.
    const AnnouncementRecorder announced;
    click("Pause");
    EXPECT_EQ(announced.messages, QStringList{"Paused"});
    EXPECT_FALSE(speaker.isSounding());
    EXPECT_EQ(analytics.sent(AnalyticsEvent::tts_pause), QList{QVariantMap({{"lxbid", "tides"}})});

    click("Play");
    showAndActivate(*findNamed("Pause")->window());
    // Escape in the player's window closes the player even in the middle of speech, and the voice
    // has to stop with it.
    pressKey(Qt::Key_Escape);
    drainEvents();
    EXPECT_FALSE(isReading());
    EXPECT_FALSE(speaker.isSounding());
    EXPECT_FALSE(state(CloseReadAloud).enabled);
}

TEST_F(Player, ServesTheTitleInFrontUnlessAnotherOneIsStillListenedTo)
{
    // Declared before the titles and so destroyed after them. Both titles live on the stack and
    // become children of this widget, which would otherwise delete them itself.
    QStackedWidget tabs;
    HostedTitle first(addTitle()), second(addTitle("waves"));
    QStringList bookmarked;
    for (HostedTitle* tab : {&first, &second}) {
        tab->configuration.onboardingEnabled = false;
        tab->add<ReadAloudCoordinator>();
        tab->host.commands.add(CreateBookmark, [&, tab] { bookmarked << tab->view.book()->id(); });
        tabs.addWidget(tab);
    }
    const auto goTo = [&](HostedTitle& tab) {
        showAndActivate(tabs);
        tabs.setCurrentWidget(&tab);
        tab.view.setFocus();
        drainEvents();
    };
    const auto isHeard = [](const HostedTitle& tab) { return tab.host.isReadAloud.value(); };
    goTo(first);
    CommandTable::perform(OpenReadAloud, &first);
    click("Play");
    EXPECT_TRUE(isHeard(first));
    goTo(second);
    // Pause and Play with the second title in front still act on the first one, because it is
    // being listened to.
    click("Pause");
    click("Play");
    EXPECT_TRUE(isHeard(first)) << "it has been listened to all the while";
    goTo(first);
    // Paused with its own title in front, the first one no longer holds the player, so Play now
    // takes up the second.
    click("Pause");

    goTo(second);
    click("Play");
    EXPECT_TRUE(isHeard(second));
    EXPECT_FALSE(isHeard(first));

    goTo(first);
    showAndActivate(*findNamed("Pause")->window());
    // The voice still belongs to the second title, but the shortcut goes to the title in front:
    // the bookmark lands in "tides".
    pressKey(Qt::Key_D, Qt::ControlModifier);
    EXPECT_EQ(bookmarked, QStringList{"tides"});
}

TEST_F(Player, KeepsTheKeysThatLeadToTheLibrary)
{
    openPlayer(addTitle());
    // The command is registered with the title's widget, while the key is pressed in the player's
    // separate window. It works only if the player passes on keys that it doesn't use itself.
    CommandTable window(&*title);
    bool isLibraryShown = false;
    window.add(ShowLibrary, [&] { isLibraryShown = true; });
    showAndActivate(*findNamed("Play")->window());
    pressKey(Qt::Key_L, Qt::ControlModifier);
    EXPECT_TRUE(isLibraryShown);
}

TEST_F(Player, LeavesTheKeyboardToThePageAfterAClick)
{
    open(addTitle());
    QWidget& reader = *title->view.window();
    showAndActivate(reader);
    // Makes the keyboard the last thing used before the player opens. Opened that way, the player
    // takes the focus.
    pressKey(Qt::Key_A);
    perform(OpenReadAloud);
    drainEvents();
    EXPECT_EQ(focusedName(), "Play") << "opened by a key";

    const auto clickInWindow = [](const QString& name) {
        const auto* button = findNamed(name);
        QWindow* window = button->window()->windowHandle();
        // Sent to the native window and not to the button, so Qt finds the button and decides on
        // focus and activation as with a real click. The position is therefore mapped to the
        // window.
        QTest::mouseClick(window, Qt::LeftButton, {},
                          button->mapTo(button->window(), button->rect().center()));
        drainEvents();
    };
    clickInWindow("Play");
    EXPECT_TRUE(isReading());
    EXPECT_TRUE(reader.isActiveWindow());

    clickInWindow("Read Aloud Settings");
    // The settings do take the keyboard, unlike Play, and Escape must hand it back to the reader.
    EXPECT_FALSE(reader.isActiveWindow());
    pressKey(Qt::Key_Escape);
    drainEvents();
    EXPECT_TRUE(reader.isActiveWindow());
}

TEST_F(Player, StaysInTheToolbarAsTheWindowMovesUntilItIsDraggedAway)
{
    openPlayer(addTitle());
    QWidget& player = *findNamed("Play")->window();
    QWidget& reader = *title->view.window();
    const auto placeAfterMove = [&](QPoint distance) {
        reader.move(reader.pos() + distance);
        drainEvents();
        return player.pos();
    };
    const QPoint docked = player.pos();
    EXPECT_EQ(placeAfterMove({40, 30}), docked + QPoint(40, 30));

    // Imitates a change of tab: the toolbar is shown or hidden first, and the new window title
    // then makes the player look for its place.
    const auto placeAfterSwitch = [&](const QString& tab, bool hasToolbar) {
        reader.findChild<TipBar*>()->setVisible(hasToolbar);
        reader.setWindowTitle(tab);
        drainEvents();
        return player.pos();
    };
    // Without a toolbar the player sits on the lower edge of the window. The 1 is there because
    // QRect::bottom() is the last row inside the rectangle.
    EXPECT_EQ(placeAfterSwitch("Search", false).y() + player.height(), reader.geometry().bottom() + 1);
    // Back at the toolbar, and still shifted by the earlier move of the window.
    EXPECT_EQ(placeAfterSwitch("Tides", true), docked + QPoint(40, 30));

    player.move(5, 5);
    // Once moved by itself, the player keeps its place on the screen and no longer goes along with
    // the window.
    EXPECT_EQ(placeAfterMove({40, 30}), QPoint(5, 5));
}

TEST_F(Player, OffersToRecenterOnceTheStudentHasMovedAway)
{
    openPlayer(addTitle());
    title->goToPage("1");
    click("Play");
    // The limit lies between the two drags: 99 is still taken as staying with the voice, and 100
    // as moving away.
    drag(99);
    EXPECT_FALSE(isShowing("Recenter"));
    drag(100);
    perform(RecenterReadAloud);
    time.advance(1s);
    EXPECT_FALSE(isShowing("Recenter"));

    title->goToPage("A-1");
    time.advance(1s);
    click("Recenter");
    EXPECT_TRUE(time.advanceUntil([&] { return title->pageLabel() == "1"; }));
    time.advance(1s);
    EXPECT_FALSE(isShowing("Recenter")) << "its own move does not count";

    title->goToPage("A-1");
    time.advance(1s);
    // The other way to bring the two together: the voice comes to the page, which stays at A-1,
    // and nothing is left to recenter.
    click("Read From Here");
    speaker.playUntil([&] { return speaker.samples.size() > 20'000; });
    time.advance(1s);
    EXPECT_EQ(title->pageLabel(), "A-1");
    EXPECT_FALSE(isShowing("Recenter"));
}

TEST_F(Player, LetsTheCaretReadAheadOfTheVoice)
{
    openPlayer(addTitle());
    title->goToPage("3");
    showAndActivate(*title);
    title->view.setFocus();
    // F7 switches on the caret in the page.
    pressKey(Qt::Key_F7);
    // Gives -1 until the focused widget offers text, so that a caret at position 0 can be told
    // from having none.
    const auto caret = [] {
        QAccessibleTextInterface* text =
            QAccessible::queryAccessibleInterface(QApplication::focusWidget())->textInterface();
        return text && text->characterCount() > 0 ? text->cursorPosition() : -1;
    };
    // Waits for the caret, then for the key to have moved it, and leaves a second for the offer to
    // recenter to appear.
    const auto moveCaret = [&] {
        ASSERT_TRUE(time.advanceUntil([&] { return caret() >= 0; }));
        const int before = caret();
        pressKey(Qt::Key_Right);
        ASSERT_TRUE(time.advanceUntil([&] { return caret() > before; }));
        time.advance(1s);
    };
    perform(PlayOrPauseReadAloud);
    speaker.playUntil([&] { return speaker.samples.size() > 20'000; });
    perform(PlayOrPauseReadAloud);
    moveCaret();
    EXPECT_FALSE(isShowing("Recenter")) << "Play leads back to the voice";

    perform(PlayOrPauseReadAloud);
    moveCaret();
    // The same step of the caret counts as moving away now, because the voice is speaking.
    EXPECT_TRUE(isShowing("Recenter"));
    const int ahead = caret();
    // This press pauses. The caret must stay where the student put it and not jump back to the
    // voice.
    perform(PlayOrPauseReadAloud);
    time.advance(1s);
    EXPECT_EQ(caret(), ahead);
}

TEST_F(Player, ReadingFromAPlaceBeginsOnlyIfThePlayerIsStillOpen)
{
    open(addTitle());
    const LXBookLocation here = title->view.currentLocation();
    // The request doesn't start the voice at once. Closing the player before the time moves on has
    // to cancel it, while the same request left alone does start.
    emit title->host.readAloudWanted(here);
    perform(CloseReadAloud);
    time.advance(1s);
    EXPECT_FALSE(isReading());

    emit title->host.readAloudWanted(here);
    time.advance(1s);
    EXPECT_TRUE(isShowing("Pause"));
}

TEST_F(Player, ServesOneTitleAtATime)
{
    openPlayer(addTitle());
    click("Play");
    showSettings("Content Settings");
    click("Simplified Reading Mode");

    // Held in an optional so that the test can close this title at a chosen moment.
    std::optional<HostedTitle> other(std::in_place, engine.addDownloadedPdf("notes"));
    ReadAloudCoordinator& second = other->add<ReadAloudCoordinator>();
    other->showFirstPage();
    CommandTable::perform(OpenReadAloud, &*other);
    EXPECT_TRUE(isReading()) << "the menu only shows the player that there is";

    second.showReadAloudPlayer();
    drainEvents();
    EXPECT_FALSE(isReading());
    EXPECT_EQ(widgetsNamed("Play").size(), 1);
    showSettings("Content Settings");
    // In a PDF the choice between reading modes is disabled and explained.
    EXPECT_TRUE(isShowing("This setting is unavailable for this book type"));
    EXPECT_FALSE(findNamed("Detailed Reading Mode")->isEnabled());

    // Replaces the fixture's title while the player serves the other one. Closing that other one
    // further down is what removes the player.
    open(engine.book("tides"));
    EXPECT_TRUE(isShowing("Play")) << "closing another title leaves it alone";
    // The mode is remembered for "tides", while "waves" below starts without it.
    EXPECT_TRUE(model().simplifiedContentFiltering.value());
    other.reset();
    EXPECT_FALSE(isShowing("Play"));
    open(addTitle("waves"));
    EXPECT_FALSE(model().simplifiedContentFiltering.value());
}

TEST_F(Player, TheSpeedStaysWithinItsLimitsAndIsKept)
{
    openPlayer(addTitle());
    click("1.0x");
    EXPECT_TRUE(isShowing("Tab bar, 3 tabs"));
    // The player's buttons are disabled as long as its settings are open.
    EXPECT_FALSE(findNamed("Play")->isEnabled());

    auto* slider = findNamed<ReadAloudSlider>("Reading speed");
    showAndActivate(*slider->window());
    slider->setFocus();
    pressKey(Qt::Key_Right);
    EXPECT_TRUE(isShowing("1.1x"));
    // Exactly 1.1, so steps of a tenth must not leave a rounding error behind.
    EXPECT_EQ(QAccessible::queryAccessibleInterface(slider)->valueInterface()->currentValue(), 1.1);
    pressKey(Qt::Key_End);
    // A step beyond the end changes nothing, and the command for going faster is disabled there.
    // The lower end at 0.5 behaves alike.
    pressKey(Qt::Key_Right);
    EXPECT_EQ(model().readingSpeed.value(), 4.0);
    EXPECT_FALSE(state(ReadAloudFaster).enabled);
    pressKey(Qt::Key_Home);
    pressKey(Qt::Key_Left);
    EXPECT_EQ(model().readingSpeed.value(), 0.5);
    EXPECT_FALSE(state(ReadAloudSlower).enabled);

    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(findNamed("Play")->isEnabled());
    perform(ReadAloudFaster);
    time.advance(1s);
    // One step up from 0.5. The list holds a single event, so the speeds passed on the way, 1.1,
    // 4.0 and 0.5, are not reported: no time went by at any of them.
    EXPECT_EQ(analytics.sent(AnalyticsEvent::tts_speed), QList{QVariantMap({{"selected_speed", 0.6}})});

    openPlayer(addTitle("waves"));
    click("Play");
    speaker.playUntil([&] { return !speaker.samples.isEmpty(); });
    // Unlike the reading mode, the speed carries over to another title.
    EXPECT_EQ(speaker.speed, 0.6);
}

TEST_F(Player, SaysSoWhenThereIsNoSound)
{
    speaker.isBroken = true;
    openPlayer(addTitle());
    click("Play");
    EXPECT_TRUE(time.advanceUntil([] { return isShowing("Can’t Read Aloud"); }));
    // The button has to return to Play after the failure and not remain at Pause.
    EXPECT_TRUE(isShowing("Play"));
}

TEST_F(Player, TheCardAndTheTipComeOnceForATitleWithAIVoices)
{
    const auto comeBackTo = [&](const BookPtr& book) {
        open(book);
        title->configuration.onboardingEnabled = true;
        // Onboarding is switched on only after opening and then asked for by hand, so the card can
        // come at no other moment.
        emit title->host.onboardingWanted();
        time.advance(3s);
    };
    const QString tip = "Choose one, or a device voice, under Voice in the player’s settings.";

    // Made without the service's voices, so there is nothing to introduce and no card.
    comeBackTo(addTitle("barred"));
    EXPECT_FALSE(isShowing("Try It"));

    // Names the base's version, since the one in this fixture hides it and would leave out the
    // service's voices.
    comeBackTo(ReadAloudTest::addTitle());
    click("Try It");
    time.advance(10s);
    EXPECT_TRUE(isShowing("Play"));
    EXPECT_TRUE(isShowing(tip));

    // The same title once more: both the card and the tip count as seen, even when the player is
    // opened from the menu.
    comeBackTo(engine.book("tides"));
    EXPECT_FALSE(isShowing("Try It"));
    perform(OpenReadAloud);
    time.advance(1s);
    EXPECT_FALSE(isShowing(tip));
}

} // namespace
