/*
 * Turns the bytes of a cover file into a rounded pixmap at the size a card needs, and keeps the
 * result in the application-wide `QPixmapCache`. A request first looks under a key made from the
 * data and the shape. On a miss, a worker thread decodes, scales and rounds a `QImage`, and the
 * job turns that into a pixmap and stores it. The default cover takes the same path without
 * leaving the calling thread.
 */
#include "features/library/shelves/cards/FittedCover.h"

#include "core/BrandImages.h"
#include "formats/Images.h"

#include <QPainter>
#include <QPixmapCache>

namespace {

constexpr int coversCached = 64;

QSize shownSize(QSize natural, const CoverShape& shape)
{
    if (shape.fills && natural.width() <= natural.height())
        return shape.size;
    // A 300x600 cover in a 110x146 shape becomes 73x146. A 50x60 one stays as it is, since the
    // room shrinks to its natural size unless `fills` is set. The final 1x1 minimum keeps a very
    // thin cover from losing a dimension.
    const QSize room = shape.fills ? shape.size : shape.size.boundedTo(natural);
    return natural.scaled(room, Qt::KeepAspectRatio).expandedTo({1, 1});
}

QImage fitted(const QImage& cover, const CoverShape& shape)
{
    if (cover.isNull())
        return {};
    const QSize pixels = shownSize(cover.size(), shape) * shape.pixelRatio;
    QImage scaled = cover.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    // The brush must lay one image pixel on one canvas pixel; the real ratio is set only on the
    // finished picture.
    scaled.setDevicePixelRatio(1);

    QImage rounded(pixels, QImage::Format_ARGB32_Premultiplied);
    rounded.fill(Qt::transparent);
    QPainter painter(&rounded);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(scaled);
    const qreal radius = CoverShape::cornerRadius * shape.pixelRatio;
    painter.drawRoundedRect(rounded.rect(), radius, radius);
    painter.end();
    rounded.setDevicePixelRatio(shape.pixelRatio);
    return rounded;
}

/// Gives nothing if `wanted` has gone by the time that a thread is free.
Task<QImage> decode(const QByteArray& data, const CoverShape& shape, std::weak_ptr<void> wanted)
{
    const auto work = [data, shape, wanted] {
        if (wanted.expired())
            return QImage();
        return fitted(formats::decodeOwnPng(data, shape.size * shape.pixelRatio * 4), shape);
    };
    return inBackground(work, &coverWorkers());
}

QString cacheKey(const QByteArray& data, const CoverShape& shape)
{
    return QString::asprintf("cover %zx %dx%d@%g %d", qHash(data), shape.size.width(), shape.size.height(),
                             shape.pixelRatio, shape.fills);
}

QPixmap cache(const QString& key, const QImage& image)
{
    const int kilobytes = int(image.sizeInBytes() / 1024);
    // The limit is only ever raised, so larger covers make room for 64 of their own size.
    QPixmapCache::setCacheLimit(std::max(QPixmapCache::cacheLimit(), coversCached * kilobytes));
    const QPixmap picture = QPixmap::fromImage(image);
    QPixmapCache::insert(key, picture);
    return picture;
}

} // namespace

Job<QPixmap> loadFittedCover(const QObject*, QByteArray data, CoverShape shape)
{
    const QString key = cacheKey(data, shape);
    if (QPixmap picture; QPixmapCache::find(key, &picture))
        co_return picture;
    const auto wanted = std::make_shared<int>(); // until this job ends or is cancelled
    const QImage image = co_await decode(data, shape, wanted);
    co_return image.isNull() ? QPixmap() : cache(key, image);
}

QPixmap fittedDefaultCover(CoverShape shape)
{
    shape.fills = true;
    const QString key = cacheKey({}, shape);
    if (QPixmap picture; QPixmapCache::find(key, &picture))
        return picture;
    return cache(key, fitted(defaultBookCover().toImage(), shape));
}
