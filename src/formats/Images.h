#pragma once

#include <QImage>

namespace formats {

/// Decodes a raster image, or renders an SVG, shrunk to fit `bounds`. Null when the data is no image or
/// would need an unreasonable amount of memory.
QImage decodeImage(const QByteArray& data, QSize bounds);

QByteArray encodePng(const QImage& image);

} // namespace formats
