/*
 * Makes the rounded outline of a panel, paints the panel along it and cuts a window to it.
 */
#include "ui/sheets/PanelShape.h"

#include <QBitmap>
#include <QPainter>
#include <QWidget>

namespace {

/// Strong enough to set a panel off without the help of a shadow.
constexpr auto outlineColor = DynamicColor::opaque(0xBDC1C6, 0x555B61);

} // namespace

QPainterPath roundedOutline(const QRectF& bounds, double radius)
{
    QPainterPath outline;
    // The pen is centred on the path, so half a pixel goes on each side: for a width of 100 the
    // path runs from 0.5 to 99.5 and the line fills 0 to 100.
    outline.addRoundedRect(bounds.adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    return outline;
}

void paintPanel(QWidget* panel, const QPainterPath& outline, DynamicColor fill)
{
    QPainter painter(panel);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(outlineColor.resolved());
    painter.setBrush(fill.resolved());
    painter.drawPath(outline);
}

void maskPanel(QWidget* window, const QPainterPath& outline)
{
    QImage shape(window->size(), QImage::Format_ARGB32_Premultiplied);
    shape.fill(Qt::transparent);
    QPainter painter(&shape);
    painter.setRenderHint(QPainter::Antialiasing);
    // The painter's default pen is black as well, so the mask takes in the outline and not just
    // the ground.
    painter.setBrush(Qt::black);
    painter.drawPath(outline);
    painter.end();
    window->setMask(QBitmap::fromImage(shape.createAlphaMask()));
}
