#pragma once

#include "core/DynamicColor.h"

#include <QPointF>

class QBrush;
class QPainter;
class QRectF;
class QWidget;

/// A filled rectangle with rounded corners and a border inside its edge.
struct Surface
{
    DynamicColor background = {};
    DynamicColor borderColor = {};
    qreal borderWidth = 0;

    /// Limited to half the shorter side, so a large radius makes a pill.
    qreal cornerRadius = 0;

    void paint(QPainter& painter, const QRectF& bounds) const;

    /// With `fill` in place of the background.
    void paint(QPainter& painter, const QRectF& bounds, const QBrush& fill) const;
};

/// A drop shadow; y grows downward.
struct Shadow
{
    DynamicColor color = {};
    QPointF offset = {};
    qreal radius = 0;

    /// Takes the place of the widget's graphics effect. A clear colour removes it.
    void applyTo(QWidget* widget) const;
};
