/*
 * Turns encoded picture data into a QImage, either whole within given bounds or as one part of it
 * at a given scale. Each call first tries the data as a bitmap; what is in none of the
 * `bitmapFormats` goes to `Drawing` instead. No picture is kept between calls, so every one
 * decodes its data anew. Oversized bitmaps and clips yield a null image.
 */
#include "formats/decoder/Pictures.h"

#include "formats/decoder/Drawing.h"
#include "formats/decoder/Protocol.h"

#include <QBuffer>
#include <QImageReader>

namespace formats::pictures {
namespace {

constexpr QSize largestRendering{2048, 2048};

const QByteArrayList bitmapFormats{"png", "jpeg", "gif", "webp", "bmp", "tiff", "ico"};

bool isReasonable(QSize size)
{
    // Multiplied in 64 bits, since 50,000 by 50,000 would overflow an int. 10,000 by 5,000 is just
    // allowed.
    return !size.isEmpty() && qint64(size.width()) * size.height() <= mostDecodedPixels;
}

QSize fitted(QSizeF size, QSize bounds)
{
    // Rounding may leave nothing of a narrow side: 3000 by 1 in 100 by 100 becomes 100 by 0, and
    // is raised to 100 by 1.
    return size.scaled(bounds, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

/// Data in one of the `bitmapFormats`, or else in none.
class Bitmap
{
public:
    explicit Bitmap(const QByteArray& data)
    {
        m_buffer.setData(data);
        m_reader.setDevice(&m_buffer);
        m_reader.setAutoTransform(true);
    }

    explicit operator bool() const { return bitmapFormats.contains(m_reader.format()); }
    QSize size() const { return m_reader.size(); }

    QImage read()
    {
        // The size is checked before any pixels are decoded. A reader that can't tell its size
        // gives an empty one, and so a null image.
        QImage image = isReasonable(size()) ? m_reader.read() : QImage();
        image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
        return image;
    }

private:
    // Declared before the reader, which points to it and so must be destroyed first.
    QBuffer m_buffer;
    QImageReader m_reader;
};

// Scales only what `clip` needs, where `clip` is in pixels of the picture at `size`. With an image
// of 100 by 100, a `size` of 400 by 400 and a clip of 80 by 80 at (40, 40), the source is 22 by 22
// at (9, 9), the target 88 by 88 at (36, 36), and the clip is cut from that at (4, 4).
QImage partOf(const QImage& image, QSize size, const QRect& clip)
{
    if (image.isNull())
        return {};
    const auto scale =
        QTransform::fromScale(double(size.width()) / image.width(), double(size.height()) / image.height());
    // A pixel more all round, so that neighbouring parts meet without a seam.
    const QRect source =
        scale.inverted().mapRect(QRectF(clip)).toAlignedRect().adjusted(-1, -1, 1, 1) & image.rect();
    const QRect target = scale.mapRect(source);
    if (!isReasonable(target.size()))
        return {};
    return image.copy(source)
        .scaled(target.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .copy(clip.translated(-target.topLeft()));
}

} // namespace

void loadCodecs()
{
    QImageReader::setAllocationLimit(0); // the process has a limit of its own
    QBuffer nothing;
    for (const QByteArray& format : bitmapFormats)
        QImageReader(&nothing, format).canRead();
    Drawing::loadCodecs();
}

QSize measureBitmap(const QByteArray& data)
{
    const Bitmap bitmap(data);
    return bitmap ? bitmap.size() : QSize();
}

QImage draw(const QByteArray& data, QSize bounds)
{
    if (Bitmap bitmap(data); bitmap) {
        const QImage image = bitmap.read();
        // Bitmaps are never enlarged, while drawings below are fitted to the bounds even if they
        // grow.
        if (image.width() <= bounds.width() && image.height() <= bounds.height())
            return image;
        return image.scaled(fitted(image.size(), bounds), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    const Drawing drawing(data);
    const QSize size = fitted(drawing.size(), bounds.boundedTo(largestRendering));
    return drawing.draw(size, {{}, size});
}

QImage drawPart(const QByteArray& data, QSize size, const QRect& clip)
{
    // The clip is as large as the result, so it is checked before anything is decoded. `size` may
    // be far larger.
    if (!isReasonable(clip.size()))
        return {};
    Bitmap bitmap(data);
    return bitmap ? partOf(bitmap.read(), size, clip) : Drawing(data).draw(size, clip);
}

} // namespace formats::pictures
