/*
 * Loads a book's cover bytes, decodes and outlines them on the cover workers, and makes a pixmap
 * of the result. A missing cover and a null image from the decoder both end in the default cover.
 */
#include "features/covers/CoverPicture.h"

#include "core/BrandImages.h"
#include "core/Colors.h"
#include "formats/Images.h"

#include <QGuiApplication>
#include <QPainter>

namespace {

/// A white cover would not be seen on a white page.
QImage outlined(QImage cover)
{
    if (!cover.isNull()) {
        QPainter painter(&cover);
        painter.setPen(Colors::black15.light());
        // An outline one pixel wide is drawn one pixel beyond the rectangle's width and height, so
        // a 48 by 64 image needs a 47 by 63 rectangle to keep its right and bottom edges.
        painter.drawRect(cover.rect().adjusted(0, 0, -1, -1));
    }
    return cover;
}

Task<QImage> decode(const QByteArray& data, QSize bounds)
{
    return inBackground([data, bounds] { return outlined(formats::decodeOwnPng(data, bounds)); },
                        &coverWorkers());
}

} // namespace

Job<QPixmap> loadCoverPicture(const QObject*, BookViewModelPtr book, QSize size)
{
    const std::optional<BookCoverItem> cover = co_await book->loadCover();
    // The bounds are in device pixels: 48 by 64 at a ratio of 2 is decoded for 96 by 128.
    const QImage image = cover ? co_await decode(cover->pngData, size * qApp->devicePixelRatio()) : QImage();
    co_return image.isNull() ? defaultBookCover() : QPixmap::fromImage(image);
}
