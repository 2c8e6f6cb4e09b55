#pragma once

#include <QImage>

// Pictures from outside, bitmaps and SVG alike, are decoded in a confined process. These calls wait for it,
// and belong off the main thread. An image is null when the data is no picture, or would take an
// unreasonable amount of time or memory.

namespace formats {

/// A bitmap shrunk to fit `bounds`, or an SVG drawn to fit them, on white.
QImage decodeImage(const QByteArray& data, QSize bounds);

/// The same, for a caller that remembers failures. Throws DecoderUnavailable.
QImage decodeImageOrThrow(const QByteArray& data, QSize bounds);

/// What lies within `clip` when the whole picture is scaled to `size`. An SVG is sharp at any size.
QImage decodeImagePart(const QByteArray& data, QSize size, const QRect& clip);

/// From the header of a bitmap that browsers show. Invalid for anything else, which is told at once.
QSize measureBitmap(const QByteArray& data);

QByteArray encodePng(const QImage& image);

/// Only for what `encodePng` wrote, which is safe to read in this process. Shrunk to fit `bounds`, and on
/// white: many a cover is black on nothing.
QImage decodeOwnPng(const QByteArray& png, QSize bounds);

} // namespace formats
