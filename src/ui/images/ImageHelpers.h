#pragma once

#include <QPixmap>

// Images made from other images. Lengths are in device-independent pixels, a result has the pixel ratio
// of its source, and a null image comes back as it is.

/// The image in one colour, with its transparency kept. Cached by image and colour.
QPixmap tintedImage(const QPixmap& image, const QColor& color);

QPixmap roundedImage(const QPixmap& image, qreal radius);
