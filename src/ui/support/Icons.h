#pragma once

// The images that resources/icons.txt names. They are vector drawings, sharp at any size. A name that
// is not listed draws a question mark and logs an error, which fails a test.

#include "core/Colors.h"

#include <QIcon>

class QPainter;

bool hasIcon(const QString& name);

/// Follows the appearance, and is grey when disabled.
QIcon namedIcon(const QString& name, DynamicColor tint = Colors::PaletteNavbarAndButtonsForeground);

/// Draws the image as large as fits, centred in `box`.
void paintIcon(QPainter& painter, const QRect& box, const QString& name, const QColor& tint);

QPixmap iconPixmap(const QString& name, QSize size, const QColor& tint, qreal pixelRatio);
