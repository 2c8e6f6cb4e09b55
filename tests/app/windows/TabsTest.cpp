/*
 * Tests how books, study screens, figures and utility windows are spread over tabs and windows,
 * what closing each of them takes along, and what a restart brings back. The fixture adds three
 * titles and signs in before each test. The tests then compare tab titles and the events recorded
 * for the readers, and count the requests to quit. Steps that take time, such as entering full
 * screen, happen as the scheduler is advanced. The placing of a saved window frame is tested
 * apart, with plain rectangles.
 */
#include "app/menus/MainMenu.h"
#include "app/windows/WindowManagerFixture.h"
#include "app/windows/WindowPosition.h"
#include "platform/Announcements.h"
#include "ui/sheets/Question.h"

#include "ui/sheets/Sheet.h"
#include <QApplication>
#include <QLineEdit>
#include <QScreen>
#include <QTabBar>
#include <QWindow>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Remembers the smallest width a widget is ever resized to, so that a narrow moment during a move
// is noticed even if the final width is right.
struct NarrowestWidth : QObject
{
    explicit NarrowestWidth(QWidget* widget) { widget->installEventFilter(this); }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::Resize)
            pixels = std::min(pixels, static_cast<QWidget*>(watched)->width());
        // The event is watched but not consumed, so the widget still lays itself out.
        return false;
    }

    // Starts at the largest size a widget can have, so the first resize replaces it.
    int pixels = QWIDGETSIZE_MAX;
};

class TabsTest : public WindowManagerFixture
{
protected:
    TabsTest()
    {
        addTitles({"tides", "bridges", "colour"});
        signIn();
    }

    // Sends the event to the native window's object, where the platform's own close request
    // arrives, and then lets the deferred work run.
    static void pressCloseButtonOf(QWidget& window)
    {
        QCloseEvent request;
        QCoreApplication::sendEvent(window.windowHandle(), &request);
        drainEvents();
    }

    QString currentTitle() const { return mainWindow().windowTitle(); }
};

TEST_F(TabsTest, AReaderWithTextThatCannotBeStoredClosesOnlyOnceThatIsGivenUp)
{
    addTitles({"tides"});
    open({"tides"});
    // Makes the reader ask before it closes, since closing would lose what was typed.
    canStoreTypedText = false;

    perform(Command::CloseAll);
    // The harmless choice has the focus, so Return must keep the reader open, even when the
    // command was to close everything.
    ASSERT_TRUE(waitUntil([] { return focusedName() == "Keep Editing"; }));
    pressKey(Qt::Key_Return);
    EXPECT_FALSE(isShowing("Discard It"));
    EXPECT_EQ(windows->openReaders().size(), 1);

    showAndActivate(mainWindow());
    perform(Command::Close);
    click("Discard It");
    EXPECT_TRUE(windows->openReaders().isEmpty());
}

TEST_F(TabsTest, ATitleHasOneStudyScreenWhichReturnsToItsReaderAndClosesWithIt)
{
    addTitles({"tides"});
    const BookViewModelPtr book = library.findBookViewModel("tides");
    // The second call must not add a second study screen. No reader was open before, yet one
    // stands behind the screen afterwards. The first tab, the library, is left out of the
    // comparison.
    for (int i = 0; i < 2; ++i)
        windows->openFlashcardReview(book, new QWidget);
    EXPECT_EQ(tabTitles(mainWindow()).mid(1), (QStringList{"Flashcards - tides", "tides"}));

    perform(Command::Close);
    EXPECT_EQ(tabTitles(mainWindow()).mid(1), QStringList{"tides"});
    EXPECT_TRUE(windows->openReaders().first().view->isVisible());

    windows->openFlashcardReview(book, new QWidget);
    // Closing the title takes its study screen along, and the library's tab is all that remains.
    windows->close(*book);
    EXPECT_EQ(tabTitles(mainWindow()).size(), 1);
}

TEST_F(TabsTest, FigureViewersOutliveTheirReaderButNotTheirTitleOrTheSignIn)
{
    open({"tides", "bridges"});
    const auto view = [&](const QString& id) {
        // A guarded pointer, as the viewer may be deleted when it closes. isOpen counts a deleted
        // viewer and a hidden one alike as closed.
        QPointer viewer = new QWidget;
        viewer->setWindowTitle("Figure of " + id);
        windows->openFigureViewer(library.findBookViewModel(id), viewer);
        return viewer;
    };
    const auto isOpen = [](const QPointer<QWidget>& viewer) { return viewer && viewer->isVisible(); };
    const QPointer first = view("tides"), second = view("tides"), other = view("bridges");
    EXPECT_EQ(first->window()->windowTitle(), "Figure of tides");
    EXPECT_NE(first->window(), second->window());

    const BookViewModelPtr tides = library.findBookViewModel("tides");
    // Closes the reader through the view model and leaves the figures open. Further down, closing
    // through the book itself ends the figures too.
    windows->close(*tides);
    EXPECT_TRUE(isOpen(first) && isOpen(second));
    // Tides is no longer in the library, so its figures go, while that of the remaining title
    // stays.
    library.unfilteredBooklist.set(BookList{library.findBookViewModel("bridges")});
    EXPECT_FALSE(isOpen(first) || isOpen(second));
    EXPECT_TRUE(isOpen(other));
    windows->close(*library.findBookViewModel("bridges")->book);
    EXPECT_FALSE(isOpen(other));

    windows->focusLibraryWindow();
    // Figures get windows of their own at first, so this turns the setting off and the next one
    // becomes a tab.
    perform(Command::ToggleOpenFigureViewersInNewWindow);
    view("bridges");
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home", "Figure of bridges"));
    windows->endLibrary();
    EXPECT_EQ(tabTitles(mainWindow()).size(), 1);
}

TEST_F(TabsTest, AFigureClosesOntoTheBookItWasOpenedFrom)
{
    open({"tides", "bridges", "colour"});
    // Brings the existing tab forward, so that the book to return to is not the one added last.
    open({"tides"});
    perform(Command::ToggleOpenFigureViewersInNewWindow);
    windows->openFigureViewer(library.findBookViewModel("tides"), new QWidget);
    perform(Command::Close);
    EXPECT_EQ(currentTitle(), "tides");

    // Now the reader is in another window, and closing the figure has to make that window active
    // again.
    perform(Command::MoveTabToNewWindow);
    windows->openFigureViewer(library.findBookViewModel("tides"), new QWidget);
    perform(Command::Close);
    EXPECT_TRUE(windowOf("tides")->isActiveWindow());
}

TEST_F(TabsTest, TitlesOpenAfterTheLibraryAndOnlyOnce)
{
    const auto* bar = mainWindow().findChild<QTabBar*>();
    EXPECT_FALSE(bar->isVisible());

    // A new tab goes directly behind the library, so the later title stands first. An id that the
    // library does not know opens nothing.
    open({"tides", "bridges", "unknown"});
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home", "bridges", "tides"));
    EXPECT_TRUE(bar->isVisible());
    saveSnapshots(mainWindow(), "tabs");

    windows->openBookAtLocationWithQuery(library.findBookViewModel("tides"), {}, "moon");
    // The open reader was moved to the search, not made a second time.
    EXPECT_THAT(readerEvents, ElementsAre("made tides", "made bridges", "moved tides"));
    EXPECT_EQ(lastRequest.panelType, TrailingPanelType::search);
    EXPECT_EQ(currentTitle(), "tides");
    EXPECT_EQ(QApplication::focusWidget(), mainWindow().currentTab());

    // A title that is listed but no longer on the device does not open.
    library.findBookViewModel("colour")->book->deleteFromDevice();
    open({"colour"});
    EXPECT_EQ(windowOf("colour"), nullptr);
}

TEST_F(TabsTest, KeysStepThroughAndCloseTabs)
{
    QObject listener;
    QString announced;
    announcements().subscribe(&listener, [&](const QString& message) { announced = message; });
    open({"tides", "bridges"});
    // From bridges, the second tab, this steps to tides, the last. The next step wraps round to
    // Home, and the step back wraps to tides again.
    pressKey(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(currentTitle(), "tides");
    EXPECT_EQ(announced, "tides");
    pressKey(Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(currentTitle(), "Home");
    pressKey(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(currentTitle(), "tides");

    pressKey(Qt::Key_W, Qt::ControlModifier);
    click("Close Tab");
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home"));
    EXPECT_EQ(quitRequests, 0);

    // With only the library left, the same key asks to quit instead of closing a tab.
    pressKey(Qt::Key_W, Qt::ControlModifier);
    EXPECT_EQ(quitRequests, 1);
}

TEST_F(TabsTest, TabsMoveOutAndMergeBack)
{
    open({"tides", "bridges", "colour"});
    EXPECT_FALSE(stateOf(Command::MergeAllWindows).enabled);
    // Follows the view itself, which keeps reporting its sizes while it changes windows.
    NarrowestWidth narrowest(mainWindow().currentTab());
    perform(Command::MoveTabToNewWindow);
    EXPECT_GT(narrowest.pixels, 700) << "a reader would have closed its panels";
    EXPECT_THAT(tabTitles(*windowOf("colour")), ElementsAre("colour"));
    // A tab that is alone in its window has nowhere to move to.
    EXPECT_FALSE(stateOf(Command::MoveTabToNewWindow).enabled);

    perform(Command::ShowLibrary);
    // With the library in front, the command moves the book tabs out together and the library
    // stays.
    perform(Command::MoveTabToNewWindow);
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home"));
    EXPECT_THAT(tabTitles(*windowOf("tides")), ElementsAre("bridges", "tides"));

    open({"colour"});
    // The guarded pointer turns null once the merge has deleted the window that lost its last tab.
    const QPointer emptied = windowOf("colour");
    perform(Command::MergeAllWindows);
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home", "colour", "bridges", "tides"));
    EXPECT_EQ(currentTitle(), "colour");
    EXPECT_EQ(emptied, nullptr);
}

TEST_F(TabsTest, WhoeverWritesInATabThatMovesGoesOnWriting)
{
    open({"tides", "bridges"});
    auto* field = new QLineEdit(mainWindow().currentTab());
    field->show();
    field->setFocus();
    // One letter is typed after moving out and one after merging back. Both reach the field only
    // if the focus moves with the tab each time.
    for (const Command command : {Command::MoveTabToNewWindow, Command::MergeAllWindows}) {
        perform(command);
        pressKey(Qt::Key_A);
    }
    EXPECT_EQ(field->text(), "aa");
}

TEST_F(TabsTest, TheCloseButtonQuitsOnlyWhereTheLibraryIs)
{
    open({"tides"});
    // Turned on after the first title was opened, so tides shares the library's window and bridges
    // gets one of its own.
    perform(Command::ToggleOpenBooksInNewWindow);
    open({"bridges"});
    ASSERT_NE(windowOf("bridges"), &mainWindow());

    pressCloseButtonOf(*windowOf("bridges"));
    EXPECT_EQ(readerEvents.last(), "closed bridges");
    EXPECT_EQ(quitRequests, 0);

    // Closing the library's window is a request to quit. Until that is granted, the window and its
    // tabs stay as they are.
    pressCloseButtonOf(mainWindow());
    EXPECT_EQ(quitRequests, 1);
    EXPECT_TRUE(mainWindow().isVisible());
    EXPECT_EQ(windowOf("tides"), &mainWindow());
}

TEST_F(TabsTest, ASheetBringsItsTabForward)
{
    open({"tides"});
    askQuestion(libraryView, {.title = "Library", .question = "Go on?", .trueChoice = "Yes"});
    drainEvents();
    EXPECT_EQ(currentTitle(), "Home");
}

TEST_F(TabsTest, ANewWindowJoinsAFullScreenOne)
{
    windows->openBooksInNewWindow.set(true);
    pressKey(Qt::Key_F11);
    drainEvents();
    // In full screen the menu bar lies above the upper edge, so even its bottom is negative.
    EXPECT_LT(mainWindow().mainMenu().geometry().bottom(), 0);

    open({"tides"});
    // The main window first leaves full screen, with the new window still hidden. It has returned
    // to full screen with the new window showing after 1400 ms, and 1200 ms later the new window
    // is full screen itself.
    EXPECT_FALSE(mainWindow().isFullScreen());
    EXPECT_EQ(mainWindow().mainMenu().y(), 0);
    EXPECT_FALSE(windowOf("tides")->isVisible());
    scheduler.advance(1400ms);
    EXPECT_TRUE(mainWindow().isFullScreen() && windowOf("tides")->isVisible());
    scheduler.advance(1200ms);
    EXPECT_TRUE(windowOf("tides")->isFullScreen());

    drainEvents();
    pressKey(Qt::Key_F11);
    EXPECT_FALSE(windowOf("tides")->isFullScreen());
}

TEST_F(TabsTest, OpenTitlesReturnWithTheFocusedOneInFront)
{
    open({"tides", "bridges", "colour"});
    // Closes colour, the tab in front, which must therefore not come back after the restart.
    perform(Command::Close);
    open({"tides"});

    restart();
    // The title in front is made at once and the other one is delayed. With the library in front,
    // as in the next restart, both are delayed.
    EXPECT_THAT(readerEvents, ElementsAre("made tides", "made bridges delayed"));
    EXPECT_EQ(currentTitle(), "tides");

    perform(Command::ShowLibrary);
    restart();
    EXPECT_THAT(readerEvents, ElementsAre("made tides delayed", "made bridges delayed"));
    EXPECT_EQ(currentTitle(), "Home");

    // Closing everything also empties what the next run would open.
    perform(Command::CloseAll);
    EXPECT_FALSE(stateOf(Command::CloseAll).enabled);
    restart();
    EXPECT_THAT(readerEvents, IsEmpty());
}

TEST_F(TabsTest, ATitleThatLeavesTheLibraryOrTheDeviceIsClosed)
{
    const auto isToldOfTides = [] {
        return isShowing("The library service no longer offers tides to you. Your highlights and notes are "
                         "kept, in case that changes.");
    };
    open({"tides", "bridges", "colour"});
    library.findBookViewModel("bridges")->book->deleteFromDevice();
    const BookList all = *library.unfilteredBooklist.value();
    // Leaves out the first title, tides. Both lost titles are closed, but the message is expected
    // for the one the service withdrew.
    library.unfilteredBooklist.set(all.mid(1));
    EXPECT_THAT(tabTitles(mainWindow()), ElementsAre("Home", "colour"));
    EXPECT_TRUE(waitUntil(isToldOfTides));

    // The message goes away by itself once the title is offered again.
    library.unfilteredBooklist.set(all);
    EXPECT_TRUE(waitUntil([&] { return !isToldOfTides(); }));
}

TEST_F(TabsTest, UtilityWindowsOpenOnceAndCloseWithEscape)
{
    const auto openAbout = [this] {
        return windows->openUtilityWindow(UtilityWindow::About, [] { return new QLineEdit; });
    };
    const QPointer about = openAbout();
    // The second call must return the widget that is already open.
    EXPECT_EQ(openAbout(), about);
    EXPECT_EQ(about->window()->windowTitle(), "About Pellora");

    ASSERT_TRUE(waitUntil([&] { return about->isActiveWindow(); }));
    pressKey(Qt::Key_Escape);
    drainEvents();
    // Escape deletes the content and does not merely hide it, so the next call has to make a new
    // one.
    EXPECT_EQ(about, nullptr);
    EXPECT_TRUE(openAbout()->isVisible());
}

TEST_F(TabsTest, AMoveSurvivesARestartAndFullScreenDoesNot)
{
    // Chosen to fit the screen, with 20 pixels free on either side, so that a restart has no
    // reason to correct it.
    mainWindow().setGeometry(20, 40, mainWindow().screen()->size().width() - 40, 520);
    drainEvents();
    const QRect moved = mainWindow().geometry();
    restart();
    EXPECT_EQ(mainWindow().geometry(), moved);

    perform(Command::ToggleFullScreen);
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(mainWindow().isFullScreen());
    perform(Command::ToggleFullScreen);
    scheduler.advance(5s);
    windows->endLibrary();
    // The small size belongs to the time without an account. Although five seconds pass with it,
    // the next sign-in must bring back the geometry from before, and without full screen.
    windows->setWindowSizeCentered(400, 300);
    scheduler.advance(5s);
    EXPECT_EQ(mainWindow().size(), QSize(400, 300));

    signIn();
    EXPECT_FALSE(mainWindow().isFullScreen());
    EXPECT_EQ(mainWindow().geometry(), moved);
}

TEST(WindowPositionTest, KeepsTheFrameOnItsScreen)
{
    const QRect first(0, 0, 1440, 900);
    const QRect second(1440, 200, 1440, 900);
    const struct
    {
        // Without a saved frame the window takes nine tenths of the screen, centered: 1440 by 900
        // leaves margins of 72 and 45. In the last case 700 by 420 is raised to 850 by 500, and as
        // 700 + 850 would pass the right edge at 1440, the left edge moves to 590.
        QRect saved, screen, expected;
    } cases[] = {
        {{}, first, {72, 45, 1296, 810}},
        {{}, second, {1512, 245, 1296, 810}},
        {{}, {0, 0, 720, 450}, {0, 0, 720, 450}}, // at twice the text size
        {{100, 50, 1200, 800}, first, {100, 50, 1200, 800}},
        {{100, 50, 1600, 800}, first, {0, 50, 1440, 800}},
        {{100, 200, 1200, 800}, first, {100, 0, 1200, 900}},
        {{-3000, -3000, 1200, 800}, second, {1440, 200, 1200, 800}},
        {{5000, 5000, 1200, 800}, first, first},
        {{700, 20, 700, 420}, first, {590, 20, 850, 500}}, // from a run at twice the text size
    };
    for (const auto& [saved, screen, expected] : cases)
        EXPECT_EQ(WindowPosition::frameOnScreen(saved, screen), expected);
}

TEST_F(TabsTest, AMaximizedWindowComesBackSoAndKeepsItsPlainSize)
{
    const QSize plain = mainWindow().size();
    mainWindow().showMaximized();
    drainEvents();
    scheduler.advance(5s);
    restart();
    EXPECT_TRUE(mainWindow().isMaximized());
    // The size the window returns to when it is no longer maximized must not have been overwritten
    // by the maximized one.
    EXPECT_EQ(mainWindow().normalGeometry().size(), plain);
}

TEST_F(TabsTest, WithSettingsInFrontAQuestionGoesToTheLibrarysWindow)
{
    windows->openBooksInNewWindow.set(true);
    addTitles({"tides", "bridges"});
    open({"tides", "bridges"});
    showAndActivate(
        *windows->openUtilityWindow(UtilityWindow::Settings, [] { return new QLineEdit; })->window());
    // No view is given and the active window is a utility window, so the library's window is
    // chosen, though both readers have windows of their own.
    EXPECT_EQ(Sheet::viewFor(nullptr), &mainWindow());
}

} // namespace
