/*
 * Sends pictures to the shared decoders and waits for the answer, which is a null image or an
 * invalid size when there is none. Only PNGs that the program encoded itself are read in this
 * process.
 */
#include "formats/Images.h"

#include "formats/SharedDecoders.h"

#include <QBuffer>
#include <QPainter>

namespace formats {
namespace {

// The arguments are captured by reference, which works because this waits for the reply before it
// returns.
QImage askForImage(Request request, const auto&... arguments)
{
    return withSharedDecoder(
               [&](Decoder& decoder) { return decoder.askForImage(pack(request, arguments...)); })
        .get()
        .value_or(QImage());
}

bool beginsAsBitmap(const QByteArray& data)
{
    // The signature with leading zeros needs its length, or it would end at the first zero and be
    // empty, and all data starts with an empty array.
    static const QByteArrayList signatures{"\x89PNG", "\xff\xd8\xff", "GIF8", "BM", {"\0\0\1\0", 4}};
    return std::ranges::any_of(signatures, [&](const QByteArray& each) { return data.startsWith(each); })
           || (data.startsWith("RIFF") && data.mid(8, 4) == "WEBP");
}

QImage onWhite(const QImage& image)
{
    if (!image.hasAlphaChannel())
        return image;
    QImage paper(image.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, image);
    return paper;
}

} // namespace

QImage decodeImage(const QByteArray& data, QSize bounds)
try {
    // Here a missing decoder looks the same as a bad picture.
    return decodeImageOrThrow(data, bounds);
} catch (const DecoderUnavailable&) {
    return {};
}

QImage decodeImageOrThrow(const QByteArray& data, QSize bounds)
{
    return askForImage(Request::DrawPicture, data, bounds);
}

QImage decodeImagePart(const QByteArray& data, QSize size, const QRect& clip)
try {
    return askForImage(Request::DrawPart, data, size, clip);
} catch (const DecoderUnavailable&) {
    return {};
}

QSize measureBitmap(const QByteArray& data)
try {
    if (!beginsAsBitmap(data))
        return {};
    return withSharedDecoder(
               [&](Decoder& decoder) { return decoder.ask<QSize>(pack(Request::MeasureBitmap, data)); })
        .get()
        .value_or(QSize());
} catch (const DecoderUnavailable&) {
    return {};
}

QByteArray encodePng(const QImage& image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

QImage decodeOwnPng(const QByteArray& png, QSize bounds)
{
    const QImage image = onWhite(QImage::fromData(png, "PNG"));
    if (image.width() <= bounds.width() && image.height() <= bounds.height())
        return image;
    // A very flat picture would lose a side: 3000 by 2 within 300 by 300 comes to 300 by 0, which
    // is raised to 300 by 1.
    const QSize fitted = image.size().scaled(bounds, Qt::KeepAspectRatio).expandedTo({1, 1});
    return image.scaled(fitted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

} // namespace formats
