/*
 * Filters its own events, so that pointer input is accepted and goes no further.
 */
#include "ui/views/PreventInteractionView.h"

#include <QEvent>

PreventInteractionView::PreventInteractionView(QWidget* parent) : BasicView(parent)
{
    setAttribute(Qt::WA_NoMousePropagation);
    setCursor(Qt::ArrowCursor);
    installEventFilter(this); // ahead of the base view's click and hover
}

bool PreventInteractionView::eventFilter(QObject*, QEvent* event)
{
    // Leave is a plain QEvent, which isPointerEvent does not cover.
    const bool isPointerInput = event->isPointerEvent() || event->type() == QEvent::Leave;
    if (isPointerInput)
        event->accept();
    return isPointerInput;
}
