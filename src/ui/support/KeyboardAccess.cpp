/*
 * Filters the events of the whole application, ahead of the widgets they are meant for, and
 * consumes none. Key and mouse presses update the input count and the click flag; navigation keys,
 * mouse presses and focus changes lead to `setNavigatingByKeyboard`, which combines them with the
 * state of the screen reader and publishes the result in `enabled`.
 */
#include "ui/support/KeyboardAccess.h"

#include <QAccessible>
#include <QApplication>
#include <QKeyEvent>
#include <QPointer>

namespace {

bool isNavigationKey(int key)
{
    switch (key) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
    case Qt::Key_F6:
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
        return true;
    default:
        return false;
    }
}

} // namespace

bool isModifierKey(int key)
{
    constexpr int modifiers[] = {Qt::Key_Shift, Qt::Key_Control,  Qt::Key_Alt,       Qt::Key_Meta,
                                 Qt::Key_AltGr, Qt::Key_CapsLock, Qt::Key_Multi_key, Qt::Key_Mode_switch};
    return std::ranges::find(modifiers, key) != std::end(modifiers);
}

KeyboardAccess& KeyboardAccess::shared()
{
    // The instance dies with the application object, its parent. The pointer then becomes null,
    // and a later application object gets a new one.
    static QPointer<KeyboardAccess> instance;
    if (!instance)
        instance = new KeyboardAccess(qApp);
    return *instance;
}

KeyboardAccess::KeyboardAccess(QObject* parent) : QObject(parent), enabled(QAccessible::isActive())
{
    qApp->installEventFilter(this);
}

bool KeyboardAccess::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::ShortcutOverride: // the only sign of a key that a shortcut takes
    case QEvent::KeyPress: {
        const auto* key = static_cast<QKeyEvent*>(event);
        // Holding a key down or pressing just Shift is no new input. One key can arrive as
        // `ShortcutOverride` and again as `KeyPress`, and so count more than once: compare counts
        // for a change, not for a number of keys.
        if (!key->isAutoRepeat() && !isModifierKey(key->key())) {
            ++m_inputCount;
            m_followsClick = false;
        }
        if (isNavigationKey(key->key()))
            setNavigatingByKeyboard(true);
        break;
    }
    case QEvent::MouseButtonPress:
        ++m_inputCount;
        m_followsClick = true;
        // Does not force the value off, since a running screen reader keeps it on.
        setNavigatingByKeyboard(false);
        break;
    case QEvent::FocusIn: // a screen reader may have started since
        if (QAccessible::isActive())
            setNavigatingByKeyboard(true);
        break;
    default:
        break;
    }
    return false;
}

void KeyboardAccess::setNavigatingByKeyboard(bool navigating)
{
    const bool on = navigating || QAccessible::isActive();
    if (on != enabled.value())
        enabled.set(on);
}
