/*
 * Turns each edit command into key events for whichever control has the focus. Whether a command
 * is enabled is worked out anew when asked, from the control's properties and its answer to an
 * input method query. While keys are being pressed, a shared flag makes all these commands
 * unavailable, so that they can't trigger themselves.
 */
#include "app/menus/EditCommands.h"

#include <QCoreApplication>
#include <QInputMethodQueryEvent>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QWidget>

#include <algorithm>
#include <array>

namespace {

using enum Command;

constexpr std::array editCommands{Undo, Redo, Cut, Copy, Paste, SelectAll};

/// True for a control that does not tell.
bool isAvailable(const QWidget& control, const char* property)
{
    const QVariant answer = control.property(property);
    // A missing property gives an invalid variant, so only an explicit false disables Undo or
    // Redo.
    return !answer.isValid() || answer.toBool();
}

/// Asked by an event, so that whoever takes the control's keys can answer in its place.
QVariant selectionIn(QWidget* control)
{
    QInputMethodQueryEvent query(Qt::ImCurrentSelection);
    QCoreApplication::sendEvent(control, &query);
    return query.value(Qt::ImCurrentSelection);
}

} // namespace

EditCommands::EditCommands(QWidget* window, std::function<QWidget*()> focusedControl)
    : m_focusedControl(std::move(focusedControl)), m_commands(window)
{
    for (const Command command : editCommands) {
        m_commands.add(
            command, [=, this] { pressKeysOf(command); },
            [=, this] { return CommandState::enabledIf(isPossible(command)); });
    }
}

bool EditCommands::includes(Command command)
{
    return std::ranges::find(editCommands, command) != editCommands.end();
}

bool EditCommands::isPossible(Command command) const
{
    QWidget* control = m_focusedControl();
    if (!control || m_isPressingKeys)
        return false;
    const bool isEditable = control->testAttribute(Qt::WA_InputMethodEnabled);
    const QVariant selection = selectionIn(control);
    // Read-only text with a selection can thus be copied but not cut.
    const bool hasSelection = !selection.toString().isEmpty();

    switch (command) {
    case Undo:
        return isEditable && isAvailable(*control, "undoAvailable");
    case Redo:
        return isEditable && isAvailable(*control, "redoAvailable");
    case Cut:
        return isEditable && hasSelection;
    case Copy:
        return hasSelection;
    case SelectAll:
        // An empty selection is still a valid answer: in a control that has text but nothing
        // selected, Copy is off and Select All on.
        return selection.isValid();
    default:
        return isEditable;
    }
}

void EditCommands::pressKeysOf(Command command)
{
    // Qt offers these keys to the shortcuts too, and the menu's entry would take them again, without end.
    const QScopedValueRollback pressing(m_isPressingKeys, true);
    // Each command in `editCommands` needs at least one shortcut, as the first key of the first
    // one is sent.
    const QKeyCombination keys = describe(command).shortcuts.first()[0];
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, keys.key(), keys.keyboardModifiers());
        // Asked again for the release, since the press may have moved the focus or removed the
        // control.
        if (QWidget* control = m_focusedControl())
            QCoreApplication::sendEvent(control, &event);
    }
}
