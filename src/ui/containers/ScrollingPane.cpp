/*
 * Wraps a pane in a scroll view that hints at the pane's height for a fixed width.
 */
#include "ui/containers/ScrollingPane.h"

#include <QEvent>

ScrollingPane::ScrollingPane(QWidget* pane, int width) : m_width(width)
{
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setDocumentView(pane);
}

QSize ScrollingPane::sizeHint() const
{
    const int height = widget()->heightForWidth(m_width);
    // A negative result means that the pane's height doesn't depend on its width.
    return {m_width, height < 0 ? widget()->sizeHint().height() : height};
}

bool ScrollingPane::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return BasicScrollView::event(event);
}
