/*
 * Decodes image data in the background and gives back a pixmap to show. `image` tries the bitmap
 * first, then the drawing, then the placeholder icon. Drawings pass through a cache keyed by their
 * markup, while bitmaps are decoded on each call.
 */
#include "ui/images/LXImageHandler.h"

#include "formats/Images.h"
#include "ui/support/Icons.h"

#include <QCache>

namespace {

constexpr QSize largestBitmapSize(8192, 8192);
constexpr QSize drawingSize(1000, 1000);
constexpr QSize missingImageSize(96, 96);
constexpr qsizetype cacheBytes = 128 << 20;

Task<QPixmap> drawing(QByteArray markup)
{
    static QCache<QByteArray, QImage> svgImageCache(cacheBytes);
    // The cache owns its images and may drop them on a later insert, so the pointer is used up
    // before anything is awaited.
    if (const QImage* cached = svgImageCache.object(markup))
        co_return QPixmap::fromImage(*cached);
    const QImage image = co_await LXImageHandler::fitted(markup, drawingSize);
    // A drawing that failed is not stored, and so is tried again on the next request.
    if (!image.isNull())
        svgImageCache.insert(markup, new QImage(image), image.sizeInBytes());
    co_return QPixmap::fromImage(image);
}

} // namespace

Task<QPixmap> LXImageHandler::image(QByteArray pngData, QByteArray svgData)
{
    QPixmap picture;
    if (!pngData.isEmpty())
        picture = QPixmap::fromImage(co_await fitted(pngData, largestBitmapSize));
    // Reached as well when there was bitmap data that could not be decoded.
    if (picture.isNull() && !svgData.isEmpty())
        picture = co_await drawing(svgData);
    co_return picture.isNull() ? namedIcon("missing_image").pixmap(missingImageSize) : picture;
}

Task<QImage> LXImageHandler::fitted(QByteArray data, QSize bounds)
{
    // Captured by value, since the parameters end with this call.
    return inBackground([data, bounds] { return formats::decodeImage(data, bounds); });
}

Task<QImage> LXImageHandler::part(QByteArray data, QSize size, QRect clip)
{
    return inBackground([data, size, clip] { return formats::decodeImagePart(data, size, clip); });
}
