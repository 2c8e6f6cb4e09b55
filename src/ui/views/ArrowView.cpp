/*
 * Draws the body and its pointer as one closed path, so that the border runs round both without a
 * seam. `calloutOutline` knows just the pointer on top, and `paintEvent` flips the painter for one
 * below. `setArrowDirection` reserves the same `arrowHeight` as a margin on the pointer's side, so
 * the margin and the outline have to agree on it.
 */
#include "ui/views/ArrowView.h"

#include "core/Colors.h"

#include <QPainter>
#include <QPainterPath>

namespace {

/// With the pointer on top.
QPainterPath calloutOutline(const QRectF& bounds)
{
    constexpr qreal radius = 8;
    constexpr qreal halfBase = 12;
    const QRectF body = bounds.adjusted(0, ArrowView::arrowHeight, 0, 0);
    const qreal middle = body.center().x();
    const qreal base = body.top();
    const qreal tip = bounds.top();

    // Starts at the pointer's left foot and runs clockwise. Control points level with the base and
    // the tip let each curve leave the edge flat and round off the tip.
    QPainterPath path({middle - halfBase, base});
    path.cubicTo(middle - 8, base, middle - 4, tip, middle, tip);
    path.cubicTo(middle + 4, tip, middle + 8, base, middle + halfBase, base);

    QRectF corner(0, 0, 2 * radius, 2 * radius);
    corner.moveTopRight(body.topRight());
    // `arcTo` first draws a line from the current point to the start of the arc, which gives the
    // straight sides. Negative sweeps run clockwise, so the corners must come in this order.
    path.arcTo(corner, 90, -90);
    corner.moveBottomRight(body.bottomRight());
    path.arcTo(corner, 0, -90);
    corner.moveBottomLeft(body.bottomLeft());
    path.arcTo(corner, 270, -90);
    corner.moveTopLeft(body.topLeft());
    path.arcTo(corner, 180, -90);
    path.closeSubpath();
    return path;
}

} // namespace

ArrowView::ArrowView(QWidget* parent) : BasicView(parent)
{
    setSurface({.background = Colors::PaletteAllOnes, .borderColor = Colors::frost7, .borderWidth = 2});
    setArrowDirection(m_direction);
}

void ArrowView::setArrowDirection(ArrowDirection direction)
{
    m_direction = direction;
    const bool up = direction == ArrowDirection::up;
    setContentsMargins(0, up ? arrowHeight : 0, 0, up ? 0 : arrowHeight);
    update();
}

void ArrowView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    if (m_direction == ArrowDirection::down) {
        // Maps y to height - y: in a view 60 high, a tip at 1 lands at 59.
        painter.translate(0, height());
        painter.scale(1, -1);
    }
    // A pen straddles its path, so half its width is kept free: a border of 2 needs an inset of 1.
    const qreal inset = surface().borderWidth / 2;
    painter.setPen(QPen(surface().borderColor.resolved(), surface().borderWidth));
    painter.setBrush(backgroundColor().resolved());
    painter.drawPath(calloutOutline(QRectF(rect()).adjusted(inset, inset, -inset, -inset)));
}
