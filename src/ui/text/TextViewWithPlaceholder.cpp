/*
 * Extends a plain text editor with a painted surface, a placeholder, Undo by words and a limit on
 * pasted text. The surface is drawn in the editor's own paint event and the placeholder in the
 * viewport's, which stays unfilled so that the surface shows through. Tab keys come from `m_keys`
 * to `leaveByTab`, once `setOverrideTabHandling` has turned them on. Composed text lives in the
 * layout of the caret's block, and `toPlainText` merges it in.
 */
#include "ui/text/TextViewWithPlaceholder.h"

#include "core/Colors.h"
#include "platform/Announcements.h"
#include "ui/support/FocusRing.h"
#include "ui/support/KeyCapture.h"
#include "ui/support/KeyClaim.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"
#include "ui/text/FieldSurface.h"
#include "ui/text/MenuFocus.h"

#include <QMimeData>
#include <QPainter>
#include <QPointer>
#include <QTextBlock>
#include <QToolTip>

namespace {

bool isTyped(const QEvent& event)
{
    // An input method's event counts only when it writes text, not while it composes.
    if (event.type() == QEvent::InputMethod)
        return !static_cast<const QInputMethodEvent&>(event).commitString().isEmpty();
    return event.type() == QEvent::KeyPress && isLetterTyped(static_cast<const QKeyEvent&>(event));
}

} // namespace

TextViewWithPlaceholder::TextViewWithPlaceholder(QWidget* parent)
    : QPlainTextEdit(parent), m_keys(new KeyCapture(this)), m_surface{.background = Colors::PaletteAllOnes,
                                                                      .borderColor = Colors::controlBorder,
                                                                      .borderWidth = 1,
                                                                      .cornerRadius = Metrics::controlRadius}
{
    setFrameShape(QFrame::NoFrame);
    viewport()->setAutoFillBackground(false);
    FocusRing::of(this).setShape({.radius = Metrics::controlRadius});
    document()->setDocumentMargin(Spacing::small);
    connect(m_keys, &KeyCapture::released, this, &TextViewWithPlaceholder::leaveByTab);
    // An edit repaints only its own line, and the placeholder lies elsewhere.
    connect(this, &QPlainTextEdit::textChanged, viewport(), qOverload<>(&QWidget::update));
}

QString TextViewWithPlaceholder::toPlainText() const
{
    // The layout counts from the start of its block: composed text at 3 in a block that starts at
    // 10 goes in at 13.
    const QTextBlock block = textCursor().block();
    return QPlainTextEdit::toPlainText().insert(block.position() + block.layout()->preeditAreaPosition(),
                                                block.layout()->preeditAreaText());
}

void TextViewWithPlaceholder::setPlaceholderString(const QString& text)
{
    // Has to precede the assignment, or a name taken from the old placeholder couldn't be told
    // from one the owner set.
    if (accessibleName().isEmpty() || accessibleName() == m_placeholder)
        setAccessibleName(text);
    m_placeholder = text;
    viewport()->update();
}

void TextViewWithPlaceholder::setText(const QString& text)
{
    // To find the end of a word for each of its lines takes minutes if the word is long enough.
    setWordWrapMode(text.size() > TextBlock::longestText ? QTextOption::WrapAnywhere
                                                         : QTextOption::WrapAtWordBoundaryOrAnywhere);
    // Comes after the wrap mode is set, so a long text is never laid out in the slow one.
    setPlainText(text);
}

void TextViewWithPlaceholder::setSurface(const Surface& surface)
{
    m_surface = surface;
    // The surface belongs to the editor's own paint event, so updating the viewport wouldn't be
    // the direct way to redraw it.
    update();
}

void TextViewWithPlaceholder::setOverrideTabHandling(bool overrides)
{
    // Both are switched together: the capture reports the key, and the editor's own setting keeps
    // a tab from being inserted.
    m_keys->setCaptured(KeyCapture::Tab, overrides);
    setTabChangesFocus(overrides);
}

void TextViewWithPlaceholder::leaveByTab(Qt::Key key)
{
    // A slot may delete the editor, so `self` is tested before any member is used again.
    const QPointer<QWidget> self(this);
    const bool forwards = key == Qt::Key_Tab;
    emit forwards ? tabPressed() : backTabPressed();
    // The owner may have moved the focus itself.
    if (self && hasFocus())
        focusNextPrevChild(forwards);
}

bool TextViewWithPlaceholder::event(QEvent* event)
{
    if (event->type() == QEvent::Paint) { // the viewport's come to `paintEvent`
        QPainter painter(this);
        surfaceOf(*this, m_surface).paint(painter, rect());
    }

    // Each word is an edit of its own, or Undo would take back all that was typed since the last click.
    QTextCursor word = textCursor();
    // Decided before the event is handled, which changes the character before the caret, so that
    // the begin and end of the block always pair up. After `one `, typing `two` opens a step at
    // the `t`. At the start of the document there is no character before the caret, and no block
    // is opened.
    const bool beginsWord = isTyped(*event) && document()->characterAt(word.position() - 1).isSpace();
    if (beginsWord)
        word.beginEditBlock();
    const bool handled = QPlainTextEdit::event(event);
    if (beginsWord)
        word.endEditBlock();

    // The border depends on the focus, so it is redrawn even when a menu borrows the focus; only
    // `focusChange` is held back then.
    const bool isFocusEvent = event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut;
    if (isFocusEvent)
        update();
    if (isFocusEvent && !concernsMenu(*static_cast<QFocusEvent*>(event)))
        emit focusChange(event->type() == QEvent::FocusIn);
    return handled;
}

/// A whole drag takes place in here. Qt takes the text away if it was dropped elsewhere.
void TextViewWithPlaceholder::mouseMoveEvent(QMouseEvent* event)
{
    const QPointer self(this);
    // A drop elsewhere leaves the document shorter, and Undo brings the text back. A move within
    // the editor keeps the length, so it stands. The editor may be gone when the drag ends.
    const int length = document()->characterCount();
    QPlainTextEdit::mouseMoveEvent(event);
    if (self && document()->characterCount() < length)
        undo();
}

void TextViewWithPlaceholder::insertFromMimeData(const QMimeData* source)
{
    QString text = source->text();
    // Tabs and line breaks are control characters as well, but count as spaces and stay.
    text.removeIf([](QChar each) { return each.category() == QChar::Other_Control && !each.isSpace(); });
    // The selection makes room, as the paste replaces it. The document counts one character more
    // than its text, for the end of the last block: 90 characters, 5 of them selected, and 20
    // pasted give 91 - 5 + 20 = 106.
    const qsizetype replaced = textCursor().selectionEnd() - textCursor().selectionStart();
    if (document()->characterCount() - replaced + text.size() <= TextBlock::longestText) {
        // Carries the filtered text alone, so no other format of the source reaches the editor.
        QMimeData shown;
        shown.setText(text);
        return QPlainTextEdit::insertFromMimeData(&shown);
    }

    const QString reason = tr("This is too long to be pasted here. There is room for %L1 characters in all.")
                               .arg(TextBlock::longestText);
    QToolTip::showText(viewport()->mapToGlobal(cursorRect().bottomLeft()), plainToolTip(reason), this);
    announceForAccessibility(reason);
}

void TextViewWithPlaceholder::paintEvent(QPaintEvent* event)
{
    // The cheap test comes first, since `toPlainText` copies the whole text. The second is needed
    // because composed text isn't part of the document yet.
    if (document()->isEmpty() && toPlainText().isEmpty()) {
        QPainter painter(viewport());
        // The width leaves out the document margin on both sides.
        TextBlock(m_placeholder, font(), viewport()->width() - 2 * Spacing::small)
            .draw(painter, viewport()->rect(), Colors::PaletteUnselectedButton, Qt::AlignCenter);
    }
    QPlainTextEdit::paintEvent(event);
}
