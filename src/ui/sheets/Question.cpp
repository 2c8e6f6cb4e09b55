/*
 * Opens question sheets and keeps them from being answered by input that was meant for something
 * else. Each question is logged, and its content goes to `SheetTitlebarViewController` with the
 * methods to run on an answer. Two filters on the application see events before the widgets do:
 * `LateInput` holds back answers that come too soon, and `WritingOn` takes continued writing for a
 * "no". Both belong to the content and go with it.
 */
#include "ui/sheets/Question.h"

#include "core/Log.h"
#include "platform/Announcements.h"
#include "platform/ScreenReader.h"
#include "platform/Timer.h"
#include "ui/sheets/AskQuestionVerticalViewController.h"
#include "ui/sheets/AskQuestionViewController.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/TextInFocus.h"

#include <QApplication>
#include <QEvent>

namespace {

/// Nobody has read or heard a question sooner.
constexpr auto shortestReading = 1s;

QWidget* textBeingWritten()
{
    // An empty field gives null here, unlike in `fieldInFocus`, as nothing in it could be
    // interrupted yet.
    return textInFocus().isEmpty() ? nullptr : QApplication::focusWidget();
}

/// Also one in which nothing has been written yet.
QWidget* fieldInFocus()
{
    QWidget* focus = QApplication::focusWidget();
    return focus && focus->testAttribute(Qt::WA_InputMethodEnabled) ? focus : nullptr;
}

/// Keeps keys and clicks from a question that has just come up over what they were meant for. A text gets its
/// keys until there is a pause, and its letters also later. Who listens may hear of the question long after
/// it came, so the first Return only has it said once more.
class LateInput : public QObject
{
public:
    LateInput(QWidget* content, QWidget* text) : QObject(content), m_content(content), m_text(text)
    {
        qApp->installEventFilter(this);
        // If the content is showing already, its Show event has been missed, and the time has to
        // start here.
        if (content->isVisible())
            letReadingBegin();
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::Show && watched == m_content)
            letReadingBegin();
        static const QList answers{QEvent::KeyPress, QEvent::InputMethod, QEvent::MouseButtonPress,
                                   QEvent::MouseButtonDblClick};
        const auto* widget = qobject_cast<QWidget*>(watched);
        // Events for other windows pass, and so do those for objects that are no widgets.
        if (!answers.contains(event->type()) || !widget || widget->window() != m_content->window())
            return false;
        // After the pause, clicks and other keys may answer, but letters still go to the text if
        // there is one.
        if (m_mayBeRead && !(m_text && isWriting(*event)))
            return isFirstHeardAnswer(*event);
        if (m_text && (event->type() == QEvent::KeyPress || event->type() == QEvent::InputMethod)) {
            // Each key for the text starts the second over: with keys at 0.4 and 1.2 seconds, the
            // question can be answered from 2.2 on.
            letReadingBegin();
            // This comes through the filter once more, which lets it pass because the text stands
            // in another window than the question.
            QCoreApplication::sendEvent(m_text, event);
        }
        // Clicks that come too early end here, and keys too if there is no text to take them.
        return true;
    }

private:
    bool isFirstHeardAnswer(const QEvent& event)
    {
        if (event.type() != QEvent::KeyPress || !ScreenReader::shared().isRunning.value())
            return false;
        const int key = static_cast<const QKeyEvent&>(event).key();
        const bool answers = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space;
        // The exchange stands first so that any key uses up the one chance. A Return as the first
        // key is swallowed and the title said again, but after a Tab it answers at once.
        if (std::exchange(m_isHeard, true) || !answers)
            return false;
        announceForAccessibility(m_content->window()->windowTitle());
        return true;
    }

    void letReadingBegin()
    {
        m_mayBeRead = false;
        m_reading.start(shortestReading, [this] { m_mayBeRead = true; });
    }

    QWidget* const m_content;
    // May become null while the question is open. Early keys are then swallowed, and later ones
    // all reach the question.
    const QPointer<QWidget> m_text;
    Timer m_reading;
    bool m_mayBeRead = false;
    bool m_isHeard = false;
};

/// Answers a question with "no" for those who write on in a text, and so haven't seen it, and puts their
/// letters where they belong.
class WritingOn : public QObject
{
public:
    WritingOn(QWidget* content, QWidget* text) : QObject(content), m_content(content), m_text(text)
    {
        qApp->installEventFilter(this);
        // Counts from here, just before the sheet is shown, and is not started over by keys as in
        // `LateInput`.
        callAfter(shortestReading, this, [this] { m_mayBeRead = true; });
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const auto* widget = qobject_cast<QWidget*>(watched);
        // Without a text to write on in, the question gets all of its input.
        if (!widget || widget->window() != m_content->window() || !m_text)
            return false;
        const bool isKey = event->type() == QEvent::KeyPress;
        const bool isSpace = isKey && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Space;
        // Writing counts at any time. A space that isn't taken for writing counts only in the
        // first second, since later it is meant for the button in focus. Once the answer is given,
        // every key press goes to the text.
        if (!isWriting(*event) && !(isSpace && !m_mayBeRead) && !(isKey && m_hasAnswered))
            return false;
        // Set before the sheet ends, so that it is ended just once however many letters follow.
        if (!std::exchange(m_hasAnswered, true))
            endSheet(m_content, SheetResponse::Abort);
        QCoreApplication::sendEvent(m_text, event);
        return true;
    }

private:
    QWidget* const m_content;
    const QPointer<QWidget> m_text;
    bool m_mayBeRead = false;
    /// The keys that follow may still come here.
    bool m_hasAnswered = false;
};

SheetMethods methodsOf(const Question& question)
{
    return {
        .owner = question.owner, .confirmMethod = question.okMethod, .canceledMethod = question.cancelMethod};
}

// Stands in for the text both in the log and in what the sheet controller is told. The title is
// passed on in either case.
QString loggedTextOf(const Question& question)
{
    return question.isConfidential ? "<hidden>" : question.question;
}

void ask(QWidget* parent, QWidget* content, const Question& question)
{
    logMessage("askQuestion: " + question.title + ' ' + loggedTextOf(question));
    // Has to be found before the sheet opens and takes the focus.
    QWidget* field = fieldInFocus();
    SheetTitlebarViewController::showWithoutTitlebar(parent, content, question.title, loggedTextOf(question),
                                                     methodsOf(question));
    if (question.isUnasked)
        new LateInput(content, field);
}

void report(const QString& kind, QWidget* parent, const QString& title, const QString& description,
            const QString& toolTip, bool isUnasked = false)
{
    // Without a description nothing is shown or logged, whatever the title says.
    if (description.isEmpty())
        return;
    logMessage(kind + ": " + title + ' ' + description);
    // A tab that has failed often closes right after saying so.
    askQuestion(parent ? parent->window() : nullptr, {.title = title,
                                                      .question = description,
                                                      .trueChoice = AskQuestionViewController::tr("OK"),
                                                      .trueTooltip = toolTip,
                                                      .isUnasked = isUnasked});
}

} // namespace

void askQuestion(QWidget* parent, const Question& question)
{
    ask(parent, new AskQuestionViewController(question), question);
}

void askToDelete(QWidget* parent, const QString& title, const QString& text, const QObject* owner,
                 const std::function<void()>& remove)
{
    // With the focus on Cancel, a hasty Return deletes nothing.
    askQuestion(parent, {.title = title,
                         .question = text,
                         .trueChoice = AskQuestionViewController::tr("Delete"),
                         .falseChoice = AskQuestionViewController::tr("Cancel"),
                         .focusesFalseChoice = true,
                         .owner = owner,
                         .okMethod = remove});
}

void deleteOrAsk(QWidget* parent, const QString& title, const QString& text, const QObject* owner,
                 const std::function<void()>& remove)
{
    // `remove` may run before this returns, so callers must be ready for that. With full keyboard
    // access the question comes even after a click.
    if (KeyboardAccess::shared().followsClick() && !isFullKeyboardAccessEnabled())
        remove();
    else
        askToDelete(parent, title, text, owner, remove);
}

void askToDiscard(QWidget* parent, const QObject* owner, const std::function<void()>& discard)
{
    const Question question{.title = AskQuestionViewController::tr("Discard what you have written?"),
                            .question = AskQuestionViewController::tr("It has not been saved yet."),
                            .trueChoice = AskQuestionViewController::tr("Discard"),
                            .falseChoice = AskQuestionViewController::tr("Keep Writing"),
                            .focusesFalseChoice = true,
                            .owner = owner,
                            .okMethod = discard};
    auto* content = new AskQuestionViewController(question);
    // Asks the parent's window for its own focus, which it keeps while another window is active.
    // So `parent` must not be null here, though `askQuestion` is also called without one.
    new WritingOn(content, parent->window()->focusWidget());
    ask(parent, content, question);
}

void askVerticalQuestion(QWidget* parent, const Question& question)
{
    ask(parent, new AskQuestionVerticalViewController(question), question);
}

void askAppModalQuestion(const Question& question)
{
    logMessage("askAppModalQuestion: " + question.title + ' ' + loggedTextOf(question));
    auto* content = new AskQuestionViewController(question);
    // Looked up while the text still has the focus. If nothing has been written, the question goes
    // without this filter.
    if (QWidget* text = textBeingWritten())
        new WritingOn(content, text);
    SheetTitlebarViewController::showAsAppModal(content, question.title, loggedTextOf(question),
                                                methodsOf(question));
}

void presentError(QWidget* parent, const QString& title, const QString& description)
{
    report("presentError", parent, title, description, AskQuestionViewController::tr("Close error message"));
}

void presentAlert(QWidget* parent, const QString& title, const QString& description)
{
    report("presentAlert", parent, title, description, AskQuestionViewController::tr("Close Window"));
}

void presentUnaskedAlert(const QString& title, const QString& description)
{
    // The last argument has `ask` add a `LateInput`, since this alert may come up in the middle of
    // other work.
    report("presentAlert", nullptr, title, description, AskQuestionViewController::tr("Close Window"), true);
}
