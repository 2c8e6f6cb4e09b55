/*
 * Paints rounded boxes whose border lies wholly within the bounds, and gives widgets a drop shadow
 * whose colour follows the appearance.
 */
#include "ui/support/Surface.h"

#include "platform/Appearance.h"

#include <QGraphicsDropShadowEffect>
#include <QPainter>
#include <QWidget>

void Surface::paint(QPainter& painter, const QRectF& bounds) const
{
    if (borderWidth > 0 || !background.isClear())
        paint(painter, bounds, background.resolved());
}

void Surface::paint(QPainter& painter, const QRectF& bounds, const QBrush& fill) const
{
    // The pen is centred on its path, so the path moves in by half the border. A border of 2 and a
    // corner of 8 give an inset of 1 and a path radius of 7, which puts the outer edge back at 8.
    const bool hasBorder = borderWidth > 0 && !borderColor.isClear();
    const qreal inset = hasBorder ? borderWidth / 2 : 0;
    const qreal radius =
        std::max(0.0, std::min({cornerRadius, bounds.width() / 2, bounds.height() / 2}) - inset);

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(
        hasBorder ? QPen(borderColor.resolved(), borderWidth, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin)
                  : QPen(Qt::NoPen));
    painter.setBrush(fill);
    painter.drawRoundedRect(bounds.adjusted(inset, inset, -inset, -inset), radius, radius);
    painter.restore();
}

void Shadow::applyTo(QWidget* widget) const
{
    if (color.isClear())
        return widget->setGraphicsEffect(nullptr);
    auto* effect = new QGraphicsDropShadowEffect; // no child: Qt may be walking the children, to hide them
    effect->setOffset(offset);
    effect->setBlurRadius(2 * radius); // Qt's figure is the blur's whole width
    // The lambda copies the colour, since the effect can outlive this Shadow.
    Appearance::shared().dark.subscribe(effect, [effect, color = color] { effect->setColor(color); });
    widget->setGraphicsEffect(effect);
}
