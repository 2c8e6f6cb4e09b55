/*
 * Filters the events of one widget: the first Show schedules taking the focus, FocusIn notes
 * whether full keyboard access is on, and the activation keys become `onKeyPress` without reaching
 * the widget.
 */
#include "ui/support/KeyboardFocusAndActionModifier.h"

#include "ui/support/KeyboardAccess.h"

#include <QKeyEvent>
#include <QWidget>

KeyboardFocusAndActionModifier::KeyboardFocusAndActionModifier(QWidget* widget)
    : QObject(widget), m_widget(widget)
{
    widget->setFocusPolicy(Qt::TabFocus);
    widget->installEventFilter(this);
}

bool KeyboardFocusAndActionModifier::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::Show:
        // The flag is set at once, so later shows leave the focus alone. The call is deferred, and
        // the widget may be hidden again by then.
        if (!std::exchange(m_wasShown, true))
            callSoon(this, [this] {
                if (m_widget->isVisible())
                    m_widget->setFocus();
            });
        break;
    case QEvent::FocusIn:
        // Read only as the focus arrives: if keyboard access changes later, `m_isFocused` keeps
        // its value until the next focus event.
        m_isFocused = isFullKeyboardAccessEnabled();
        if (m_isFocused)
            emit onFocus();
        break;
    case QEvent::FocusOut:
        m_isFocused = false;
        break;
    case QEvent::KeyPress:
        if (const int key = static_cast<QKeyEvent*>(event)->key();
            key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space) {
            event->accept();
            emit onKeyPress();
            return true;
        }
        break;
    default:
        break;
    }
    return false;
}
