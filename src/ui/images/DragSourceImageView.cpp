/*
 * Turns a mouse move with the left button held into a copy drag of the picture, and hands moves
 * that do not qualify to the base class.
 */
#include "ui/images/DragSourceImageView.h"

#include <QApplication>
#include <QDrag>
#include <QMimeData>
#include <QMouseEvent>

namespace {
constexpr QSize largestPreview(256, 256);
}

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
    // The drop carries the picture at full size; only this preview is scaled, to at most the size
    // shown and 256 pixels a side.
    drag->setPixmap(image().scaled(imageRect().size().boundedTo(largestPreview), Qt::KeepAspectRatio,
                                   Qt::SmoothTransformation));
    drag->setHotSpot(drag->pixmap().rect().center());
    drag->exec(Qt::CopyAction);
}
