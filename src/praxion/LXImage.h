#pragma once

#include <QByteArray>
#include <QSize>

#include <optional>

class QImage;

/// A cover or a picture from a title: PNG data, or else SVG markup. A cheap value.
class LXImage
{
public:
    /// Decodes any image format, shrinking it to fit `bounds`; none when `data` is no usable image.
    /// Slow: call it off the main thread.
    static std::optional<LXImage> fromData(const QByteArray& data, QSize bounds = {8192, 8192});
    /// None for a null image.
    static std::optional<LXImage> fromImage(const QImage& image);
    /// Takes PNG data as it is, reading only its header; none when that is no PNG's.
    static std::optional<LXImage> fromPng(QByteArray png);
    static LXImage fromSvg(QByteArray markup);

    bool isSvg() const { return m_isSvg; }
    /// Empty for an SVG.
    QByteArray getPNGData() const { return m_isSvg ? QByteArray() : m_data; }
    /// An SVG's markup, as UTF-8; otherwise empty.
    QByteArray getFallbackImageData() const { return m_isSvg ? m_data : QByteArray(); }
    qint32 getWidth() const { return m_size.width(); }
    qint32 getHeight() const { return m_size.height(); }

private:
    LXImage(QByteArray data, QSize size, bool isSvg);

    QByteArray m_data;
    QSize m_size;
    bool m_isSvg;
};
