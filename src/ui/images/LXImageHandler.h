#pragma once

#include "platform/Task.h"

#include <QByteArray>
#include <QPixmap>

/// Turns a title's image asset into a picture, off the main thread. A drawing is rendered as an image
/// and nothing more: it runs no script and reaches neither the network nor local files.
class LXImageHandler
{
public:
    /// Never fails: the worst result is the "missing_image" picture. Drawings are cached by their data.
    static Task<QPixmap> image(QByteArray pngData, QByteArray svgData = {});

    /// For any asset that has the accessors of the engine's images.
    template <class Asset>
    requires requires(const Asset& asset) { asset.getPNGData(); }
    static Task<QPixmap> image(const Asset& asset)
    {
        return image(asset.getPNGData(), asset.isSvg() ? asset.getFallbackImageData() : QByteArray());
    }

    /// A bitmap shrunk to fit `bounds`, or a drawing drawn to fit them. Null if it cannot be drawn.
    static Task<QImage> fitted(QByteArray data, QSize bounds);

    /// What lies within `clip` when the whole picture, bitmap or drawing, is scaled to `size` pixels. A
    /// drawing is sharp at any size. Null if it cannot be drawn.
    static Task<QImage> part(QByteArray data, QSize size, QRect clip);
};
