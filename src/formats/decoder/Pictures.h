#pragma once

#include <QImage>

/// The decoder's side of formats/Images.h.
namespace formats::pictures {

/// Loads the plug-ins for every format, which a confined process no longer can.
void loadCodecs();

QSize measureBitmap(const QByteArray& data);
QImage draw(const QByteArray& data, QSize bounds);
QImage drawPart(const QByteArray& data, QSize size, const QRect& clip);

} // namespace formats::pictures
