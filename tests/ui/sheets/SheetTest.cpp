/*
 * Checks how questions, errors, alerts and title-bar sheets open, take input and close over one
 * 700 by 500 window. A test opens a sheet on that window, on its child tab or on no view at all,
 * then drives it by key, click or control name. Callbacks append strings to a shared list, so
 * comparing the list shows which answer came, in what order and whether it came twice. Delays run
 * on a scheduler that tests advance by hand, which lets them probe the moment just before and just
 * after a limit.
 */
#include "platform/ScreenReader.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/QuestionHandler.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Driving.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QWindow>
#include <gtest/gtest.h>
#include <qpa/qwindowsysteminterface.h>

namespace {

// QuestionHandler::alert() accepts this local type, so it reads the fields by name and does not
// depend on one alert class. Renaming a field here breaks that call. An action left out stays
// empty and reaches the callback as no value.
struct Alert
{
    struct Button
    {
        QString label;
        std::optional<QString> action;
        QString toolTip;
    };

    QString title;
    QString message;
    QList<Button> buttons;
};

class Sheets : public testing::Test
{
protected:
    void SetUp() override
    {
        window.resize(700, 500);
        showAndActivate(window);
    }

    // The closure copies the answer but reaches the list through this, so it must not run after
    // the fixture is gone.
    std::function<void()> record(const QString& answer)
    {
        return [this, answer] { answers << answer; };
    }

    Question question(const QString& title)
    {
        return {.title = title,
                .question = "Sure?",
                .trueChoice = "Yes",
                .falseChoice = "No",
                .okMethod = record(title + " yes"),
                .cancelMethod = record(title + " no")};
    }

    // An alert that ends without an action is recorded as "none", which keeps it apart from an
    // alert that has not called back yet.
    void showAlert(const Alert& alert)
    {
        QuestionHandler::alert(alert, &window, [this](const std::optional<QString>& action) {
            answers << action.value_or("none");
        });
    }

    static QStringList sheetsShowing()
    {
        // Draining first lets queued showing and closing happen. A sheet that still waits for its
        // time is not visible and so is not listed.
        drainEvents();
        QStringList titles;
        for (QWidget* top : QApplication::topLevelWidgets()) {
            if (qobject_cast<Sheet*>(top) && top->isVisible())
                titles << top->windowTitle();
        }
        return titles;
    }

    static void waitForFocus(const QString& name)
    {
        // Without the check for a focus widget, an empty name would match when nothing has focus.
        // A failed assertion leaves just this helper, and the test goes on.
        ASSERT_TRUE(waitUntil([&] { return QApplication::focusWidget() && focusedName() == name; }));
    }

    ManualScheduler time;
    // Declared before window and so destroyed after it: a callback that runs while the window is
    // torn down still finds the list.
    QStringList answers;
    QWidget window;
    // The window owns this and deletes it, unless a test deletes it first or gives it another
    // parent.
    QWidget* tab = new QWidget(&window);
};

} // namespace

// An empty message opens nothing. The other message holds markup characters and must appear letter
// for letter, not as bold text. The tab is deleted before the error has focus, so the sheet may
// not depend on the view that reported it.
TEST_F(Sheets, AnErrorHasOneFocusedButtonAndOutlivesItsTab)
{
    presentError(tab, "Nothing to say", {});
    EXPECT_EQ(sheetsShowing(), QStringList());

    presentError(tab, "Can't open", "<b>Broken</b> & gone");
    delete tab;
    waitForFocus("OK");
    EXPECT_TRUE(isShowing("<b>Broken</b> & gone"));
    EXPECT_EQ(findNamed("OK")->size(), QSize(196, 32));
    EXPECT_EQ(findNamed("OK")->toolTip(), "Close error message");

    pressKey(Qt::Key_Return);
    EXPECT_EQ(sheetsShowing(), QStringList());
}

TEST_F(Sheets, AQuestionIsAnsweredOnce)
{
    askQuestion(tab, question("A"));
    auto* yes = findNamed<BasicButton>("Yes");
    yes->click();
    // The button is used again after its first click has answered, so it must still exist here,
    // and the second click must add no further "A yes".
    yes->click();
    askQuestion(tab, question("B"));
    click("No");
    askAppModalQuestion(question("Quit"));
    waitForFocus("Yes");
    pressKey(Qt::Key_Escape);

    EXPECT_EQ(answers, QStringList({"A yes", "B no", "Quit no"}));
    EXPECT_EQ(sheetsShowing(), QStringList());
}

TEST_F(Sheets, TheSecondPressOfASlowDoubleClickAnswersNothing)
{
    askQuestion(tab, question("A"));
    drainEvents();
    const QWidget* yes = findNamed("Yes");
    QWindow* sheet = yes->window()->windowHandle();
    const QPoint place = yes->mapTo(yes->window(), yes->rect().center());
    // Clicks go to the sheet's native window at a fixed place, so Qt finds the widget under it as
    // it would for a real pointer. Advancing by the click interval lets a counted click settle
    // before the answers are read.
    const auto clickThere = [&] {
        QTest::mouseClick(sheet, Qt::LeftButton, {}, place);
        time.advance(CountedClick::interval());
        return answers;
    };
    // Tells the sheet that it opened beneath a resting pointer. The first click after that leaves
    // the list empty; after one more second the same click gives "A yes".
    QEnterEvent opensUnderThePointer(place, place, sheet->mapToGlobal(place));
    QCoreApplication::sendEvent(sheet, &opensUnderThePointer);

    EXPECT_EQ(clickThere(), QStringList());
    time.advance(1s);
    EXPECT_EQ(clickThere(), QStringList{"A yes"});
}

TEST_F(Sheets, ButtonsShareTheWiderWidthWithinLimitsAndStayOnScreen)
{
    // Both buttons take the width that the wider label needs, within limits: "Yes" beside "No"
    // gives 136 for both, and 80 letters W stop at 266 for both. The question of 500 lines must
    // still leave the sheet lower than 500.
    for (const auto& [choice, width] : {std::pair(QString("No"), 136), {QString(80, 'W'), 266}}) {
        askQuestion(tab, {.title = "T",
                          .question = QString("line\n").repeated(500),
                          .trueChoice = "Yes",
                          .falseChoice = choice});
        EXPECT_EQ(findNamed("Yes")->width(), width);
        EXPECT_EQ(findNamed(choice)->width(), width);
        EXPECT_LT(Sheet::attachedTo(tab)->height(), 500);
        click("Yes");
    }
}

// The 80 letters offer no blank to break at, so the label has to break inside the word. Staying
// within its parent while growing taller than three lines shows that it wrapped and was not cut
// off.
TEST_F(Sheets, ALongNameWithoutBlanksIsShownWhole)
{
    const QString text = QString(80, 'W') + ".epub was left out.";
    presentError(tab, "T", text);
    const QWidget* label = findNamed(text);
    EXPECT_LE(label->width(), label->parentWidget()->width());
    EXPECT_GT(label->height(), 3 * label->fontMetrics().height());
}

TEST_F(Sheets, ContentTallerThanTheScreenScrollsAndKeepsItsFocus)
{
    auto* content = new QWidget;
    auto* column = new QVBoxLayout(content);
    for (const int number : {1, 2}) {
        auto* button = new QPushButton(QString("Button %1").arg(number));
        // Two buttons as high as the screen make the content at least twice too tall, so it cannot
        // fit without scrolling.
        button->setFixedHeight(window.screen()->size().height());
        column->addWidget(button);
    }
    // Focus is set before the content is shown. Qt remembers it, and the sheet must not move it to
    // the first button.
    content->findChildren<QPushButton*>().last()->setFocus();
    const Sheet* sheet = SheetTitlebarViewController::show(&window, content, "Help");
    EXPECT_TRUE(window.screen()->availableGeometry().contains(sheet->frameGeometry()));
    waitForFocus("Button 2");
}

TEST_F(Sheets, ContentOfAFixedSizeGivesWayToALowScreen)
{
    auto* content = new QWidget;
    (new QVBoxLayout(content))->addWidget(new QPushButton("Add"), 0, Qt::AlignBottom);
    // The fixed height equals the full screen, so the sheet fits the available area only if it
    // overrides the size that the content asked for.
    content->setFixedSize(400, window.screen()->size().height());
    const Sheet* sheet = SheetTitlebarViewController::show(&window, content, "Select");
    EXPECT_TRUE(window.screen()->availableGeometry().contains(sheet->frameGeometry()));
}

// Tab, window and no view lead to the same place, so each question replaces the one before: A and
// B are cancelled at once, in that order. C appears after 100 ms: at 99 nothing shows, and one
// more millisecond brings it up.
TEST_F(Sheets, ANewSheetCancelsTheOldAndComesAMomentLater)
{
    askQuestion(tab, question("A"));
    askQuestion(&window, question("B"));
    askQuestion(nullptr, question("C"));
    EXPECT_EQ(answers, QStringList({"A no", "B no"}));
    time.advance(99ms);
    EXPECT_EQ(sheetsShowing(), QStringList());
    time.advance(1ms);
    EXPECT_EQ(sheetsShowing(), QStringList{"C"});
}

TEST_F(Sheets, AQuestionToTheWholeProgramStaysAboveTheWindowThatItDims)
{
    askAppModalQuestion(question("A"));
    ASSERT_EQ(sheetsShowing(), QStringList{"A"});
    // The transient parent is what tells the window system to keep the sheet above the window.
    EXPECT_EQ(findNamed("Yes")->window()->windowHandle()->transientParent(), window.windowHandle());
}

TEST_F(Sheets, WaitsUntilAMinimisedWindowIsBack)
{
    window.showMinimized();
    askQuestion(nullptr, question("A"));
    // Requested while A is still waiting to be shown. It must not finish during that minute, or
    // its caller would put another question in A's place.
    const Job<> next = momentToInterrupt(&window);
    time.advance(1min);
    EXPECT_EQ(sheetsShowing(), QStringList());
    EXPECT_TRUE(next.isRunning()) << "another question would take its place unseen";

    window.showNormal();
    time.advance(1s);
    EXPECT_EQ(sheetsShowing(), QStringList{"A"});
}

TEST_F(Sheets, GetWhatIsTypedBeforeTheyAreActive)
{
    auto* content = new QWidget;
    auto* field = new QLineEdit(content);
    field->setFocus();
    auto* button = new BasicButton("Add", BasicButton::Look::Plain, &window);
    button->show();
    // Must exist before the sheet opens, since it records just the changes that come after it.
    QSignalSpy inputMethodMoves(qApp, &QGuiApplication::focusObjectChanged);
    // The sheet opens on the press, before the release, while the old window is still active. The
    // input method must already be pointed at the field by then.
    QObject::connect(button, &BasicButton::pressed, content, [&] {
        SheetTitlebarViewController::show(&window, content, "Name");
        EXPECT_FALSE(field->isActiveWindow());
        EXPECT_EQ(inputMethodMoves.last().first().value<QObject*>(), field);
    });

    QTest::mouseClick(button, Qt::LeftButton);
    // The keys go to the old window's handle, yet "sea" has to arrive in the sheet's field. The
    // key code stays the same and the text differs, because the field inserts the text.
    for (const QString letter : {"s", "e", "a"}) // through the system's queue, which QTest's keys pass by
        QWindowSystemInterface::handleKeyEvent(window.windowHandle(), QEvent::KeyPress, Qt::Key_A, {},
                                               letter);
    QWindowSystemInterface::flushWindowSystemEvents();
    EXPECT_EQ(field->text(), "sea");
}

TEST_F(Sheets, NeitherInterruptsNorTakesWhatIsBeingWritten)
{
    auto* field = new QLineEdit(&window);
    field->show();
    field->setFocus();
    pressKey(Qt::Key_A);
    // Quiet is measured from the last key. B comes after 1 s; 2 s later the job still runs, and 4
    // s after B it is done.
    const Job<> moment = momentToInterrupt(&window);
    time.advance(1s);
    pressKey(Qt::Key_B);
    time.advance(2s);
    EXPECT_TRUE(moment.isRunning());
    time.advance(2s);
    EXPECT_FALSE(moment.isRunning());

    Question offer = question("Offer");
    offer.isUnasked = true;
    askQuestion(&window, offer);
    drainEvents();
    pressKey(Qt::Key_C);
    // A pause alone does not hand the keyboard over: 5 s after C, the letter D and the Space that
    // follows it still reach the field. Return after a further second answers the offer.
    time.advance(5s);
    pressKey(Qt::Key_D);
    pressKey(Qt::Key_Space);
    EXPECT_EQ(field->text(), "abcd ");
    time.advance(1s);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(answers, QStringList{"Offer yes"});

    showAndActivate(window);
    field->clear();
    askQuestion(&window, offer);
    drainEvents();
    pressKey(Qt::Key_A);
    pressKey(Qt::Key_Space);
    EXPECT_EQ(field->text(), "a ") << "the first word";
    time.advance(1s);
    // Space right after a letter was text. After a second's pause it presses the button, so the
    // field stays at "a ".
    pressKey(Qt::Key_Space);
    EXPECT_EQ(answers, QStringList({"Offer yes", "Offer yes"}));

    showAndActivate(window);
    askAppModalQuestion(question("Quit"));
    drainEvents();
    // No pause comes before this Space, so it counts as writing: it becomes the second blank in
    // the field, and the question is cancelled, not confirmed.
    pressKey(Qt::Key_Space);
    EXPECT_EQ(field->text(), "a  ");
    EXPECT_EQ(answers.last(), "Quit no");
}

TEST_F(Sheets, AnUnaskedQuestionTakesNoReturnOfWhoWasListeningToSomethingElse)
{
    // The screen reader object is shared, so its state would leak into later tests. The guard
    // resets it even when an assertion leaves early.
    const QScopeGuard nobodyListens([] { ScreenReader::shared().isRunning.set(false); });
    ScreenReader::shared().isRunning.set(true);
    const AnnouncementRecorder heard;
    Question offer = question("Offer");
    offer.isUnasked = true;
    askQuestion(&window, offer);
    drainEvents();
    time.advance(10s);
    // With a screen reader running, even 10 s of waiting does not let the first Return answer. The
    // second one does.
    pressKey(Qt::Key_Return);
    EXPECT_EQ(heard.messages, QStringList{"Offer"});
    EXPECT_EQ(answers, QStringList());
    pressKey(Qt::Key_Return);
    EXPECT_EQ(answers, QStringList{"Offer yes"});
}

TEST_F(Sheets, GoesUnansweredWithItsViewOrOwnerAndIsCancelledWithItsWindow)
{
    askQuestion(tab, question("View"));
    delete tab;
    EXPECT_EQ(sheetsShowing(), QStringList());
    // With the tab deleted, a child that remained could only be something the sheet had put over
    // the window.
    EXPECT_TRUE(window.children().isEmpty()) << "the window stays dimmed";

    auto owner = std::make_unique<QObject>();
    Question owned = question("Owner");
    owned.owner = owner.get();
    askQuestion(&window, owned);
    owner.reset();
    EXPECT_EQ(sheetsShowing(), QStringList());

    askQuestion(&window, question("Window"));
    window.hide();
    EXPECT_EQ(sheetsShowing(), QStringList());
    // One entry proves both halves: losing the view or the owner calls neither callback, while
    // hiding the window calls the cancel one.
    EXPECT_EQ(answers, QStringList{"Window no"});
}

TEST_F(Sheets, FollowsItsTabToAnotherWindow)
{
    askQuestion(tab, question("A"));
    QWidget other;
    other.setGeometry(200, 100, 500, 400);
    other.show();
    tab->setParent(&other);
    // Changing the parent hides a widget in Qt, so the tab has to be shown again. Hiding the old
    // window next would cancel the question if it were still attached there.
    tab->show();
    window.hide();

    ASSERT_EQ(sheetsShowing(), QStringList{"A"});
    const Sheet* sheet = Sheet::attachedTo(&other);
    ASSERT_TRUE(sheet);
    EXPECT_LE((sheet->geometry().center() - other.geometry().center()).manhattanLength(), 8);
    click("Yes");
    EXPECT_EQ(answers, QStringList{"A yes"});
}

TEST_F(Sheets, ATitleBarSheetIgnoresADuplicateAndClosesByEscapeOrItsButton)
{
    const auto show = [this](const QString& answer) {
        auto* field = new QLineEdit;
        field->setAccessibleName("Page");
        return SheetTitlebarViewController::show(tab, field, "Go to Page", {.closeMethod = record(answer)});
    };
    const Sheet* first = show("first");
    // Asking again for the open sheet returns the same one and drops the new callback, so
    // "duplicate" is missing from the answers below.
    EXPECT_EQ(show("duplicate"), first);
    waitForFocus("Page");
    pressKey(Qt::Key_Escape);

    show("second");
    click("Close");
    EXPECT_EQ(answers, QStringList({"first", "second"}));

    const Sheet* bare = SheetTitlebarViewController::showWithoutTitlebar(tab, new QWidget, "Bare", {},
                                                                         {.thirdMethod = record("third")});
    EXPECT_GE(bare->width(), 400);
    endSheet(bare, SheetResponse::Third);
    EXPECT_EQ(answers.last(), "third");

    // Reports from a widget inside the sheet that has just ended. No events are drained in
    // between, and the error must appear although its view is closing.
    presentError(bare->findChild<QWidget*>(), "Reported while closing", "It failed.");
    EXPECT_EQ(sheetsShowing(), QStringList{"Reported while closing"});
}

TEST_F(Sheets, AClickBesideThemClosesOnlyThoseThatLeaveTheWindowUndimmed)
{
    const auto clickBeside = [&](SheetPlacement placement) {
        SheetTitlebarViewController::show(tab, new QLineEdit, "Preferences",
                                          {.closeMethod = record("closed")}, placement);
        // QTest sends a click straight to the widget it is given, so whatever covers this corner
        // of the window, such as a dimming layer, has to be looked up first.
        QWidget* under = window.childAt(5, 5);
        QTest::mouseClick(under ? under : &window, Qt::LeftButton);
        return sheetsShowing();
    };
    EXPECT_EQ(clickBeside(SheetPlacement::Corner), QStringList());
    EXPECT_EQ(answers, QStringList{"closed"});
    EXPECT_EQ(clickBeside(SheetPlacement::Centre), QStringList{"Preferences"});
}

TEST_F(Sheets, AnAlertDeliversTheChosenAction)
{
    showAlert({"Two", "?", {{"Retry", "retry", "Try again"}, {"Quit", "quit"}}});
    EXPECT_EQ(findNamed("Retry")->toolTip(), "Try again");
    EXPECT_EQ(findNamed("Quit")->toolTip(), "Select Quit");
    click("Retry");

    showAlert({"One", "?", {{"Go", "go"}}});
    Sheet::attachedTo(tab)->reject();
    // Three buttons are more than an alert shows: nothing opens and the callback gets no action at
    // once. This is the second "none"; the first came from reject().
    showAlert({"Three", "?", {{"A"}, {"B"}, {"C"}}});
    EXPECT_EQ(sheetsShowing(), QStringList());

    showAlert({"Only a title"});
    EXPECT_EQ(sheetsShowing(), QStringList{"Only a title"});
    EXPECT_EQ(answers, QStringList({"retry", "none", "none"}));
}
