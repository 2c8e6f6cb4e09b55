/*
 * Builds its gradients at paint time from two stored colours, and draws them either through the
 * surface or, for the slanted view, as a polygon over it.
 */
#include "ui/views/GradientView.h"

#include <QPainter>

void GradientView::setColors(DynamicColor starting, DynamicColor ending)
{
    m_startingColor = starting;
    m_endingColor = ending;
    update();
}

QLinearGradient GradientView::gradient(QPointF from, QPointF to) const
{
    QLinearGradient gradient(from, to);
    gradient.setStops({{0, m_startingColor}, {1, m_endingColor}});
    return gradient;
}

void GradientView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    surface().paint(painter, rect(), gradient({0, 0}, QPointF(0, height())));
}

SlantedGradientView::SlantedGradientView(QWidget* parent) : GradientView(parent)
{
    setColors(Colors::color425BA1, DynamicColor::opaque(0xE53872));
}

void SlantedGradientView::paintEvent(QPaintEvent* event)
{
    // Skips `GradientView`, whose fade would also fill the strip below the slanted edge.
    BasicView::paintEvent(event);

    const QRectF bounds = rect();
    const qreal reach = (bounds.width() + bounds.height()) / 2; // at 45 degrees, to the far corner
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // In a view of 300 by 100 the reach is 200, and the line at right angles to the fade's end
    // passes through the top right corner, so the ending colour is reached just there.
    painter.setBrush(gradient(bounds.bottomLeft(), bounds.bottomLeft() + QPointF(reach, -reach)));
    painter.drawPolygon(QPolygonF{bounds.bottomLeft(), bounds.topLeft(), bounds.topRight(),
                                  bounds.bottomRight() - QPointF(0, bottomOffset)});
}
