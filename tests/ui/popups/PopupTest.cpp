/*
 * Tests what appears above a window: menus, submenus, popovers, toasts, sliding panels and tips.
 * The fixture shows a window with one button, and openMenu() opens a menu below that button and
 * counts its closing. Popups close and are deleted partly through posted events, so tests call
 * drainEvents() before they look at the result. Timed behaviour depends on the manual clock. Many
 * tests send presses straight to the open menu, in its own coordinates, even when the place lies
 * outside it, as happens with a popup that holds the mouse.
 */
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/containers/NoScrollStackViewController.h"
#include "ui/images/BasicImageView.h"
#include "ui/popups/PassPressOn.h"
#include "ui/popups/Popovers.h"
#include "ui/popups/PopupHeaderViewController.h"
#include "ui/popups/PopupPanelViewController.h"
#include "ui/popups/PopupToastViewController.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/SingleButtonViewController.h"
#include "ui/popups/SliderTooltipViewController.h"
#include "ui/popups/TipBar.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Driving.h"

#include <QDialog>
#include <QMenuBar>
#include <QScrollArea>
#include <QSignalSpy>
#include <QTest>
#include <QWindow>
#include <gtest/gtest.h>

namespace {

QWidget* menuOf(const QStringList& titles)
{
    auto* menu = new NoScrollStackViewController;
    for (const QString& title : titles)
        menu->addItem(new SingleButtonViewController(title));
    return menu;
}

// Searches depth first, the children before the node itself. The root must not be null.
bool isInAccessibleTree(const QAccessibleInterface* root, const QString& name)
{
    for (int index = 0; index < root->childCount(); ++index) {
        if (isInAccessibleTree(root->child(index), name))
            return true;
    }
    return root->text(QAccessible::Name) == name;
}

class Popups : public testing::Test
{
protected:
    void SetUp() override
    {
        window.setGeometry(20, 20, 700, 500);
        button->setGeometry(300, 10, 80, 32);
        showAndActivate(window);
        // Makes the mouse the last input, so tests begin in the state in which the focus is not
        // drawn. The first menu test relies on this.
        QTest::mouseClick(&window, Qt::LeftButton);
    }

    // The guarded pointer turns null once the popup is deleted, which lets tests tell a closed
    // popup from one that is gone.
    QPointer<PopupWindows> openMenu()
    {
        auto* popup =
            new PopupWindows(menuOf({"Print", "Help"}), {.title = "Options", .tint = {.button = button}});
        QObject::connect(popup, &Popup::popupsWillClose, [this] { ++closings; });
        popup->showBelowSource();
        drainEvents();
        return popup;
    }

    ManualScheduler time;
    AnnouncementRecorder announced;
    int closings = 0;
    QWidget window;
    BasicButton* button = new BasicButton("More", &window);
};

} // namespace

TEST(ScreenFitting, KeepsRectanglesWithinAScreenThatIsNotAtTheOrigin)
{
    const QRect screen(-1440, -100, 1440, 900);
    // This screen covers x from -1440 up to 0 and y from -100 up to 800. The first rectangle moves
    // to its corner. The second would reach 200 and 950, so it moves back to x = -300 and y = 600.
    EXPECT_EQ(fitRectOnMainScreen({-1500, -120, 300, 200}, screen), QRect(-1440, -100, 300, 200));
    EXPECT_EQ(fitRectOnMainScreen({-100, 750, 300, 200}, screen), QRect(-300, 600, 300, 200));
    EXPECT_EQ(fitRectOnMainScreen({0, 0, 2000, 1000}, screen), screen);
    // An empty screen gives nothing to fit into, so the rectangle stays as it is.
    EXPECT_EQ(fitRectOnMainScreen({5, 5, 9, 9}, {}), QRect(5, 5, 9, 9));

    // Starting at -100, the rectangle would end at 200, beyond the edge at 0. It is put with its
    // right side at -400 instead, which gives x = -700. The one that starts at -300 ends exactly
    // at 0 and may stay.
    const FittedRect flipped = fitRectOnMainScreenLeftOf({-100, 0, 300, 200}, -400, screen);
    EXPECT_EQ(flipped.rect, QRect(-700, 0, 300, 200));
    EXPECT_FALSE(flipped.keptSide);
    EXPECT_TRUE(fitRectOnMainScreenLeftOf({-300, 0, 300, 200}, -400, screen).keptSide);
}

TEST_F(Popups, AMenuIsWorkedByKeyboardAndTintsItsButtonMeanwhile)
{
    const auto popup = openMenu();
    EXPECT_EQ(announced.last(), ""); // the focus is in it, which a screen reader says
    EXPECT_TRUE(isInAccessibleTree(QAccessible::queryAccessibleInterface(&window), "Help"));
    // The tint lasts as long as the menu: the end of the test finds the button without a colour
    // again.
    EXPECT_EQ(button->imageColor(), Colors::PaletteBrandPrimary);
    EXPECT_EQ(focusedName(), "") << "nothing shows the focus after a click";
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "Print");
    QWidget* other = findNamed("Help", popup);
    // Taken before the pointer arrives, to compare with the same row under the pointer while the
    // keyboard is in use.
    const QImage unchosen = other->grab().toImage();
    hover(other);
    EXPECT_EQ(other->grab().toImage(), unchosen) << "a resting pointer makes it look chosen";
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "Help");
    pressKey(Qt::Key_Up);
    EXPECT_EQ(focusedName(), "Print");

    pressKey(Qt::Key_Escape);
    drainEvents();
    EXPECT_EQ(closings, 1);
    EXPECT_FALSE(popup);
    EXPECT_FALSE(button->imageColor());
}

TEST_F(Popups, ClosesAtAClickElsewhereAndWithItsSource)
{
    const QPoint elsewhere(-20, -20);
    const auto menu = openMenu();
    // Opening by a double click leaves its second half to arrive at the menu, outside its area.
    // That must not close it, whereas the plain press below must.
    QMouseEvent endOfDoubleClick(QEvent::MouseButtonDblClick, elsewhere, menu->mapToGlobal(elsewhere),
                                 Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(menu, &endOfDoubleClick);
    EXPECT_EQ(closings, 0);
    QTest::mousePress(menu, Qt::LeftButton, {}, elsewhere);
    drainEvents(); // the press goes on to the window
    EXPECT_EQ(closings, 1);

    openMenu();
    button->hide();
    drainEvents();
    EXPECT_EQ(closings, 2);

    button->show();
    const auto popup = openMenu();
    // Deleting the button is harder than hiding it: the popup still has to close, report it once
    // and delete itself, with its source already gone.
    delete button;
    drainEvents();
    EXPECT_EQ(closings, 3);
    EXPECT_FALSE(popup);
}

TEST_F(Popups, ASlowDoubleClickOnItsButtonLeavesAMenuOpen)
{
    const auto menu = openMenu();
    // The menu receives the press although it falls on the button, so the place is converted to
    // menu coordinates.
    const QPoint onButton = menu->mapFromGlobal(button->mapToGlobal(QPoint(5, 5)));
    QTest::mousePress(menu, Qt::LeftButton, {}, onButton);
    EXPECT_TRUE(menu->isOpen());
    // Within the interval a press on the button counts as the rest of a double click and is
    // ignored. Once the interval has passed, the same press closes the menu.
    time.advance(CountedClick::interval());
    QTest::mousePress(menu, Qt::LeftButton, {}, onButton);
    EXPECT_FALSE(menu->isOpen());
}

struct PressRecorder : QObject
{
    QList<quint64> times;

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::MouseButtonPress)
            times << static_cast<QMouseEvent*>(event)->timestamp();
        // False lets the event go on, so recording does not change what the window does.
        return false;
    }
};

TEST_F(Popups, TheClickThatClosesAMenuOfTheMenuBarCountsToo)
{
    letQtsPopupsPassPressesOn();
    QMenuBar bar(&window);
    bar.resize(200, 30);
    bar.show();
    QMenu* menu = bar.addMenu("File");
    menu->addAction("Open");
    PressRecorder recorder;
    window.windowHandle()->installEventFilter(&recorder);
    // The first round presses on the menu bar, and the check at the start of the second shows that
    // this press was not repeated to the window. The second round presses on the button, which
    // must end up held down.
    for (const QWidget* target : {static_cast<QWidget*>(&bar), static_cast<QWidget*>(button)}) {
        EXPECT_THAT(recorder.times, testing::IsEmpty());
        menu->popup(window.mapToGlobal(QPoint(10, 40)));
        QTest::mousePress(menu, Qt::LeftButton, {}, menu->mapFromGlobal(target->mapToGlobal(QPoint(5, 5))));
        drainEvents();
        EXPECT_FALSE(menu->isVisible());
    }
    EXPECT_TRUE(button->isDown());
}

TEST_F(Popups, TheClickThatClosesAMenuCountsWhereItFallsButForItsButton)
{
    PressRecorder recorder;
    window.windowHandle()->installEventFilter(&recorder);
    auto* other = new BasicButton("Other", &window);
    other->setGeometry(100, 300, 80, 32);
    other->show();
    QStringList presses;
    const auto clickOn = [&](BasicButton* target) {
        const QPointer<PopupWindows> menu = openMenu();
        const QPoint place = target->mapToGlobal(target->rect().center());
        QMouseEvent press(QEvent::MouseButtonPress, menu->mapFromGlobal(place), place, Qt::LeftButton,
                          Qt::LeftButton, {});
        // A recognisable time, so the check at the end can tell that the press passed on is the
        // original one and not a fresh one with its own time.
        press.setTimestamp(12);
        QCoreApplication::sendEvent(menu, &press); // as on X11, where the desktop repeats no press
        drainEvents();
        // Read before the release, because a button is down only while the press lasts.
        if (target->isDown())
            presses << target->title();
        QTest::mouseRelease(target, Qt::LeftButton);
    };
    QDialog player(&window);
    auto* play = new BasicButton("Play", &player);
    // The dialog is placed exactly over "Other", so a press there has to reach the window on top
    // and not the button beneath.
    player.setGeometry({window.mapToGlobal(other->pos()), QSize(200, 100)});
    clickOn(other);
    clickOn(button);
    player.show();
    clickOn(play);
    EXPECT_EQ(presses, QStringList({"Other", "Play"}));
    // Of three presses one reaches the window. The one on the menu's own button only closes the
    // menu, and the one on "Play" goes to the dialog.
    EXPECT_EQ(recorder.times, QList<quint64>{12}) << "a page counts clicks by their times";
}

TEST_F(Popups, AQuickTapThatClosesAMenuLeavesNoButtonDown)
{
    auto* other = new BasicButton("Other", &window);
    other->setGeometry(100, 300, 80, 32);
    other->show();
    const QSignalSpy clicks(other, &BasicButton::pressed);
    const QPoint place = other->geometry().center();
    // The release may come to the window before the press has been passed on, or to the menu after
    // that. Both orders must give one full click and leave the button up.
    for (const bool isReleasedAtMenu : {false, true}) {
        const auto menu = openMenu();
        const QPoint placeInMenu = menu->mapFromGlobal(window.mapToGlobal(place));
        QTest::mousePress(menu, Qt::LeftButton, {}, placeInMenu);
        if (isReleasedAtMenu) {
            drainEvents();
            // After the events have run, the closed menu must still have its native window, since
            // the second order delivers the release there.
            ASSERT_TRUE(menu && menu->windowHandle()->handle()) << "the release would be lost";
            QTest::mouseRelease(menu->windowHandle(), Qt::LeftButton, {}, placeInMenu);
        } else {
            QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, place);
        }
        drainEvents();
        EXPECT_FALSE(other->isDown());
        EXPECT_FALSE(menu);
        time.advance(10s);
    }
    EXPECT_EQ(clicks.size(), 2);
}

TEST_F(Popups, ClosesAtATurnOfTheWheelElsewhere)
{
    const auto popup = openMenu();
    const auto turnWheelAt = [&](QPointF place) {
        QWheelEvent turn(place, popup->mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(popup, &turn);
    };
    // A turn inside the menu leaves it open; the one 20 to the left of it closes it.
    turnWheelAt({10, 10});
    ASSERT_EQ(closings, 0);
    turnWheelAt({-20, 10});
    EXPECT_EQ(closings, 1);
}

TEST_F(Popups, AViewThatIsBeingDestroyedHearsNothingOfItsPopup)
{
    auto* card = new QWidget(&window);
    button->setParent(card);
    card->show();
    // The card is the receiver here. QWidget destroys its children before QObject drops the
    // connections, so a popup that reported at once when its button went would still call this
    // handler on a half-destroyed card. The fixture's own handler must nevertheless hear of the
    // closing.
    QObject::connect(openMenu(), &Popup::popupsWillClose, card, [] { FAIL(); });
    delete card;
    drainEvents();
    EXPECT_EQ(closings, 1);
}

TEST_F(Popups, AQuestionAskedFromAMenuOutlivesIt)
{
    const auto popup = openMenu();
    // The question is asked from the menu's content, so it must not be destroyed along with it
    // when the menu closes.
    askQuestion(popup->viewController(), {.title = "Remove?", .trueChoice = "Remove"});
    popup->closePopup();
    drainEvents();
    EXPECT_TRUE(isShowing("Remove"));
}

TEST_F(Popups, ASubmenuOpensToTheLeftAtTheScreensEdge)
{
    const auto popup = openMenu();
    // The result tells whether the submenu could open on the right. At the screen's right edge it
    // is false, and the submenu ends where the menu begins.
    EXPECT_TRUE(popup->openChildWindow(menuOf({"Right"}), nullptr, popup->geometry().topRight()));

    popup->show(mainScreenRect().topRight());
    EXPECT_FALSE(popup->openChildWindow(menuOf({"Left"}), nullptr, popup->geometry().topRight()));
    // QRect::right() is the last column inside the rectangle, so the edges touch when it is one
    // less than the menu's x.
    EXPECT_EQ(popup->childWin()->geometry().right() + 1, popup->x());
    EXPECT_FALSE(isShowing("Right"));

    // Escape closes the innermost popup and leaves its parent open.
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(popup->childWin());
    EXPECT_TRUE(popup->isOpen());
}

TEST_F(Popups, TabLeavesASubmenuOfOneRowForTheMenu)
{
    const auto popup = openMenu();
    pressKey(Qt::Key_Down);
    popup->openChildWindow(menuOf({"Terms"}), nullptr, popup->geometry().topRight());
    drainEvents();
    // With a single row there is nowhere to go inside the submenu, so Tab closes it and the focus
    // returns to the menu.
    pressKey(Qt::Key_Tab);
    EXPECT_FALSE(popup->childWin());
    EXPECT_TRUE(popup->isOpen() && popup->isAncestorOf(QApplication::focusWidget()));
}

TEST_F(Popups, APopoverFollowsItsTargetAndFlipsWithoutRoom)
{
    auto* tooltip = new SliderTooltipViewController;
    EXPECT_EQ(tooltip->setText(QString(300, 'W')), 600);
    // Replaces the very long text, which was there just to check the value returned for it.
    tooltip->setText("Page 12");
    auto* popover = new Popovers(tooltip, {.title = "Place",
                                           .style = PopoversStyle::AppDefined,
                                           .sourceView = button,
                                           .preferredEdge = Qt::TopEdge});
    popover->show();
    drainEvents();
    EXPECT_EQ(announced.last(), "Place popup opened");
    // The button is 10 from the window's top, so there is no room above and the popover goes below
    // despite the preferred edge. Moved down to 400, the button leaves enough room above.
    EXPECT_GT(popover->y(), button->geometry().bottom());

    button->move(300, 400);
    // The rectangle is relative to the button, so the popover has to be centred on 300 + 70 = 370.
    popover->show(QRect(70, 0, 1, 32));
    EXPECT_EQ(popover->geometry().bottom() + 1, 400);
    EXPECT_NEAR(popover->geometry().center().x(), 370, 1);
}

TEST_F(Popups, AToastStaysInItsCornerUntilAnsweredOrReplaced)
{
    PopupToastViewController toasts;
    EventStream<QPixmap> cover;
    int renewals = 0;
    // A toast gives way to controls, so the fixture's button is hidden to leave the corner free.
    button->hide();
    toasts.showMessage({.message = "First", .firstTitle = "Close"});
    toasts.showMessage({.message = "Second",
                        .firstTitle = "Close",
                        .secondTitle = "Renew",
                        .cover = cover,
                        .secondAction = [&] { ++renewals; }});
    QPixmap red(30, 40);
    red.fill(Qt::red);
    // The picture arrives after the toast is already open, so the toast has to take it up when it
    // comes.
    cover.send(red);
    window.resize(780, 500);
    time.advance(1h);

    EXPECT_FALSE(isShowing("First"));
    const PopupWindows* toast = toasts.currentPopup();
    // The last column inside is 771 of 0 to 779, which leaves 8 free on the right, the same as at
    // the top.
    EXPECT_EQ(toast->geometry().topRight(), QPoint(780 - 9, 8));
    EXPECT_FALSE(toast->findChild<BasicImageView*>()->image().isNull());
    EXPECT_GE(findNamed("Close")->width(), 120);

    click("Renew");
    EXPECT_EQ(renewals, 1);
    EXPECT_FALSE(toasts.currentPopup());
}

TEST_F(Popups, ToastsOfSeveralOwnersLineUpAndCloseUp)
{
    PopupToastViewController first;
    PopupToastViewController second;
    first.showMessage({.message = "First", .firstTitle = "Close"});
    second.showMessage({.message = "Second", .firstTitle = "Close"});
    window.resize(780, 500);
    const QRect corner = first.currentPopup()->geometry();
    EXPECT_GT(second.currentPopup()->y(), corner.bottom());

    first.closePopup();
    // The second toast must take over the first one's exact place; with texts and buttons of one
    // line each, the size matches too.
    EXPECT_EQ(second.currentPopup()->geometry(), corner);
}

TEST_F(Popups, AToastKeepsClearOfControlsAlsoOfThoseThatComeLater)
{
    const auto addButton = [&](int y, QWidget* parent = nullptr) {
        auto* added = new BasicButton("Tool", BasicButton::Look::Plain, parent ? parent : &window);
        added->setGeometry(window.width() - 80, y, 64, 32);
        added->show();
        return added;
    };
    button->hide();
    const QWidget* inToolbar = addButton(8);
    PopupToastViewController toasts;
    toasts.showMessage({.message = "Notice", .firstTitle = "Close"});
    const PopupWindows* toast = toasts.currentPopup();
    // The tool ends at row 39. With 16 free rows, 40 to 55, the toast starts at 56.
    EXPECT_EQ(toast->y(), inToolbar->geometry().bottom() + 17);

    // Waits while moving the clock in steps of a second, since the toast notices new controls with
    // a delay. The control's position is converted to the window, because it may lie inside a
    // scrolled page.
    const auto givesWayTo = [&](const QWidget* control) {
        return waitUntil([&] {
            time.advance(1s);
            return toast->y() > control->mapTo(&window, control->rect().bottomLeft()).y();
        });
    };
    drainEvents();
    QScrollArea page(&window);
    page.setGeometry(0, inToolbar->geometry().bottom(), window.width(), 400);
    page.setWidget(new QWidget);
    page.widget()->resize(page.size());
    const QWidget* inPage = addButton(32, page.widget());
    page.show();
    EXPECT_TRUE(givesWayTo(inPage));
    // This button is put on top of the toast where it is now, so the toast has to move down once
    // more.
    EXPECT_TRUE(givesWayTo(addButton(toast->y() + 8)));
}

TEST_F(Popups, PagesSlideInAndOutOfAPanel)
{
    PopupPanelViewController panel(&window);
    panel.resizeToContent(252, 186);
    panel.show();
    QWidget* root = menuOf({"Add to Flashcard"});
    panel.setRootPanel(root);
    // The panel adds 5 on each side of its content: 252 + 10 by 186 + 10.
    EXPECT_EQ(panel.size(), QSize(262, 196));
    // The root page cannot be popped, and the result says so.
    EXPECT_FALSE(panel.popPanel(true));

    const QPointer header = new PopupHeaderViewController("Decks");
    QObject::connect(header, &PopupHeaderViewController::ascend, [&] { panel.popPanel(true); });
    panel.pushPanel(header, true);
    header->headerLeadingButton()->setFocus();
    time.advance(256ms);
    // Halfway through, the new page is still half of the content's width, 126, from its place.
    EXPECT_NEAR(header->x(), 126, 10);
    time.advance(744ms);
    EXPECT_FALSE(root->isVisible());
    EXPECT_EQ(focusedName(), "Back");

    pressKey(Qt::Key_Space);
    time.advance(500ms);
    drainEvents();
    EXPECT_EQ(panel.panelPopped.value(), 2);
    // A popped page is deleted by the panel, and the focus goes back to the page beneath.
    EXPECT_FALSE(header);
    EXPECT_EQ(focusedName(), "Add to Flashcard");

    panel.pushPanel(menuOf({"Overtaken"}), true);
    // Pops without animation while the page is still sliding in. The slide must not go on
    // afterwards and leave the root page shifted or hidden.
    panel.popPanel(false);
    time.advance(1s);
    EXPECT_EQ(root->pos(), QPoint());
    EXPECT_TRUE(root->isVisible());
}

TEST_F(Popups, ATipLeavesTheKeyboardAndGoesAtAPressThatGoesOnWorking)
{
    auto* bar = new TipBar(&window);
    bar->setGeometry(0, 100, 700, 48);
    bar->show();
    button->setFocus();
    int presses = 0;
    QObject::connect(button, &BasicButton::pressed, [&] { ++presses; });

    bar->showTip({.title = "Welcome", .text = "Press F1 for help."});
    // The tip is announced because the focus stays where it was and so would not lead a screen
    // reader to it.
    EXPECT_EQ(announced.last(), "Welcome Press F1 for help.");
    EXPECT_EQ(focusedName(), "More");
    // One press does two things: it closes the tip and still works the button.
    click("More");
    EXPECT_EQ(presses, 1);
    EXPECT_FALSE(isShowing("Welcome"));
}

TEST_F(Popups, TipsComeOneAtATimeWithARestBetweenThem)
{
    auto* bar = new TipBar(&window);
    bar->setGeometry(0, 100, 700, 48);
    bar->show();
    const auto shown = bar->showTip({.title = "First"});
    // Waits for the moment when another tip may be shown. An open tip holds it back however long
    // it stays, and after closing the wait ends somewhere between 2 and 7 seconds.
    const Job<> turn = untilTipIsWelcome(&window);
    time.advance(1min);
    EXPECT_TRUE(turn.isRunning());
    shown->close();
    time.advance(2s);
    EXPECT_TRUE(turn.isRunning());
    time.advance(5s);
    EXPECT_FALSE(turn.isRunning());
}

TEST_F(Popups, ANarrowBarCutsATipsTextAndNotItsButtons)
{
    auto* bar = new TipBar(&window);
    bar->setGeometry(0, 100, 180, 48);
    bar->show();
    bar->showTip({.text = QString("The Living Planet has expired. ").repeated(4),
                  .choices = {{"Close"}, {"Renew"}},
                  .hasCloseButton = false,
                  .awaitsAnswer = true});
    drainEvents();
    for (const char* choice : {"Close", "Renew"}) {
        const QWidget* button = findNamed(choice, bar);
        // Comparing with the size hint catches both a button cut off at the edge and one squeezed
        // to fit. The text, repeated four times, is what has to give way in a bar 180 wide.
        EXPECT_EQ(button->visibleRegion().boundingRect().size(), button->sizeHint()) << choice;
    }
}

TEST_F(Popups, ANarrowBarLeavesOutWhatATipCanSpareBeforeItsWordsAreCut)
{
    auto* bar = new TipBar(&window);
    bar->setGeometry(0, 100, 700, 48);
    bar->show();
    bar->showTip({.title = "Library Update Complete",
                  .text = "Your book list has been updated",
                  .choices = {{"Dismiss"}},
                  .hasCloseButton = false,
                  .awaitsAnswer = true});
    EXPECT_TRUE(isShowing("Your book list has been updated", bar));
    bar->resize(150, 48);
    drainEvents();
    EXPECT_FALSE(isShowing("Your book list has been updated", bar));
    const QWidget* title = findNamed("Library Update Complete", bar);
    // "Complete" is the widest word of the title. As long as it fits, the title can wrap between
    // words instead of being cut within one.
    EXPECT_GE(title->width(), title->fontMetrics().horizontalAdvance("Complete"));
    // The text was left out for lack of room and not discarded, so widening the bar brings it
    // back.
    bar->resize(700, 48);
    EXPECT_TRUE(isShowing("Your book list has been updated", bar));
}

TEST_F(Popups, AToastMovesIntoAReadersBarUnlessItIsOnlyPassing)
{
    PopupToastViewController expiry;
    PopupToastViewController download;
    int renewals = 0;
    expiry.showMessage(
        {.message = "Tides has expired.", .firstTitle = "Close", .secondTitle = "Renew", .secondAction = [&] {
             ++renewals;
         }});
    download.showMessage({.message = "Downloaded", .firstTitle = "Open book", .isPassing = true});
    auto* bar = new TipBar(&window);
    bar->setGeometry(0, 100, 700, 48);
    bar->show();
    // The move into the bar takes some time, so the clock is advanced in steps until the message
    // appears there.
    EXPECT_TRUE(waitUntil([&] {
        time.advance(1s);
        return isShowing("Tides has expired.", bar);
    }));
    // The message now lives in the bar, and its popup is gone. The passing one is not carried over
    // and disappears.
    EXPECT_FALSE(expiry.currentPopup());
    EXPECT_FALSE(isShowing("Downloaded"));

    // A press elsewhere would close an ordinary tip, but one that came from a toast stays until it
    // is answered.
    click("More");
    EXPECT_TRUE(expiry.isShowing("Tides has expired.")) << "it awaits an answer";
    click("Renew");
    EXPECT_EQ(renewals, 1);
    drainEvents();
    EXPECT_FALSE(expiry.isShowing("Tides has expired."));
}
