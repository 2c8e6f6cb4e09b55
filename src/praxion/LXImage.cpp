/*
 * Makes images from encoded data, decoded pixels, PNG or SVG, and settles the size once, when the
 * image is made.
 */
#include "praxion/LXImage.h"

#include "formats/Chapter.h"
#include "formats/Images.h"

#include <QBuffer>
#include <QImageReader>

LXImage::LXImage(QByteArray data, QSize size, bool isSvg)
    : m_data(std::move(data)), m_size(size), m_isSvg(isSvg)
{}

std::optional<LXImage> LXImage::fromData(const QByteArray& data, QSize bounds)
{
    return fromImage(formats::decodeImage(data, bounds));
}

std::optional<LXImage> LXImage::fromImage(const QImage& image)
{
    if (image.isNull())
        return {};
    return LXImage(formats::encodePng(image), image.size(), false);
}

std::optional<LXImage> LXImage::fromPng(QByteArray png)
{
    QBuffer buffer(&png);
    // Without a readable PNG header the size is invalid, which counts as empty.
    const QSize size = QImageReader(&buffer, "png").size();
    // The data is copied, not moved, because `buffer` still points at `png`.
    return size.isEmpty() ? std::nullopt : std::optional(LXImage(png, size, false));
}

LXImage LXImage::fromSvg(QByteArray markup)
{
    constexpr QSize browsersDefaultSize{300, 150};
    // Must come before the markup is moved away below. Markup that states no viewport gets 300 by
    // 150.
    const QSize size = formats::Chapter(markup, {}).viewport().value_or(browsersDefaultSize);
    return LXImage(std::move(markup), size, true);
}
