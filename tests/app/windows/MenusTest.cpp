/*
 * Tests the main menu: its shortcuts and underlined letters, how the keyboard enters and leaves
 * it, which part of the program a command reaches, and the lists of recent and favorite titles.
 * Most tests get at an entry through item, which refreshes the menu first, so that what they read
 * is the state of that moment. Keys are sent to a window, a widget or an open menu on purpose, as
 * the path a key takes is part of what is tested.
 */
#include "app/menus/MainMenu.h"
#include "app/windows/WindowManagerFixture.h"
#include "platform/Announcements.h"
#include "platform/UserDefaults.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/SingleButtonViewController.h"
#include "ui/support/KeyboardAccess.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>

using testing::ElementsAre;

namespace {

class MenusTest : public WindowManagerFixture
{
protected:
    // Both ends are included, and the numbers run down if last is the smaller: numbered(21, 3)
    // gives the 19 names from title-21 to title-3.
    static QStringList numbered(int first, int last)
    {
        QStringList ids;
        for (int number = first; ids.size() <= std::abs(last - first); number += first < last ? 1 : -1)
            ids << QString("title-%1").arg(number);
        return ids;
    }

    QAction* item(Command command) const
    {
        mainWindow().mainMenu().refresh();
        return mainWindow().mainMenu().actionFor(command);
    }
};

TEST_F(MenusTest, EveryCommandIsInTheMenuWithShortcutsOfItsOwn)
{
    QList<QKeySequence> taken;
    // ShowHelp is taken for the last command. One declared after it would not be checked.
    for (int index = 0; index <= int(Command::ShowHelp); ++index) {
        const QAction* action = item(Command(index));
        ASSERT_NE(action, nullptr) << index;
        for (const QKeySequence& keys : action->shortcuts()) {
            // Qt gives this key for shortcut text that it cannot read.
            EXPECT_NE(keys[0].key(), Qt::Key_unknown) << index;
            EXPECT_FALSE(taken.contains(keys)) << index;
            taken << keys;
        }
    }
}

TEST_F(MenusTest, EveryEntryHasALetterOfItsOwnInItsMenu)
{
    MainMenu& bar = mainWindow().mainMenu();
    bar.refresh();
    QList<QWidget*> menus{&bar};
    // The search is recursive, so submenus are included. Each menu has its own list of letters, as
    // the same letter may occur in two menus.
    for (QMenu* menu : bar.findChildren<QMenu*>())
        menus << menu;

    for (const QWidget* menu : menus) {
        // An entry without a letter has an empty mnemonic. With the empty sequence already in the
        // list, such an entry fails too.
        QList<QKeySequence> taken{QKeySequence()};
        for (const QAction* row : menu->actions()) {
            if (row->isSeparator() || row->text().contains("Version"))
                continue;
            EXPECT_FALSE(taken.contains(QKeySequence::mnemonic(row->text()))) << row->text().toStdString();
            taken << QKeySequence::mnemonic(row->text());
        }
    }
}

TEST_F(MenusTest, AltClosesAMenuUnlessItIsTheOneThatOpenedItComingLate)
{
    // Opens a menu by Alt and its letter, with no Alt event of its own yet.
    QTest::keyPress(&mainWindow(), 'f', Qt::AltModifier);
    QWidget* menu = QApplication::activePopupWidget();
    ASSERT_NE(menu, nullptr);

    // The first Alt counts as the late one that opened the menu and changes nothing. The second is
    // a new key press and closes it.
    for (const bool staysOpen : {true, false}) {
        QTest::keyClick(menu, Qt::Key_Alt);
        EXPECT_EQ(menu->isVisible(), staysOpen);
    }
}

TEST_F(MenusTest, AltAloneLeadsToTheMenuBarAlsoWhenAScreenReaderHandsItOnLate)
{
    addTitles({"tides"});
    signIn();
    open({"tides"});
    QWindow* window = mainWindow().windowHandle();

    // In the first round Alt is held for Page Down, in the second it is pressed and released
    // alone. The Alt sent straight to the widget afterwards is the late copy, and it may lead to
    // the menu bar only in the second. That round comes last because it leaves the focus in the
    // menu bar.
    for (const bool isAlone : {false, true}) {
        QTest::keyPress(window, Qt::Key_Alt, Qt::AltModifier);
        if (isAlone)
            QTest::keyRelease(window, Qt::Key_Alt);
        else
            QTest::keyClick(window, Qt::Key_PageDown, Qt::AltModifier);
        QTest::keyClick(&mainWindow(), Qt::Key_Alt, Qt::AltModifier);
        EXPECT_EQ(mainWindow().mainMenu().hasFocus(), isAlone);
    }
}

TEST_F(MenusTest, EscapeAndEveryShortcutLeadFromTheMenusBackToWhereTheKeyboardWas)
{
    addTitles({"tides"});
    signIn();
    open({"tides"});
    // The control that has the keyboard before any menu opens, to which each way out must return.
    const QWidget* field = QApplication::focusWidget();
    for (const auto& [key, modifier] :
         {std::pair(Qt::Key_F10, Qt::NoModifier), {Qt::Key_F, Qt::AltModifier}}) {
        pressKey(key, modifier);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
        // The focus may come back only once pending events have been handled.
        drainEvents();
        EXPECT_EQ(QApplication::focusWidget(), field) << key;
    }

    QTest::keyClick(mainWindow().windowHandle(), Qt::Key_Alt);
    EXPECT_TRUE(mainWindow().mainMenu().hasFocus());
    // A shortcut used while the menu bar has the focus must give the focus back as well.
    pressKey(Qt::Key_F11);
    EXPECT_EQ(QApplication::focusWidget(), field);
}

TEST_F(MenusTest, AShortcutGoesToTheCurrentTabAsItStandsNow)
{
    addTitles({"tides"});
    signIn();
    open({"tides"});

    QStringList performed;
    bool canGoBack = false;
    // A table made without a widget serves the whole application, while one made for a tab goes
    // first as long as that tab is current.
    CommandTable application;
    application.add(Command::Find, [&] { performed << "application"; });
    CommandTable reader(mainWindow().currentTab());
    reader.add(Command::Find, [&] { performed << "reader"; });
    reader.add(
        Command::BackToPreviousPage, [&] { performed << "back"; },
        [&] { return CommandState::enabledIf(canGoBack); });
    QString announced;
    announcements().subscribe(&mainWindow(), [&](const QString& message) { announced = message; });

    pressKey(Qt::Key_J, Qt::ControlModifier);
    EXPECT_EQ(announced, "Back to Page is not available now");
    canGoBack = true;
    pressKey(Qt::Key_J, Qt::ControlModifier);
    pressKey(Qt::Key_F, Qt::ControlModifier);
    perform(Command::ShowLibrary);
    // The reader's tab is no longer current and the application has no such command, so this press
    // adds nothing. The next one falls through to the application's Find.
    pressKey(Qt::Key_J, Qt::ControlModifier);
    pressKey(Qt::Key_F, Qt::ControlModifier);
    EXPECT_THAT(performed, ElementsAre("back", "reader", "application"));
}

TEST_F(MenusTest, OnAHebrewKeyboardShiftIsNotForgotten)
{
    QAction* meant = item(Command::ShowSearchPanel);
    QSignalSpy triggered(meant, &QAction::triggered);
    // Both actions are sent an event marked as ambiguous, by its last argument. Whichever of them
    // gets it, the meant one must be triggered, hence two signals for two events.
    for (QAction* taken : {meant, item(Command::Find)}) { // Qt takes turns
        // A disabled action would not be triggered, whatever the event.
        meant->setEnabled(true);
        QShortcutEvent event(taken->shortcut(), 0, true);
        QApplication::sendEvent(taken, &event);
    }
    EXPECT_EQ(triggered.size(), 2);
}

TEST_F(MenusTest, AShortcutClosesAPopupThatLiesOverItsTab)
{
    signIn();
    int searches = 0;
    CommandTable library(mainWindow().currentTab());
    library.add(Command::Find, [&] { ++searches; });

    auto* popup = new PopupWindows(new SingleButtonViewController("Delete"),
                                   {.title = "Options", .sourceView = &mainWindow()});
    auto* submenu = new QWidget;
    (new QVBoxLayout(submenu))->addWidget(new SingleButtonViewController("Choose a Deck"));
    KeyboardAccess::shared().enabled.set(true); // as after Tab
    popup->show();
    popup->openChildWindow(submenu, nullptr, {});
    // A plain key leaves the popups open. The shortcut below has to close the popup and its
    // submenu and still reach the tab.
    pressKey(Qt::Key_C);
    EXPECT_TRUE(isShowing("Choose a Deck"));
    pressKey(Qt::Key_F, Qt::ControlModifier);
    EXPECT_EQ(searches, 1);
    EXPECT_FALSE(isShowing("Choose a Deck"));
    EXPECT_FALSE(isShowing("Delete"));
}

TEST_F(MenusTest, TheEditMenuWorksOnTheFocusedControl)
{
    addTitles({"tides"});
    signIn();
    EXPECT_FALSE(item(Command::Paste)->isEnabled());

    open({"tides"});
    // The reader in these tests is a line edit that holds the title's id, which gives the edit
    // commands something to work on.
    const auto* field = static_cast<QLineEdit*>(mainWindow().currentTab());
    EXPECT_FALSE(item(Command::Undo)->isEnabled());
    item(Command::SelectAll)->trigger();
    pressKey(Qt::Key_E, Qt::AltModifier);
    // Cuts the selected text by the letter in the open menu. The clipboard then holds the title,
    // and the emptied field has nothing left to copy until Undo brings the text back.
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_T);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "tides");
    EXPECT_FALSE(item(Command::Copy)->isEnabled());
    item(Command::Undo)->trigger();
    EXPECT_EQ(field->text(), "tides");
}

TEST_F(MenusTest, ChoicesAreAppliedAndOutlastTheRun)
{
    QObject listener;
    QString announced;
    announcements().subscribe(&listener, [&](const QString& message) { announced = message; });
    // Confirming is on at first and opening in new windows is off, so one trigger of each turns it
    // the other way.
    item(Command::ToggleConfirmOnQuit)->trigger();
    EXPECT_TRUE(announced.endsWith(" off")) << announced.toStdString();
    item(Command::ToggleOpenBooksInNewWindow)->trigger();
    EXPECT_TRUE(announced.endsWith(" on")) << announced.toStdString();
    item(Command::SelectDarkAppearance)->trigger();
    EXPECT_TRUE(Appearance::shared().dark.value());
    // The number itself is checked, because a later run has to read what an earlier one stored.
    EXPECT_EQ(UserDefaults::value("Appearance"), 2);

    restart();
    EXPECT_FALSE(item(Command::ToggleConfirmOnQuit)->isChecked());
    EXPECT_TRUE(item(Command::ToggleOpenBooksInNewWindow)->isChecked());
    EXPECT_TRUE(item(Command::SelectDarkAppearance)->isChecked());

    // Changed behind the menu's back. The check marks must follow, with the old choice cleared.
    windows->appearance.set(Appearance::Preference::System);
    EXPECT_TRUE(item(Command::SelectAutoAppearance)->isChecked());
    EXPECT_FALSE(item(Command::SelectDarkAppearance)->isChecked());

    config.appearanceEnabled = false;
    restart();
    EXPECT_FALSE(item(Command::AppearanceMenu)->isVisible());
}

TEST_F(MenusTest, WhatNeedsAnAccountGoesWithIt)
{
    signIn();
    // The library is ended after the first round, so the same three commands are checked once with
    // an account and once without.
    for (const bool isSignedIn : {true, false}) {
        for (const Command command : {Command::Open, Command::OpenRecent, Command::OpenFavorite})
            EXPECT_EQ(item(command)->isEnabled(), isSignedIn);
        windows->endLibrary();
    }
}

TEST_F(MenusTest, TheRecentMenuKeepsTheLastTwentyInOrder)
{
    addTitles(numbered(1, 21));
    signIn();
    EXPECT_THAT(rowsOf(Command::OpenRecent), ElementsAre("[Open All]", "[Clear Menu]"));

    // Opening title-2 again moves it to the front instead of listing it twice. With title-21 down
    // to title-3 behind it that makes twenty, and title-1 drops out.
    open(numbered(1, 21) << "title-2");
    const QStringList expected = QStringList{"title-2"} << numbered(21, 3) << "Open All"
                                                        << "Clear Menu";
    EXPECT_EQ(rowsOf(Command::OpenRecent), expected);
    restart();
    EXPECT_EQ(rowsOf(Command::OpenRecent), expected);

    choose(Command::OpenRecent, "title-7");
    EXPECT_THAT(library.calls, ElementsAre("openBook title-7 ask"));
    choose(Command::OpenRecent, "Clear Menu");
    EXPECT_THAT(rowsOf(Command::OpenRecent), ElementsAre("[Open All]", "[Clear Menu]"));
}

TEST_F(MenusTest, TheFavoritesMenuShowsTheLastTwentyBackwards)
{
    addTitles(numbered(1, 25) << "Q&A");
    signIn();
    const BookList all = *library.unfilteredBooklist.value();
    // Of 25 favorites the menu shows the last twenty, newest first: title-25 down to title-6.
    library.favoritesBooklist.set(all.first(25));
    EXPECT_EQ(rowsOf(Command::OpenFavorite), numbered(25, 6) << "Open All");

    library.favoritesBooklist.set(all.last(2));
    // A single ampersand would mark the next character as the entry's letter, so the title's own
    // is doubled.
    EXPECT_EQ(rowsOf(Command::OpenFavorite).first(), "Q&&A");
    choose(Command::OpenFavorite, "Open All");
    // Open All follows the order of the menu, not that of the list, and uses the real id with one
    // ampersand.
    EXPECT_THAT(library.calls, ElementsAre("openBook Q&A ask", "openBook title-25 ask"));
}

} // namespace
