#pragma once

#include "core/DynamicColor.h"

#include <QPainterPath>

class QWidget;

/// A rounded rectangle whose one-pixel outline lies just within `bounds`.
QPainterPath roundedOutline(const QRectF& bounds, double radius);

/// Paints the ground and the outline of a sheet or popup.
void paintPanel(QWidget* panel, const QPainterPath& outline, DynamicColor fill);

/// Cuts a translucent window to its outline. Without a compositor its clear parts would be black.
void maskPanel(QWidget* window, const QPainterPath& outline);
