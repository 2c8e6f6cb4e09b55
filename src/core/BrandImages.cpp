/*
 * Renders SVG pictures from the application's resources into pixmaps. `brandImage` goes through
 * Qt's pixmap cache under a key of path, size and scale, while `applicationIcon` renders its sizes
 * afresh at each call.
 */
#include "core/BrandImages.h"

#include <QFile>
#include <QGuiApplication>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

#include <cmath>

namespace {

QString resourcePath(const QString& name)
{
    return ":/images/" + name + ".svg";
}

QPixmap rendered(const QString& path, QSize size, qreal scale)
{
    QSvgRenderer drawing(path);
    // A square drawing asked for at 300 by 400 and scale 2 becomes 600 by 600 pixels: the
    // proportions win over the box.
    QPixmap image(drawing.defaultSize().scaled(size, Qt::KeepAspectRatio) * scale);
    image.fill(Qt::transparent);
    {
        // The inner block ends the painter before the pixmap is changed and returned.
        QPainter painter(&image);
        drawing.render(&painter);
    }
    image.setDevicePixelRatio(scale);
    return image;
}

} // namespace

QPixmap brandImage(const QString& name, QSize size)
{
    const QString path = resourcePath(name);
    // Rounded up, so that a ratio of 1.25 renders at 2 and the picture is shrunk on drawing, not
    // enlarged.
    const qreal scale = std::ceil(qApp->devicePixelRatio());
    const QString key = QString("%1 %2x%3@%4").arg(path).arg(size.width()).arg(size.height()).arg(scale);
    QPixmap image;
    // A missing file leaves the image null and puts nothing in the cache.
    if (!QPixmapCache::find(key, &image) && QFile::exists(path)) {
        image = rendered(path, size, scale);
        QPixmapCache::insert(key, image);
    }
    return image;
}

QPixmap defaultBookCover()
{
    return brandImage("default-cover", {300, 400});
}

QIcon applicationIcon()
{
    QIcon icon;
    for (const int side : {16, 32, 48, 128, 256})
        icon.addPixmap(rendered(resourcePath("logo"), {side, side}, 1));
    return icon;
}
