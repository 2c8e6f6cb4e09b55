#include "formats/Images.h"

#include "formats/Chapter.h"
#include "formats/FormatError.h"
#include "formats/MediaTypes.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>

namespace formats {
namespace {

constexpr qint64 mostPixels = 50'000'000;
constexpr QSize largestRendering{2048, 2048};

QSize fitted(QSize size, QSize bounds)
{
    return size.scaled(bounds, Qt::KeepAspectRatio).expandedTo({1, 1});
}

QImage readBitmap(QImageReader& reader, QSize bounds)
{
    const QSize size = reader.size();
    if (size.isEmpty() || qint64(size.width()) * size.height() > mostPixels)
        return {};
    reader.setAutoTransform(true);
    const QImage image = reader.read();
    if (image.width() <= bounds.width() && image.height() <= bounds.height())
        return image;
    return image.scaled(fitted(image.size(), bounds), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage renderSvg(const QByteArray& markup, QSize bounds)
try {
    // Text can't be drawn without the fonts that a GUI application loads.
    if (!qobject_cast<QGuiApplication*>(QCoreApplication::instance()))
        return {};
    Chapter drawing(markup, {});
    if (drawing.mediaType() != MediaTypes::svg)
        return {};
    drawing.embedImages([](const QString&) { return QByteArray(); });
    QSvgRenderer renderer(drawing.toXml());
    if (!renderer.isValid() || renderer.defaultSize().isEmpty())
        return {};

    QImage image(fitted(renderer.defaultSize(), bounds.boundedTo(largestRendering)),
                 QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    renderer.render(&painter);
    painter.end();
    return image;
} catch (const FormatError&) {
    return {};
}

} // namespace

QImage decodeImage(const QByteArray& data, QSize bounds)
{
    static const QByteArrayList bitmapFormats{"png", "jpeg", "gif", "webp", "bmp", "tiff"};
    QBuffer buffer;
    buffer.setData(data);
    QImageReader reader(&buffer);
    return bitmapFormats.contains(reader.format()) ? readBitmap(reader, bounds) : renderSvg(data, bounds);
}

QByteArray encodePng(const QImage& image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

} // namespace formats
