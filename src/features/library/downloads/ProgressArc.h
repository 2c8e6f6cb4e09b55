#pragma once

#include <QPainter>

/// Strokes `fraction` of the circle in `box`, clockwise from the top.
inline void drawProgressArc(QPainter& painter, const QRectF& box, qreal fraction)
{
    constexpr int fullCircle = 360 * 16;
    if (fraction > 0)
        painter.drawArc(box, fullCircle / 4, -qRound(std::min(fraction, 1.0) * fullCircle));
}
