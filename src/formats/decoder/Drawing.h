#pragma once

#include <QImage>

struct _RsvgHandle;

namespace formats {

/// An SVG, drawn by librsvg. It has no address, so nothing outside it can be named from within it.
class Drawing
{
public:
    explicit Drawing(const QByteArray& markup);
    ~Drawing();
    Q_DISABLE_COPY_MOVE(Drawing)

    /// Those for the bitmaps that a drawing embeds.
    static void loadCodecs();

    /// As a browser would show it, with room for letters that would be cut off at its edge: a drawing's own
    /// fonts aren't to be had here, and others may be wider.
    QSizeF size() const;

    /// On white: what lies within `clip` when the whole is scaled to `size`. Null if it cannot be drawn.
    QImage draw(QSize size, const QRect& clip) const;

private:
    _RsvgHandle* m_handle;
    QSizeF m_ownSize;
    /// What is shown.
    QRectF m_area;
};

} // namespace formats
