#include "praxion/view/text/TextLayer.h"

#include "praxion/view/text/AccessibleTextLayer.h"

TextLayer::TextLayer(QWidget* parent) : QWidget(parent)
{
    QAccessible::installFactory(AccessibleTextLayer::make);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFocusPolicy(Qt::StrongFocus);
}

void TextLayer::setTranscript(std::shared_ptr<const Transcript> transcript, int caret)
{
    m_transcript = std::move(transcript);
    m_anchor = m_caret = std::clamp(caret, 0, m_transcript->size());
}

void TextLayer::introduce(const QString& name)
{
    m_name = name;
    if (!QAccessible::isActive())
        return;
    // A screen reader ignores the focus coming to where it is, and remembers the old text's caret and name.
    QAccessible::deleteAccessibleInterface(
        QAccessible::uniqueId(QAccessible::queryAccessibleInterface(this)));
    if (hasFocus()) {
        QAccessibleEvent event(this, QAccessible::Focus);
        QAccessible::updateAccessibility(&event);
    }
}

void TextLayer::select(int anchor, int caret)
{
    const std::pair before(m_anchor, m_caret);
    adoptSelection(anchor, caret);
    if (before != std::pair(m_anchor, m_caret))
        emit moved();
}

void TextLayer::adoptSelection(int anchor, int caret)
{
    const Transcript::Extent before = selection();
    const int caretBefore = m_caret;
    m_anchor = std::clamp(anchor, 0, m_transcript->size());
    m_caret = std::clamp(caret, 0, m_transcript->size());

    const Transcript::Extent now = selection();
    if (now != before && (now.length() > 0 || before.length() > 0)) {
        QAccessibleTextSelectionEvent event(this, now.start, now.end);
        event.setCursorPosition(m_caret);
        QAccessible::updateAccessibility(&event);
    } else if (m_caret != caretBefore) {
        QAccessibleTextCursorEvent event(this, m_caret);
        QAccessible::updateAccessibility(&event);
    }
}

void TextLayer::setCaretRect(const QRect& rect)
{
    if (std::exchange(m_caretRect, rect) == rect || !hasFocus())
        return;
    // A magnifier looks for the caret when it hears of a move. A screen reader has spoken of this one
    // already.
    QAccessibleTextCursorEvent event(this, m_caret);
    QAccessible::updateAccessibility(&event);
}

QVariant TextLayer::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return query == Qt::ImCurrentSelection ? m_transcript->textOf(selection())
                                           : QWidget::inputMethodQuery(query);
}
