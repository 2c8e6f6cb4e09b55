/*
 * Checks the behaviour that the basic controls share: counted clicks, keys, focus, hovering,
 * screen reader access, tool tips, themes and icons. Much of it turns on a single rule: a click
 * acts after the double click interval, but a key or an input method's text that comes sooner
 * makes it act first, so that the input lands in what the click opened. The tests time this with
 * the fixture's `scheduler`, and send early keys to the window handle, as the platform does, to
 * pass through whatever watches the window. `HangulKeyboard` and `EventCounter` stand between Qt
 * and a widget to take or count events.
 */
#include "core/Colors.h"
#include "platform/Appearance.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/ControlTest.h"
#include "ui/support/CountedClick.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Icons.h"
#include "ui/support/RotorHandler.h"
#include "ui/support/SlideOver.h"
#include "ui/support/Surface.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicView.h"

#include <QApplication>
#include <QDir>
#include <QGraphicsEffect>
#include <QInputMethod>
#include <QLabel>
#include <QLineEdit>
#include <QShortcut>
#include <QTextDocument>
#include <QToolTip>
#include <QtGui/private/qinputmethod_p.h>
#include <gtest/gtest-spi.h>

namespace {

using BaseControls = ControlTest;

/// Takes every key that is offered to the input method.
class HangulKeyboard : public QPlatformInputContext
{
public:
    // As long as `testContext` is set, Qt asks this object instead of the platform's input
    // context. The destructor has to clear it, or later tests would use a destroyed object.
    HangulKeyboard() { m_method->testContext = this; }
    ~HangulKeyboard() override { m_method->testContext = nullptr; }

    bool filterEvent(const QEvent*) override { return true; }

private:
    QInputMethodPrivate* const m_method = QInputMethodPrivate::get(QGuiApplication::inputMethod());
};

struct EventCounter : QObject
{
    explicit EventCounter(QEvent::Type type) : type(type) {}

    // Returning false lets the event go on, so that counting does not change what is counted.
    bool eventFilter(QObject*, QEvent* event) override
    {
        count += event->type() == type;
        return false;
    }

    const QEvent::Type type;
    int count = 0;
};

TEST_F(BaseControls, ALabelInAPaneBelongsToItSoThatEnteringThePaneDoesNotReadItOut)
{
    QWidget dialog;
    auto* pane = new QWidget(&dialog);
    setAccessibleRole(pane, QAccessible::Pane, "Home");
    // A label is loose if it reports no accessible relation to anything. The parent owns the label
    // made here.
    const auto isLoose = [](QWidget* parent) {
        return QAccessible::queryAccessibleInterface(new BasicLabel("Some words", parent))
            ->relations()
            .isEmpty();
    };
    // The pane need not be the direct parent, since a plain widget in between does not break the
    // tie.
    EXPECT_FALSE(isLoose(new QWidget(pane)));
    EXPECT_TRUE(isLoose(&dialog));
}

TEST_F(BaseControls, AClickLooksPressedAtOnceAndActsAfterTheDoubleClickInterval)
{
    auto* button = add<BasicButton>("Open");
    QSignalSpy pressed(button, &BasicButton::pressed);

    QTest::mousePress(button, Qt::LeftButton);
    EXPECT_TRUE(button->isDown());
    QTest::mouseRelease(button, Qt::LeftButton);
    EXPECT_FALSE(button->isDown());
    // One millisecond short of the interval nothing has been emitted yet, so the limit itself is
    // tested, not just some delay.
    scheduler.advance(CountedClick::interval() - 1ms);
    EXPECT_EQ(pressed.count(), 0);
    scheduler.advance(1ms);
    EXPECT_EQ(pressed.count(), 1);
}

TEST_F(BaseControls, WhatIsTypedRightAfterAClickIsForWhatItOpens)
{
    auto* button = add<BasicButton>("Add");
    auto* field = add<QLineEdit>();
    QSignalSpy pressed(button, &BasicButton::pressed);
    const auto openField = [field] { field->setFocus(); };
    // The first word finds the field empty and opens it at once. For the second the focus is moved
    // by `callSoon`, after the signal has returned, and the first letter has to wait for that as
    // well.
    QObject::connect(button, &BasicButton::pressed, field, [&] {
        field->text().isEmpty() ? openField() : callSoon(field, openField); // as a panel does
    });
    for (const QString word : {"sun ", "moon"}) {
        button->setFocus();
        QTest::mouseClick(button, Qt::LeftButton);
        for (const QChar letter : word) {
            // Sent while the button still has the focus and the click is waiting. The few
            // milliseconds of a word are far less than the interval, so it is the letter that sets
            // the click off.
            QTest::keyClick(button->window()->windowHandle(), letter.toLatin1());
            scheduler.advance(1ms);
        }
    }
    EXPECT_EQ(field->text(), "sun moon");

    button->setFocus();
    QTest::mouseClick(button, Qt::LeftButton);
    // A modifier on its own writes nothing and may only introduce the letter, so it must not set
    // the click off.
    for (const Qt::Key modifier : {Qt::Key_Shift, Qt::Key_AltGr}) {
        QKeyEvent press(QEvent::KeyPress, modifier, {});
        QApplication::sendEvent(button->window()->windowHandle(), &press);
    }
    EXPECT_EQ(pressed.count(), 2) << "the letter is still to come";
    // Text from an input method sets the click off just as a key does, and reaches the field that
    // this opens.
    compose({}, "É");
    // Had the click been carried out early but also left waiting, it would act a second time now.
    scheduler.advance(10s);
    EXPECT_EQ(field->text(), "sun moonÉ");
    EXPECT_EQ(pressed.count(), 3);

    // The input method now keeps the key for itself, so no widget sees 'g'. Offering the key must
    // already make the click act, since the finished syllable comes later.
    const HangulKeyboard keyboard;
    button->setFocus();
    QTest::mouseClick(button, Qt::LeftButton);
    QTest::keyClick(button->window()->windowHandle(), 'g');
    drainEvents();
    compose({}, "ㅎ");
    EXPECT_EQ(field->text(), "sun moonÉㅎ");
}

TEST_F(BaseControls, AShortcutRightAfterAClickIsForWhatItOpens)
{
    auto* tab = add<BasicButton>("My Library");
    auto* field = add<QLineEdit>();
    // The click takes the focus to the tab. If it acted after the shortcut, it would draw the
    // focus away from the field again and the letters would be lost.
    QObject::connect(tab, &BasicButton::pressed, tab, [tab] { tab->setFocus(); });
    const QShortcut find(QKeySequence::Find, field->window(), field, [field] { field->setFocus(); });

    QTest::mouseClick(tab, Qt::LeftButton);
    QWindow* window = field->window()->windowHandle();
    QTest::keyClick(window, 'f', Qt::ControlModifier);
    for (const char letter : {'s', 'u', 'n'})
        QTest::keyClick(window, letter);
    scheduler.advance(10s);
    EXPECT_EQ(field->text(), "sun");
}

TEST_F(BaseControls, WhatIsTypedRightAfterAClickInAMenuLosesNeitherItsFirstLetterNorAnAccent)
{
    auto* field = add<QLineEdit>();
    // Returns with the click still waiting and the menu open. Activating the main window first
    // gives both rounds the same start.
    const auto clickInMenu = [&] {
        showAndActivate(*field->window());
        auto* menu = new QWidget(field->window(), Qt::Popup);
        auto* row = new BasicButton("Add Note", menu);
        QObject::connect(row, &BasicButton::pressed, field, [field, menu] {
            menu->hide();
            field->setFocus();
            field->activateWindow(); // as a window manager does
        });
        showAndActivate(*menu);
        // The menu itself has the focus, not the row, so early input arrives at a widget that
        // takes no text.
        menu->setFocus();
        QTest::mouseClick(row, Qt::LeftButton);
        return menu;
    };
    QTest::keyClick(clickInMenu()->windowHandle(), 's');
    // Goes straight to the field. Only the 's' had to find its way there from the menu's window.
    QTest::keyClicks(field, "ea ");

    QWidget* menu = clickInMenu();
    // A plain widget would not accept an input method, and an accent typed now would not be
    // composed at all. While the click waits, the menu therefore has to say that it does.
    EXPECT_TRUE(QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool());
    // Asking alone must not carry out the click.
    EXPECT_EQ(QApplication::focusWidget(), menu);
    compose({}, "é");
    QTest::keyClicks(field, "tude");
    EXPECT_EQ(field->text(), "sea étude");

    EventCounter endings(QEvent::FocusAboutToChange);
    menu = clickInMenu();
    // Qt announces a coming change of focus to the window that has it, so this filter sees whether
    // one was begun in the middle of a syllable.
    menu->windowHandle()->installEventFilter(&endings);
    compose("ㅎ");
    EXPECT_EQ(endings.count, 0) << "Qt would end the composition, and the rest of the syllable begin another";
}

TEST_F(BaseControls, ADoubleClickActsOnceAndAThirdClickOnlyOnAButton)
{
    auto* button = add<BasicButton>("Open");
    auto* view = add<BasicView>();
    QSignalSpy buttonPresses(button, &BasicButton::pressed);
    QSignalSpy viewPresses(view, &BasicView::pressed);

    for (QWidget* widget : QList<QWidget*>{button, view})
        doubleClick(widget);
    EXPECT_EQ(buttonPresses.count(), 1);
    EXPECT_EQ(viewPresses.count(), 1);

    // A third click right after the double click. The button counts it as a new one, so that quick
    // clicking is not lost, while the view takes it as part of the same burst.
    for (QWidget* widget : QList<QWidget*>{button, view})
        QTest::mouseClick(widget, Qt::LeftButton);
    scheduler.advance(10s);
    EXPECT_EQ(buttonPresses.count(), 2);
    EXPECT_EQ(viewPresses.count(), 1);

    QTest::mouseClick(view, Qt::LeftButton);
    // The clicks are a whole interval less one millisecond apart, so Qt delivers two single ones.
    // The control still has to join them, and the count rises by one.
    scheduler.advance(CountedClick::interval() - 1ms);
    QTest::mouseClick(view, Qt::LeftButton); // too late for Qt, which counts from press to press
    scheduler.advance(10s);
    EXPECT_EQ(viewPresses.count(), 2);
}

TEST_F(BaseControls, AClickIsDroppedWhenReleasedOutsideOrDisabledMeanwhile)
{
    auto* button = add<BasicButton>("Open");
    QSignalSpy pressed(button, &BasicButton::pressed);

    QTest::mousePress(button, Qt::LeftButton);
    // One pixel beyond the right edge, so the release is outside and the press is given up.
    QTest::mouseRelease(button, Qt::LeftButton, {}, QPoint(button->width() + 1, 4));
    scheduler.advance(10s);
    QTest::mouseClick(button, Qt::LeftButton);
    // Disabled between the click and its delayed action, which must look at the state again before
    // it acts.
    button->setEnabled(false);
    scheduler.advance(10s);
    EXPECT_EQ(pressed.count(), 0);
}

TEST_F(BaseControls, AControlMayBeDeletedByItsOwnPress)
{
    for (const auto& press :
         QList<std::function<void(QWidget*)>>{[](QWidget* widget) { click(widget); }, doubleClick,
                                              [](QWidget*) { pressKey(Qt::Key_Space); }}) {
        QPointer button = add<BasicButton>("Close");
        // The listener deletes the sender in the middle of its signal, so a control must not touch
        // its members after emitting. This holds for the delayed click, the double click and the
        // key alike.
        QObject::connect(button, &BasicButton::pressed, [&] { delete button; });
        // Gives the button the focus, which the case with the Space key depends on.
        pressKey(Qt::Key_Tab);
        press(button);
        // The pointer is cleared only if the press took place, so this also shows that the control
        // did act.
        EXPECT_FALSE(button);
    }
}

TEST_F(BaseControls, AHeldKeyTogglesAButtonOnceOnRelease)
{
    auto* button = add<BasicButton>("Wrap");
    // Gives the button an on and off state. From here each press switches it.
    button->setOn(false);
    button->setFocus();
    QList<bool> states;
    QObject::connect(button, &BasicButton::pressed, [&] { states << button->isOn(); });

    QTest::keyRelease(button, Qt::Key_Return);                                       // pressed elsewhere
    QTest::keyClick(button, Qt::Key_Space, Qt::ControlModifier | Qt::ShiftModifier); // a disabled shortcut
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Space, Qt::Key_Enter}) {
        const auto before = states.size();
        holdKey(button, key, 3);
        // The repeats of a held key do nothing yet.
        EXPECT_EQ(states.size(), before);
        QTest::keyRelease(button, key);
    }
    // Three entries that begin with true show that the stray release and the Space with modifiers
    // switched nothing.
    EXPECT_EQ(states, (QList{true, false, true}));
}

TEST_F(BaseControls, AViewTakesOnlyTheKeysItWasAskedTo)
{
    auto* view = add<BasicView>();
    add<BasicButton>("Next");
    view->setAcceptsFirst(true);
    view->setFocus();
    QSignalSpy down(view, &BasicView::downArrowPressed);
    QSignalSpy equal(view, &BasicView::equalPressed);
    QSignalSpy backTab(view, &BasicView::backTabPressed);
    QSignalSpy escape(view, &BasicView::escapePressed);

    // Not asked for, Down and Escape are not reported, and Tab moves on as usual.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Escape, Qt::Key_Tab})
        pressKey(key);
    EXPECT_EQ(down.count() + escape.count(), 0);
    EXPECT_EQ(focusedName(), "Next");

    view->setFocus();
    view->setOverrideArrowHandling(true);
    view->setOverrideTabHandling(true);
    view->setOverrideEscapeHandling(true);
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Equal}) {
        holdKey(view, key, 2);
        QTest::keyRelease(view, key);
    }
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    pressKey(Qt::Key_Escape);
    // The argument tells a press from a release: two presses for the held key, then its release.
    // Equal is counted for the same three events.
    EXPECT_EQ(QList(down), (QList<QVariantList>{{true}, {true}, {false}}));
    EXPECT_EQ(equal.count(), 3);
    EXPECT_EQ(backTab.count(), 1);
    EXPECT_EQ(escape.count(), 1);
    // Backtab was reported instead of moving the focus.
    EXPECT_TRUE(view->hasFocus());
}

TEST_F(BaseControls, ReturnInAFieldDoesNotPressTheCardAroundIt)
{
    auto* card = add<BasicView>();
    auto* field = new QLineEdit(card);
    field->show();
    field->setFocus();
    QSignalSpy pressed(card, &BasicView::pressed);
    // The line edit lets Return go on to its parent. The card has to ignore a key that comes from
    // a child with the focus.
    pressKey(Qt::Key_Return);
    EXPECT_EQ(pressed.count(), 0);

    card->setFocus();
    pressKey(Qt::Key_Return);
    EXPECT_EQ(pressed.count(), 1);
}

TEST_F(BaseControls, EnteringCountsOnlyInTheActiveWindow)
{
    auto* view = add<BasicView>();
    QSignalSpy entered(view, &BasicView::enteredTrackingArea);
    QSignalSpy left(view, &BasicView::leftTrackingArea);
    hover(view);
    hover(view, false);

    QWidget other;
    showAndActivate(other);
    hover(view);
    hover(view, false);
    EXPECT_EQ(entered.count(), 1);
    // Leaving is reported in both windows' turns, entering only in the first. A hover state taken
    // on before the window lost its activation can thus be ended.
    EXPECT_EQ(left.count(), 2);
}

TEST_F(BaseControls, TheFocusRingShowsFromTabUntilTheNextMousePress)
{
    auto* first = add<BasicButton>("First");
    auto* second = add<BasicButton>("Second");
    // Makes the mouse the last thing used, so the focus set next by the program shows no ring.
    QTest::mouseClick(&window, Qt::LeftButton);
    first->setFocus();
    EXPECT_FALSE(FocusRing::of(first).isShown());

    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(FocusRing::of(second).isShown());
    EXPECT_FALSE(FocusRing::of(first).isShown());

    // The press need not be on the button: one on the window's background is enough.
    QTest::mouseClick(&window, Qt::LeftButton);
    EXPECT_FALSE(FocusRing::of(second).isShown());
}

TEST_F(BaseControls, ADelayedFocusMoveYieldsToTheUser)
{
    auto* field = add<QLineEdit>();
    auto* button = add<BasicButton>("Back");
    field->setFocus();
    focusAfter(1s, button);
    // A key pressed in the meantime shows that the user has gone on, and the pending move is given
    // up.
    pressKey(Qt::Key_A);
    scheduler.advance(1s);
    EXPECT_TRUE(field->hasFocus());

    // The same move without a key in between does take place, so the test above did not pass for
    // want of any move.
    focusAfter(1s, button);
    scheduler.advance(1s);
    EXPECT_TRUE(button->hasFocus());
}

TEST_F(BaseControls, AnEarlyTabGoesOnFromWhatWasOpened)
{
    auto* page = add<QLineEdit>();
    // Follows `page` in the order of Tab. A Tab that started from the page would therefore stop
    // here and not at `content`.
    add<BasicButton>("Splitter");
    auto* close = add<BasicButton>("Close");
    auto* content = add<BasicButton>("Content");
    page->setFocus();
    focusOpenedAfter(1s, close);
    // The focus is due on `close` but not there yet. Tab is counted from `close`, and so reaches
    // what comes after it.
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(content->hasFocus());

    page->setFocus();
    focusOpenedAfter(1s, close);
    // Typing gives up the pending move, and the Tab after it starts from the page.
    pressKey(Qt::Key_A);
    pressKey(Qt::Key_Tab);
    EXPECT_FALSE(content->hasFocus()) << "the student went on elsewhere";
}

TEST_F(BaseControls, ScreenReadersGetNameHelpStateAndAnImmediatePress)
{
    // An ampersand would normally mark a shortcut letter and vanish, and the tag might be taken
    // for markup. The name must be spoken as written, and no shortcut may arise from it.
    auto* button = add<BasicButton>("Q&A <b>");
    button->setToolTip("<i>Ask</i>");
    QSignalSpy pressed(button, &BasicButton::pressed);
    QAccessibleInterface* spoken = QAccessible::queryAccessibleInterface(button);
    EXPECT_EQ(spoken->text(QAccessible::Name), "Q&A <b>");
    EXPECT_EQ(spoken->text(QAccessible::Description), "<i>Ask</i>");
    EXPECT_EQ(spoken->role(), QAccessible::Button);
    EXPECT_TRUE(button->shortcut().isEmpty());

    button->setOn(false);
    spoken->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    // The clock has not been advanced: a screen reader's press does not wait for a second click.
    EXPECT_EQ(pressed.count(), 1);
    EXPECT_TRUE(spoken->state().checked);

    auto* card = add<BasicView>();
    QSignalSpy cardPressed(card, &BasicView::pressed);
    QAccessible::queryAccessibleInterface(card); // caches the stock interface
    setAccessibleRole(card, QAccessible::Link, "Card");
    // Asked for again after the role was set, as Qt keeps an interface once it is made. The one
    // cached by the query above must have been replaced.
    spoken = QAccessible::queryAccessibleInterface(card);
    spoken->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(spoken->role(), QAccessible::Link);
    EXPECT_EQ(cardPressed.count(), 1);
}

TEST_F(BaseControls, AToolTipIsShownLiterallyAndPutAsideUnderAPanel)
{
    auto* button = add<BasicButton>("Title");
    auto* panel = add<BasicView>();
    button->setToolTip("<b>1 < 2</b>");
    panel->setToolTip("Panel");
    QHelpEvent help(QEvent::ToolTip, {}, button->mapToGlobal(QPoint()));
    QApplication::sendEvent(button, &help);
    // The tool tip may be held as escaped HTML, so it is rendered here to compare what the user
    // reads.
    QTextDocument shown;
    shown.setHtml(QToolTip::text());
    EXPECT_EQ(shown.toPlainText(), "<b>1 < 2</b>");

    hideSiblingsForSlideOver(panel, true);
    // The second call finds the tool tip already empty and must not store that as the text to
    // restore. A single call with false then brings the original back.
    hideSiblingsForSlideOver(panel, true);
    EXPECT_EQ(button->toolTip(), "");
    EXPECT_EQ(panel->toolTip(), "Panel");
    hideSiblingsForSlideOver(panel, false);
    EXPECT_EQ(button->toolTip(), "<b>1 < 2</b>");
}

TEST_F(BaseControls, ControlsFollowAChangeOfAppearance)
{
    auto* button = add<BasicButton>("Open", BasicButton::Look::Primary);
    auto* view = add<BasicView>();
    QSignalSpy changed(view, &BasicView::didChangeEffectiveAppearance);

    Appearance::shared().setPreference(Appearance::Preference::Dark);
    // The views learn of the change later, through the event loop.
    EXPECT_TRUE(waitUntil([&] { return changed.count() == 1; }));
    // Eight pixels in from the corner, a point taken to lie on the button's plain background.
    EXPECT_EQ(button->grab().toImage().pixelColor(8, 8), Colors::PaletteBrandPrimary.dark());
    // The preference is shared by all tests, so it must not stay dark.
    Appearance::shared().setPreference(Appearance::Preference::System);
}

TEST_F(BaseControls, F6StepsThroughPanesInTabOrderAndStaysInsideAnOpenPanel)
{
    QList<QWidget*> panes;
    for (const QString name : {"Shelf", "Sidebar", "Close"}) {
        panes << add<BasicView>();
        setAccessibleRole(panes.last(), QAccessible::Pane);
        (new BasicButton(name, panes.last()))->show();
    }
    // Makes the order of Tab Sidebar, Shelf, Close, unlike the order of creation, to show which of
    // the two F6 follows.
    QWidget::setTabOrder(findNamed("Sidebar"), findNamed("Shelf"));
    QWidget::setTabOrder(findNamed("Shelf"), findNamed("Close"));
    RotorHandler rotors(&window);
    findNamed("Sidebar")->setFocus();
    // F6 goes to whatever has the focus by then, so calls can be chained, each from where the last
    // one ended.
    const auto step = [](Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F6, modifiers);
        return focusedName();
    };

    EXPECT_EQ(step(), "Shelf");
    rotors.confineTo(panes.last());
    // The first step enters the panel from outside, and the second finds no other pane to go to. A
    // braced list evaluates its calls from left to right.
    EXPECT_EQ((QStringList{step(), step()}), (QStringList{"Close", "Close"}));

    rotors.confineTo(nullptr);
    // From Close, Shelf is the pane before it once the confinement is lifted.
    EXPECT_EQ(step(Qt::ShiftModifier), "Shelf");
}

TEST_F(BaseControls, F6EntersAPaneWhereItSendsTheFocusAndReachesOneThatFloats)
{
    auto* page = add<BasicView>();
    setAccessibleRole(page, QAccessible::Pane);
    auto* previous = new BasicButton("Previous Page", page);
    auto* text = new BasicButton("Text", page);
    previous->show();
    text->show();
    // `text` comes second in the page, but the proxy says that focus given to the page belongs
    // there.
    page->setFocusProxy(text);
    RotorHandler rotors(&window);

    QDialog player(&window);
    auto* play = new BasicButton("Play", &player);
    // The player is a window of its own and no pane of the main window, so F6 knows it only by
    // being told.
    rotors.addFloating(&player);
    player.show();
    previous->setFocus();
    for (const BasicButton* next : {play, text, play}) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F6);
        // Another window has to become active before its button has the focus, and that may take a
        // few turns of the event loop.
        EXPECT_TRUE(waitUntil([&] { return next->hasFocus(); })) << next->title().toStdString();
    }
}

/// Qt walks them as it hides a view, and the pointer that thereby leaves the view may change its shadow.
TEST_F(BaseControls, AShadowChangesWithoutAChangeToTheChildren)
{
    QPointer<QGraphicsEffect> shadow;
    {
        QWidget view;
        Shadow{Colors::color000000}.applyTo(&view);
        // The effect must not be a child of the view, so that adding or replacing it leaves the
        // list of children as it was.
        EXPECT_TRUE(view.children().isEmpty());
        shadow = view.graphicsEffect();
        EXPECT_TRUE(shadow);
    }
    // Though no child, the effect still belongs to the view and is destroyed with it.
    EXPECT_FALSE(shadow);
}

bool isBlank(const QPixmap& pixmap)
{
    QImage blank = pixmap.toImage();
    // Filling a copy keeps its size and format, so the comparison can differ by the pixels alone.
    blank.fill(Qt::transparent);
    return blank == pixmap.toImage();
}

TEST(Icons, EveryListedImageDrawsSomethingAtTheScreensScale)
{
    // Without the icons' resources the list below would be empty and the loop would pass without
    // checking anything.
    ASSERT_TRUE(hasIcon("x"));
    for (const QString& name : QDir(":/icons").entryList()) {
        // A size of 16 at a scale of 2 gives 32 real pixels a side.
        const QPixmap pixmap = iconPixmap(name, {16, 16}, Qt::red, 2);
        EXPECT_EQ(pixmap.size(), QSize(32, 32));
        EXPECT_FALSE(isBlank(pixmap)) << name.toStdString();
    }
    // The middle of a filled circle must have exactly the colour asked for, with no blending.
    EXPECT_EQ(iconPixmap("circle.fill", {16, 16}, Qt::red, 1).toImage().pixelColor(8, 8), QColor(Qt::red));
}

TEST(Icons, AnUnknownNameFailsATestAndStillDraws)
{
    QPixmap pixmap;
    // Passes if the call reports exactly one failure and its message contains the name. The
    // picture is kept outside the macro to be looked at afterwards.
    EXPECT_NONFATAL_FAILURE(pixmap = iconPixmap("no such image", {16, 16}, Qt::red, 1), "no such image");
    EXPECT_FALSE(isBlank(pixmap));
}

} // namespace
