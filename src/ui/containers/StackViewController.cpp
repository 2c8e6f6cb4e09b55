/*
 * Puts a non-scrolling stack inside a scroll view and forwards item calls to it.
 */
#include "ui/containers/StackViewController.h"

#include <QScrollBar>

StackViewController::StackViewController(QWidget* parent)
    : BasicScrollView(parent), m_stack(new NoScrollStackViewController)
{
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setDocumentView(m_stack);
}

void StackViewController::scrollToItem(QWidget* item)
{
    // An item's `y` counts from the stack's top, and the scroll bar clamps it near the end.
    if (itemVCs().contains(item))
        verticalScrollBar()->setValue(item->y());
}
