/*
 * Makes tinted and rounded copies of a pixmap. Both go through `painted`, which sets up a
 * transparent canvas of the source's size and pixel ratio and lets the caller draw in
 * device-independent pixels. Both then rely on the SourceIn mode, which keeps the opacity already
 * on the canvas and replaces its colour.
 */
#include "ui/images/ImageHelpers.h"

#include <QPainter>
#include <QPixmapCache>

namespace {

template <class Paint>
QPixmap painted(QSizeF size, qreal pixelRatio, Paint paint)
{
    QPixmap canvas((size * pixelRatio).toSize());
    canvas.setDevicePixelRatio(pixelRatio);
    canvas.fill(Qt::transparent);
    // An empty size gives a null canvas, which a painter cannot be opened on.
    if (!canvas.isNull()) {
        QPainter painter(&canvas);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        painter.setPen(Qt::NoPen);
        paint(painter, QRectF({}, size));
    }
    return canvas;
}

} // namespace

QPixmap tintedImage(const QPixmap& image, const QColor& color)
{
    if (image.isNull())
        return image;
    // The cache key of a pixmap changes with its content, so an altered image does not find an old
    // tint. The colour counts with its alpha.
    const QString key = QStringLiteral("tint/%1/%2").arg(image.cacheKey()).arg(color.rgba());
    QPixmap tinted;
    if (QPixmapCache::find(key, &tinted))
        return tinted;

    tinted = painted(image.deviceIndependentSize(), image.devicePixelRatio(),
                     [&](QPainter& painter, const QRectF& bounds) {
                         painter.drawPixmap(0, 0, image);
                         // From here on a pixel that is half transparent takes the colour at half
                         // strength, and a clear one stays clear.
                         painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
                         painter.fillRect(bounds, color);
                     });
    QPixmapCache::insert(key, tinted);
    return tinted;
}

QPixmap roundedImage(const QPixmap& image, qreal radius)
{
    // A clip would leave jagged corners; painting into a filled shape keeps them smooth.
    return painted(image.deviceIndependentSize(), image.devicePixelRatio(),
                   [&](QPainter& painter, const QRectF& bounds) {
                       // Black serves for its full opacity alone; the picture replaces it below.
                       painter.setBrush(Qt::black);
                       painter.drawRoundedRect(bounds, radius, radius);
                       painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
                       painter.drawPixmap(0, 0, image);
                   });
}
