#pragma once

#include <QPixmap>

class QIcon;

// Images made from other images. Lengths are in device-independent pixels, a result has the pixel ratio
// of its source, and a null image comes back as it is.

/// The image in one colour, with its transparency kept. Cached by image and colour.
QPixmap tintedImage(const QPixmap& image, const QColor& color);

/// Turned counter-clockwise about the centre of a square of its longer side.
QPixmap rotatedImage(const QPixmap& image, qreal degrees);

QPixmap roundedImage(const QPixmap& image, qreal radius);
QPixmap mirroredImage(const QPixmap& image);
QPixmap upsideDownImage(const QPixmap& image);

/// The image centred on the circle that shows under the pointer.
QPixmap hoverCircleImage(const QPixmap& image, QSize size);

/// An icon in the home page's colours for the current appearance, centred on a square.
QPixmap circledIconImage(const QIcon& icon, bool withCircle, int side, int iconSide);

QPixmap solidColorImage(const QColor& color, QSize size);
