#include "ui/images/ImageHelpers.h"

#include "core/Colors.h"

#include <QGuiApplication>
#include <QIcon>
#include <QPainter>
#include <QPixmapCache>

namespace {

template <class Paint>
QPixmap painted(QSizeF size, qreal pixelRatio, Paint paint)
{
    QPixmap canvas((size * pixelRatio).toSize());
    canvas.setDevicePixelRatio(pixelRatio);
    canvas.fill(Qt::transparent);
    if (!canvas.isNull()) {
        QPainter painter(&canvas);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        painter.setPen(Qt::NoPen);
        paint(painter, QRectF({}, size));
    }
    return canvas;
}

void drawCentred(QPainter& painter, const QPixmap& image, QPointF centre)
{
    painter.drawPixmap(centre - QRectF({}, image.deviceIndependentSize()).center(), image);
}

QPixmap onCircle(const QPixmap& image, QSize size, const QColor& color)
{
    return painted(size, image.devicePixelRatio(), [&](QPainter& painter, const QRectF& bounds) {
        const qreal radius = bounds.width() / 2 - 2;
        painter.setBrush(color);
        painter.drawEllipse(bounds.center(), radius, radius);
        drawCentred(painter, image, bounds.center());
    });
}

} // namespace

QPixmap tintedImage(const QPixmap& image, const QColor& color)
{
    if (image.isNull())
        return image;
    const QString key = QStringLiteral("tint/%1/%2").arg(image.cacheKey()).arg(color.rgba());
    QPixmap tinted;
    if (QPixmapCache::find(key, &tinted))
        return tinted;

    tinted = painted(image.deviceIndependentSize(), image.devicePixelRatio(),
                     [&](QPainter& painter, const QRectF& bounds) {
                         painter.drawPixmap(0, 0, image);
                         painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
                         painter.fillRect(bounds, color);
                     });
    QPixmapCache::insert(key, tinted);
    return tinted;
}

QPixmap rotatedImage(const QPixmap& image, qreal degrees)
{
    const QSizeF size = image.deviceIndependentSize();
    return painted(size.expandedTo(size.transposed()), image.devicePixelRatio(),
                   [&](QPainter& painter, const QRectF& bounds) {
                       painter.translate(bounds.center());
                       painter.rotate(-degrees);
                       drawCentred(painter, image, {});
                   });
}

QPixmap roundedImage(const QPixmap& image, qreal radius)
{
    // A clip would leave jagged corners; painting into a filled shape keeps them smooth.
    return painted(image.deviceIndependentSize(), image.devicePixelRatio(),
                   [&](QPainter& painter, const QRectF& bounds) {
                       painter.setBrush(Qt::black);
                       painter.drawRoundedRect(bounds, radius, radius);
                       painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
                       painter.drawPixmap(0, 0, image);
                   });
}

QPixmap mirroredImage(const QPixmap& image)
{
    return QPixmap::fromImage(image.toImage().mirrored(true, false));
}

QPixmap upsideDownImage(const QPixmap& image)
{
    return QPixmap::fromImage(image.toImage().mirrored(true, true));
}

QPixmap hoverCircleImage(const QPixmap& image, QSize size)
{
    return onCircle(image, size, Colors::PaletteCircleOver);
}

QPixmap circledIconImage(const QIcon& icon, bool withCircle, int side, int iconSide)
{
    const QPixmap glyph = icon.pixmap({iconSide, iconSide}, qGuiApp->devicePixelRatio());
    return onCircle(tintedImage(glyph, Colors::PaletteBrandHomeIconColor), {side, side},
                    withCircle ? Colors::PaletteBrandHomeIconBackground : Colors::clear);
}

QPixmap solidColorImage(const QColor& color, QSize size)
{
    QPixmap image(size);
    image.fill(color);
    return image;
}
