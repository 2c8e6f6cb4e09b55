/*
 * One view swallows pointer input, and the other turns a burst of wheel events into a single
 * signal.
 */
#include "ui/controls/InputViews.h"

#include <QWheelEvent>

namespace {
constexpr auto pauseBetweenBursts = 250ms;
}

PreventInteractionView::PreventInteractionView(QWidget* parent) : BasicView(parent)
{
    setAttribute(Qt::WA_NoMousePropagation);
    setCursor(Qt::ArrowCursor);
    installEventFilter(this); // ahead of the base view's click and hover
}

bool PreventInteractionView::eventFilter(QObject*, QEvent* event)
{
    // Qt counts Enter as a pointer event but not Leave.
    const bool isPointerInput = event->isPointerEvent() || event->type() == QEvent::Leave;
    if (isPointerInput)
        event->accept();
    return isPointerInput;
}

void ScrollWheelView::wheelEvent(QWheelEvent* event)
{
    event->accept();
    // A new gesture counts as a new burst, even within the pause.
    if (event->phase() == Qt::ScrollBegin)
        m_burst.stop();
    const QPoint delta = event->angleDelta();
    if (delta.isNull()) // as at the very start of a gesture
        return;

    const bool isFirst = !m_burst.isActive();
    // Each event restarts the pause, so events 100 ms apart emit one signal.
    m_burst.start(pauseBetweenBursts, [] {});
    if (isFirst)
        delta.x() < 0 || delta.y() < 0 ? emit onScrollRight() : emit onScrollLeft();
}
