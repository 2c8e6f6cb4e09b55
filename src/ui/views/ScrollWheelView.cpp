/*
 * Signals on the first wheel step that has a distance, then stays quiet until the steps pause or a
 * new gesture begins.
 */
#include "ui/views/ScrollWheelView.h"

#include <QWheelEvent>

namespace {
constexpr auto pauseBetweenBursts = 250ms;
}

void ScrollWheelView::wheelEvent(QWheelEvent* event)
{
    event->accept();
    if (event->phase() == Qt::ScrollBegin)
        m_burst.stop();
    const QPoint delta = event->angleDelta();
    if (delta.isNull()) // as at the very start of a gesture
        return;

    const bool isFirst = !m_burst.isActive();
    m_burst.start(pauseBetweenBursts, [] {});
    // A negative value on either axis wins, so (5, -10) goes right.
    if (isFirst)
        delta.x() < 0 || delta.y() < 0 ? emit onScrollRight() : emit onScrollLeft();
}
