/*
 * Runs one edit at a time, from begin to finish. Return, Save, a click elsewhere or a loss of
 * focus lead to save, which calls the store and finishes unless that gives a reason for failing.
 * Cancel and Escape finish by way of discard. m_savedNote is the text that counts as unchanged,
 * and m_isEditing decides which of two jobs the event filter does. The store and the handlers of
 * finished may delete the editor, so a QPointer is checked after them.
 */
#include "features/study/common/NoteEditor.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Question.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"
#include "ui/support/WritingRelay.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/FocusEventTextView.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QScrollBar>

namespace {

constexpr int minLines = 3;
const QString newLine = "\n";
const QString newParagraph = "\n\n";

BasicButton* answerButton(const QString& image, const QString& name, BasicButton::Look look, QWidget* parent)
{
    BasicButton* button = BasicButton::withImage(image, name, parent);
    button->setLook(look);
    button->setCircleOnMouseOver(false);
    button->setFocusPolicy(Qt::TabFocus);
    // Or a click elsewhere during the wait would save what was just cancelled.
    button->countedClick().setWaitsForSecondClick(false);
    return button;
}

// Other modifiers still count as plain: Ctrl+Return saves too. Key_Enter is the one on the keypad.
bool isPlainReturn(const QKeyEvent& key)
{
    return (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter)
           && !key.modifiers().testFlag(Qt::ShiftModifier);
}

} // namespace

class NoteEditor::TextBox : public FocusEventTextView
{
public:
    explicit TextBox(NoteEditor& editor) : FocusEventTextView(&editor), m_editor(editor)
    {
        setFont(Fonts::system(13));
        setTabChangesFocus(true);
        // With the width ignored, the layout alone sets it, and sizeHint can use the current width
        // to work out the height.
        QSizePolicy policy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        policy.setHeightForWidth(true);
        setSizePolicy(policy);
        connect(this, &QPlainTextEdit::textChanged, this, &QWidget::updateGeometry);
    }

    int heightForWidth(int width) const override
    {
        // One line of text still gets the height of three, so a limit below three does not make
        // the box lower.
        const int lineHeight = TextBlock({}, font()).height();
        return std::max(lineCount(width, maxLines), minLines) * lineHeight + margins() + Spacing::tiny;
    }

    QSize sizeHint() const override { return {width(), heightForWidth(width())}; }
    QSize minimumSizeHint() const override { return {}; }

    int maxLines = TextBlock::anyLines;

protected:
    /// The bar narrows the text. One that came while the box was still growing would be needed for good.
    void resizeEvent(QResizeEvent* event) override
    {
        // Counts to one line past the limit, or a full box would look the same as an overfull one.
        // With a limit of 5, a text of 8 lines has to count as 6 to show that it needs the bar.
        const bool scrolls = maxLines != TextBlock::anyLines && lineCount(width(), maxLines + 1) > maxLines;
        setVerticalScrollBarPolicy(scrolls ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
        FocusEventTextView::resizeEvent(event);
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        // Neither a plain Return nor its repeats reach the base class, so they put no line break
        // into the note.
        if (!isPlainReturn(*event))
            FocusEventTextView::keyPressEvent(event);
        else if (!event->isAutoRepeat()) // the key that opened the editor may still be down
            m_editor.saveByReturn();
    }

private:
    // The document's margin lies on both sides: Qt's default of 4 gives 8.
    int margins() const { return 2 * qRound(document()->documentMargin()); }
    int lineCount(int width, int most) const
    {
        return TextBlock(toPlainText(), font(), width - margins(), most).lineCount();
    }

    NoteEditor& m_editor;
};

NoteEditor::NoteEditor(Store store, QWidget* parent)
    : QWidget(parent), m_store(std::move(store)), m_box(new TextBox(*this)),
      m_reason(new BasicLabel({}, Fonts::system(12), Colors::PaletteRedError, this)),
      m_saveButton(answerButton("check", tr("Save"), BasicButton::Look::Primary, this)),
      m_cancelButton(answerButton("x", tr("Cancel"), BasicButton::Look::Bordered, this))
{
    hide();
    m_box->setAccessibleName(tr("Highlight note"));
    m_reason->setWordWrap(true);

    // Or a click on Cancel would give the focus to a view around the editor, and save first.
    setFocusPolicy(Qt::ClickFocus);

    auto* caption = new BasicLabel(tr("Note"), Fonts::bold(12), Colors::PaletteLightText, this);
    caption->lower(); // so that it is read first

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(m_saveButton);
    buttons->addWidget(m_cancelButton);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(Spacing::small);
    column->addWidget(caption);
    column->addWidget(m_box);
    column->addWidget(m_reason);
    column->addLayout(buttons);

    new WritingRelay(this, {m_saveButton, m_cancelButton}, [this] { m_box->setFocus(); });
    connect(m_saveButton, &BasicButton::pressed, this, &NoteEditor::save);
    connect(m_cancelButton, &BasicButton::pressed, this, &NoteEditor::cancel);
    connect(m_box, &TextBox::escapedPressed, this, &NoteEditor::cancel);
    connect(m_box, &TextBox::textChanged, this, &NoteEditor::contentChanged);
    connect(m_box, &TextBox::textChanged, this, [this] {
        // The text is read when the callback runs, so the draft holds what is in the box by then.
        if (m_isEditing)
            m_drafting.noteChange([this] { return m_keepDraft(text()); });
    });
    connect(m_box, &TextBox::focusChange, this, [this](bool focused) {
        // A visit to another window leaves the focus of this one where it is. A tab that moves to another
        // takes the editor along.
        if (!focused && isVisible() && !isFullKeyboardAccessEnabled()
            && !isAncestorOf(window()->focusWidget()))
            saveOnLeaving();
    });
}

void NoteEditor::setMaxLines(int lines)
{
    m_box->maxLines = lines;
    m_box->updateGeometry();
}

void NoteEditor::begin(const QString& savedNote)
{
    // While an edit is going on, only the focus is renewed, and the typed text and its baseline
    // stay.
    if (!std::exchange(m_isEditing, true)) {
        m_box->setText(savedNote);
        m_box->moveCursor(QTextCursor::End);
        // Read back from the box, so that later comparisons are between two texts that both came
        // out of it.
        m_savedNote = text();
        // The break is used up here. If Return saved "abc" and a second one reopens it, the box
        // holds "abc" and an empty line, and so does m_savedNote. Leaving at once is then no
        // change, and nothing is stored.
        separate(std::exchange(m_lineBreak, {}));
        m_reason->hide();
        // The filter may still be installed from the last Return. Qt does not call it twice for
        // that.
        qApp->installEventFilter(this);
    }
    show();
    m_box->setFocus();
}

bool NoteEditor::isForNewParagraph(const QKeyEvent& key) const
{
    return m_lineBreak == newParagraph && isPlainReturn(key) && !key.isAutoRepeat();
}

void NoteEditor::beginLine()
{
    separate(newLine);
}

void NoteEditor::beginWord()
{
    if (!text().isEmpty() && !text().back().isSpace())
        separate(" ");
}

/// Parts what is typed next from the saved note, which does not count as a change of it.
void NoteEditor::separate(const QString& separator)
{
    // An empty note needs no separator, and one that was already changed must not get one in the
    // middle of the typing.
    if (text().isEmpty() || text() != m_savedNote)
        return;
    m_box->moveCursor(QTextCursor::End);
    m_box->insertPlainText(separator);
    m_savedNote = text();
}

bool NoteEditor::save()
{
    // A call that comes while the store is still running, as when it causes a loss of focus, must
    // not store the note a second time.
    if (!m_isEditing || m_isStoring)
        return true;
    if (text() == m_savedNote) {
        finish(m_savedNote.isEmpty() ? Outcome::cancelled : Outcome::unchanged);
        return true;
    }

    const QPointer self(this);
    m_isStoring = true;
    // Called through a copy, so that the function outlives m_store if the editor is deleted during
    // the call.
    const std::optional<QString> failure = Store(m_store)(text());
    // The members are gone by now, so only the local result may be read.
    if (!self)
        return !failure;
    m_isStoring = false;

    if (failure) {
        m_reason->setText(*failure);
        m_reason->show();
        announceForAccessibility(*failure);
        emit contentChanged();
    } else {
        finish(Outcome::saved);
    }
    return !failure;
}

/// Many press Return for a new line, and twice for a new paragraph.
void NoteEditor::saveByReturn()
{
    const QPointer self(this);
    // finish has just removed the filter. It goes back in to see which key comes next.
    if (save() && self) {
        m_lineBreak = newParagraph;
        qApp->installEventFilter(this);
    }
}

void NoteEditor::cancel()
{
    // Blank or unchanged text closes without a question. Emptying the note "abc" and pressing
    // Escape thus keeps "abc", as nothing is stored.
    if (text().trimmed().isEmpty() || text() == m_savedNote)
        discard();
    else if (m_isEditing)
        askToDiscard(this, this, [this] { discard(); });
}

void NoteEditor::discard()
{
    if (m_isEditing)
        finish(Outcome::cancelled);
}

QString NoteEditor::text() const
{
    return m_box->toPlainText();
}

QWidgetList NoteEditor::controls() const
{
    return {m_box, m_saveButton, m_cancelButton};
}

/// Sees the whole program's events while editing, since much that can be clicked takes no focus. After Return
/// it goes on until something else is pressed.
bool NoteEditor::eventFilter(QObject* watched, QEvent* event)
{
    if (!m_isEditing) {
        // A plain Return changes nothing here, so that begin still finds the paragraph break. A
        // space trades it for a single line break, and a click or another key drops it and ends
        // the watch. The event goes on to its target in each case.
        const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
        if (key && key->key() == Qt::Key_Space) {
            m_lineBreak = newLine;
        } else if (event->type() == QEvent::MouseButtonPress || isWriting(*event)
                   || (key && !isPlainReturn(*key))) {
            m_lineBreak.clear();
            qApp->removeEventFilter(this);
        }
        return false;
    }
    if (event->type() == QEvent::MouseButtonPress) {
        auto* target = qobject_cast<QWidget*>(watched);
        // Qt also sends a click to the QWindow, which is no widget. Clicks in other windows, such
        // as a dialog, do not end the edit.
        if (!target || target->window() != window())
            return false;
        // The event's own position is relative to the widget that was clicked, so the global one
        // is mapped to the editor.
        const QPoint place = static_cast<QMouseEvent*>(event)->globalPosition().toPoint();
        const bool mayServeEditor = qobject_cast<QScrollBar*>(target) || qobject_cast<QMenuBar*>(target);
        if (!rect().contains(mapFromGlobal(place)) && !mayServeEditor)
            saveOnLeaving();
    } else if (event->type() == QEvent::KeyPress && (watched == m_saveButton || watched == m_cancelButton)
               && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) {
        // The box reports Escape by its own signal, but the two buttons are caught here.
        cancel();
        return true;
    }
    return false;
}

void NoteEditor::focusInEvent(QFocusEvent*)
{
    // The buttons take focus by Tab only, so Qt passes a click on them up to the editor, which
    // hands the focus to the box.
    m_box->setFocus();
}

void NoteEditor::saveOnLeaving()
{
    // After a failure, only a deliberate save tries again.
    if (m_reason->isHidden())
        save();
}

void NoteEditor::finish(Outcome outcome)
{
    // Cleared before the signal, so that a handler that calls save finds nothing to do, and one
    // that calls begin starts a new edit.
    m_isEditing = false;
    // Stopped before the empty draft is written, or a pending one could replace it.
    m_drafting.stop();
    m_keepDraft({});
    qApp->removeEventFilter(this);

    const QPointer self(this);
    emit finished(outcome);
    // If a handler has begun a new edit, the editor must stay in sight.
    if (self && !m_isEditing)
        hide();
}
