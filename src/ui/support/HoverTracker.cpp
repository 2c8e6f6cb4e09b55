/*
 * Turns the Enter, Leave, WindowActivate and Hide events of one widget into signals, from an event
 * filter that lets every event go on to the widget. `enter()` and `leave()` share the flag
 * `m_hovered`, so that `hoverChanged` is sent only when it flips. `refreshHover` needs no tracker:
 * it posts a mouse move to the window, from which Qt works out anew what lies under the pointer.
 */
#include "ui/support/HoverTracker.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

HoverTracker::HoverTracker(QWidget* widget)
    : QObject(widget), m_widget(widget), m_widgetClass(widget->metaObject())
{
    widget->installEventFilter(this);
}

bool HoverTracker::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::Enter:
        if (m_widget->isActiveWindow())
            enter();
        break;
    // No second Enter comes for a pointer that was already inside when the window became active,
    // so the hover begins here.
    case QEvent::WindowActivate:
        if (m_widget->underMouse())
            enter();
        break;
    case QEvent::Leave:
        // A widget that is destroyed under the pointer is sent this when only its QWidget is left.
        if (m_widget->metaObject()->inherits(m_widgetClass))
            leave();
        break;
    case QEvent::Hide:
        // Silently, since a widget also hides while its owner is being destroyed.
        m_hovered = false;
        break;
    default:
        break;
    }
    return false;
}

void HoverTracker::enter()
{
    if (std::exchange(m_hovered, true))
        return;
    emit hoverChanged(true);
    emit entered();
}

void HoverTracker::leave()
{
    // An entry that did not count, as in an inactive window, still ends in `left`, but not in
    // `hoverChanged(false)`.
    if (std::exchange(m_hovered, false))
        emit hoverChanged(false);
    emit left();
}

void refreshHover(const QWidget* view)
{
    QWindow* window = view->window()->windowHandle();
    if (!window || !view->underMouse() || QGuiApplication::mouseButtons())
        return;
    const QPointF pointer = QCursor::pos();
    const QPointF place = window->mapFromGlobal(pointer);
    QCoreApplication::postEvent(window,
                                new QMouseEvent(QEvent::MouseMove, place, place, pointer, Qt::NoButton,
                                                Qt::NoButton, QGuiApplication::keyboardModifiers()));
}
