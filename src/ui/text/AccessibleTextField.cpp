/*
 * Lets assistive tools read, select and edit the text of a line edit. Reading goes by the
 * displayed text, so a masked password is given out as its mask. setText, deleteText and
 * insertText all end in replaceText, which selects a range and writes over it.
 */
#include "ui/text/AccessibleTextField.h"

#include "ui/text/BasicTextField.h"

// Qt asks with the object's class name and then those of its base classes, so subclasses get this
// description too. Null passes the question on.
QAccessibleInterface* AccessibleTextField::make(const QString& className, QObject* object)
{
    return className == BasicTextField::staticMetaObject.className()
               ? new AccessibleTextField(static_cast<BasicTextField*>(object))
               : nullptr;
}

AccessibleTextField::AccessibleTextField(QLineEdit* field)
    : QAccessibleWidget(field, QAccessible::EditableText)
{}

QLineEdit& AccessibleTextField::field() const
{
    return *static_cast<QLineEdit*>(object());
}

// The result is a bare pointer, so each cast must first pick the right base; `this` alone would
// point at the wrong one.
void* AccessibleTextField::interface_cast(QAccessible::InterfaceType type)
{
    if (type == QAccessible::TextInterface)
        return static_cast<QAccessibleTextInterface*>(this);
    if (type == QAccessible::EditableTextInterface)
        return static_cast<QAccessibleEditableTextInterface*>(this);
    return QAccessibleWidget::interface_cast(type);
}

QAccessible::State AccessibleTextField::state() const
{
    QAccessible::State state = QAccessibleWidget::state();
    state.editable = state.selectableText = true;
    state.readOnly = field().isReadOnly();
    state.passwordEdit = field().echoMode() != QLineEdit::Normal;
    return state;
}

QString AccessibleTextField::text(QAccessible::Text kind) const
{
    return kind == QAccessible::Value ? field().displayText() : QAccessibleWidget::text(kind);
}

void AccessibleTextField::setText(QAccessible::Text kind, const QString& text)
{
    if (kind == QAccessible::Value)
        replaceText(0, characterCount(), text);
}

QString AccessibleTextField::text(int start, int end) const
{
    // A negative length would make mid return all the rest, so a reversed range is caught first.
    return end < start ? QString() : field().displayText().mid(start, end - start);
}

int AccessibleTextField::characterCount() const
{
    return field().displayText().size();
}

// Reports the whole text as one run without attributes, whatever the offset.
QString AccessibleTextField::attributes(int, int* start, int* end) const
{
    *start = 0;
    *end = characterCount();
    return {};
}

/// The field tells only which character is at a point, so its width is searched.
QRect AccessibleTextField::characterRect(int offset) const
{
    QRect box;
    // If columns 20 to 27 give the offset, the box is 8 wide. If none does, it stays empty.
    for (int x = 0; x < field().width(); ++x) {
        if (field().cursorPositionAt({x, 0}) == offset)
            box |= QRect(x, 0, 1, field().height());
    }
    return box.translated(field().mapToGlobal(QPoint()));
}

int AccessibleTextField::offsetAtPoint(const QPoint& point) const
{
    return field().cursorPositionAt(field().mapFromGlobal(point));
}

void AccessibleTextField::scrollToSubstring(int start, int)
{
    // A line edit scrolls to keep its caret in view, so the caret does move here.
    setCursorPosition(start);
}

int AccessibleTextField::cursorPosition() const
{
    return field().cursorPosition();
}

void AccessibleTextField::setCursorPosition(int position)
{
    field().setCursorPosition(position);
}

int AccessibleTextField::selectionCount() const
{
    return field().hasSelectedText() ? 1 : 0;
}

void AccessibleTextField::selection(int index, int* start, int* end) const
{
    // A line edit has one selection at most; an index past it gives the empty range 0 to 0.
    const bool exists = index < selectionCount();
    *start = exists ? field().selectionStart() : 0;
    *end = exists ? field().selectionEnd() : 0;
}

void AccessibleTextField::addSelection(int start, int end)
{
    // Takes a length, not an end: 2 to 5 becomes 2 and 3. Any earlier selection is replaced.
    field().setSelection(start, end - start);
}

void AccessibleTextField::setSelection(int, int start, int end)
{
    addSelection(start, end);
}

void AccessibleTextField::removeSelection(int)
{
    field().deselect();
}

void AccessibleTextField::deleteText(int start, int end)
{
    replaceText(start, end, {});
}

void AccessibleTextField::insertText(int offset, const QString& text)
{
    replaceText(offset, offset, text);
}

/// As typing does, so that the field's validator and its listeners have their say.
void AccessibleTextField::replaceText(int start, int end, const QString& text)
{
    // Read-only stops only the user's typing; insert would still change the text.
    if (field().isReadOnly())
        return;
    // With start equal to end this just places the caret, so insert adds text there without
    // removing any.
    addSelection(start, end);
    field().insert(text);
}
