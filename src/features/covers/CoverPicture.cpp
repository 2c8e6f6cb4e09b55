#include "features/covers/CoverPicture.h"

#include "core/BrandImages.h"
#include "formats/Images.h"

#include <QGuiApplication>

namespace {

Task<QImage> decode(const QByteArray& data, QSize bounds)
{
    return inBackground([data, bounds] { return formats::decodeOwnPng(data, bounds); });
}

} // namespace

Job<QPixmap> loadCoverPicture(const QObject*, BookViewModelPtr book, QSize size)
{
    const std::optional<BookCoverItem> cover = co_await book->loadCover();
    const QImage image = cover ? co_await decode(cover->pngData, size * qApp->devicePixelRatio()) : QImage();
    co_return image.isNull() ? defaultBookCover() : QPixmap::fromImage(image);
}
