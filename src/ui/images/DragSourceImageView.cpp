#include "ui/images/DragSourceImageView.h"

#include <QApplication>
#include <QDrag>
#include <QMimeData>
#include <QMouseEvent>

void DragSourceImageView::mouseMoveEvent(QMouseEvent* event)
{
    const QPointF travel = event->globalPosition() - event->point(0).globalPressPosition();
    if (!m_allowsCopy || image().isNull() || event->buttons() != Qt::LeftButton
        || travel.manhattanLength() < QApplication::startDragDistance())
        return BasicImageView::mouseMoveEvent(event);

    auto* content = new QMimeData;
    content->setImageData(image().toImage());
    auto* drag = new QDrag(this);
    drag->setMimeData(content);
    drag->setPixmap(grab(imageRect()));
    drag->setHotSpot(event->pos() - imageRect().topLeft());
    drag->exec(Qt::CopyAction);
}
