/*
 * Decides for each key event of a widget whether to keep it from the widget. `press` puts a
 * captured key in `m_held`, and `release` reports it only if it is still the one held. Keys go
 * through `keyOf` before they are compared, so that variants of a key count as one. `m_held`
 * changes only in `hold`, which therefore also knows when to send `activationHeld`.
 */
#include "ui/support/KeyCapture.h"

#include <QKeyEvent>
#include <QWidget>

namespace {

Qt::Key keyOf(const QKeyEvent& event)
{
    if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter)
        return Qt::Key_Space;
    if (event.key() == Qt::Key_Tab && event.modifiers().testFlag(Qt::ShiftModifier))
        return Qt::Key_Backtab;
    return Qt::Key(event.key());
}

bool isTab(Qt::Key key)
{
    return key == Qt::Key_Tab || key == Qt::Key_Backtab;
}

bool mayBeShortcut(const QKeyEvent& event)
{
    return event.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
}

} // namespace

KeyCapture::KeyCapture(QWidget* widget, Groups groups) : QObject(widget), m_widget(widget), m_groups(groups)
{
    widget->installEventFilter(this);
}

bool KeyCapture::eventFilter(QObject*, QEvent* event)
{
    const auto key = [event]() -> const QKeyEvent& { return *static_cast<QKeyEvent*>(event); };
    bool taken = false;
    switch (event->type()) {
    case QEvent::ShortcutOverride:
        // An accepted override makes Qt deliver the key as an ordinary press instead of triggering
        // a shortcut. Combinations with Control, Alt or Meta are left to the shortcuts.
        taken = captures(keyOf(key())) && !mayBeShortcut(key());
        break;
    case QEvent::KeyPress:
        taken = press(key());
        break;
    case QEvent::KeyRelease:
        taken = release(key());
        break;
    case QEvent::FocusOut:
        // The release will now go to another widget, so without this the key would stay held and
        // `activationHeld(false)` would not follow.
        hold(Qt::Key_unknown);
        break;
    default:
        break;
    }
    if (taken)
        event->accept();
    return taken;
}

bool KeyCapture::captures(Qt::Key key) const
{
    if (!m_widget->isEnabled())
        return false;
    switch (key) {
    case Qt::Key_Space: {
        // A text field passes Return on to its parents after using it.
        const QWidget* focused = m_widget->focusWidget();
        // `focusWidget()` names the child that last took the focus in here even when the focus has
        // since left, hence the further question whether it has it now.
        return m_groups.testFlag(Activation) && (m_widget->hasFocus() || !focused || !focused->hasFocus());
    }
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        return m_groups.testFlag(Tab);
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
        return m_groups.testFlag(Arrows);
    case Qt::Key_Escape:
        return m_groups.testFlag(Escape);
    case Qt::Key_Equal:
    case Qt::Key_Minus:
        return m_groups.testFlag(EqualAndMinus);
    default:
        return false;
    }
}

bool KeyCapture::press(const QKeyEvent& event)
{
    const Qt::Key key = keyOf(event);
    // Modifiers rule out a press only for the activation keys: Ctrl+Return passes on, while
    // Ctrl+Left is captured if no shortcut took it.
    const bool isDisabledShortcut = key == Qt::Key_Space && mayBeShortcut(event);
    if (!captures(key) || isDisabledShortcut) {
        hold(Qt::Key_unknown);
        return false;
    }
    // A repeat of a key that is not held, such as one pressed before the focus came here, is
    // swallowed without a signal.
    if (!event.isAutoRepeat())
        hold(key);
    else if (key == m_held)
        emit repeated(key);
    return true;
}

// Shift+Tab is held as `Key_Backtab`. If Shift goes up first, the release arrives as `Key_Tab` and
// is still reported as `Key_Backtab`.
bool KeyCapture::release(const QKeyEvent& event)
{
    // Shift may be let go before Tab is.
    const Qt::Key key = isTab(m_held) && isTab(keyOf(event)) ? m_held : keyOf(event);
    if (key != m_held || key == Qt::Key_unknown)
        return false;
    // Auto-repeat may send releases while the key is down; they are swallowed, and the key stays
    // held.
    if (!event.isAutoRepeat()) {
        // Cleared first, so for Space `activationHeld(false)` comes before `released`.
        hold(Qt::Key_unknown);
        emit released(key);
    }
    return true;
}

void KeyCapture::hold(Qt::Key key)
{
    // Going from Space to Space sends nothing. Where the two states differ, the negated old one is
    // the new one.
    const bool wasActivating = std::exchange(m_held, key) == Qt::Key_Space;
    if (wasActivating != (key == Qt::Key_Space))
        emit activationHeld(!wasActivating);
}
