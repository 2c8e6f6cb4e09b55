#include "ui/buttons/CheckmarkButton.h"

#include "core/Colors.h"

#include <QPainter>

CheckmarkButton::CheckmarkButton(const QString& title, QWidget* parent) : ChoiceButton(title, 4, parent) {}

void CheckmarkButton::paintOnMark(QPainter& painter, const QRect& mark)
{
    // Drawn by hand: the icon's stroke is too fine at this size.
    painter.translate(QRectF(mark).center());
    painter.setPen(QPen(Colors::PaletteAllOnes.resolved(), 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({{-4, 0.5}, {-1.2, 3.2}, {4, -3.2}}));
}
