#include "ui/support/Icons.h"

#include <QFile>
#include <QIconEngine>
#include <QLoggingCategory>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

// The macro works only outside namespaces.
static void loadIconResources()
{
    Q_INIT_RESOURCE(icons);
}

namespace {

Q_LOGGING_CATEGORY(iconLog, "pellora.icons")

QString resourcePath(const QString& name)
{
    // A static local, so the resources are registered once, before the first path is used.
    [[maybe_unused]] static const bool loaded = (loadIconResources(), true);
    return ":/icons/" + name;
}

QString knownName(const QString& name)
{
    if (hasIcon(name))
        return name;
    qCCritical(iconLog) << "resources/icons.txt has no image named" << name;
    return "unknown_image";
}

QPixmap render(const QString& name, QSize pixels, const QColor& tint)
{
    QFile file(resourcePath(knownName(name)));
    file.open(QIODevice::ReadOnly);
    // `name()` gives the colour as #rrggbb without its alpha, which is why transparency is applied
    // separately below.
    QSvgRenderer renderer(file.readAll().replace("currentColor", tint.name().toLatin1()));
    renderer.setAspectRatioMode(Qt::KeepAspectRatio);

    QPixmap pixmap(pixels);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    renderer.render(&painter);
    if (tint.alpha() < 255) {
        // Multiplies the alpha of the finished drawing by that of the tint: at alpha 128 an opaque
        // pixel ends up about half opaque. Done on the whole image, so overlapping shapes do not
        // show through each other.
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.fillRect(pixmap.rect(), tint);
    }
    return pixmap;
}

// Keeps the tint as a `DynamicColor` and turns it into a `QColor` on each request, so one `QIcon`
// need not be rebuilt when the colour changes.
class NamedIconEngine : public QIconEngine
{
public:
    NamedIconEngine(QString name, DynamicColor tint) : m_name(std::move(name)), m_tint(tint) {}

    QIconEngine* clone() const override { return new NamedIconEngine(m_name, m_tint); }
    QString iconName() override { return m_name; }

    void paint(QPainter* painter, const QRect& box, QIcon::Mode mode, QIcon::State) override
    {
        paintIcon(*painter, box, m_name, tintFor(mode));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override
    {
        return iconPixmap(m_name, size, tintFor(mode), 1);
    }

private:
    QColor tintFor(QIcon::Mode mode) const
    {
        if (mode == QIcon::Disabled)
            return Colors::disabledText;
        return mode == QIcon::Selected ? Colors::PaletteAllOnes : m_tint;
    }

    QString m_name;
    DynamicColor m_tint;
};

} // namespace

bool hasIcon(const QString& name)
{
    return !name.isEmpty() && QFile::exists(resourcePath(name));
}

QIcon namedIcon(const QString& name, DynamicColor tint)
{
    return QIcon(new NamedIconEngine(knownName(name), tint));
}

void paintIcon(QPainter& painter, const QRect& box, const QString& name, const QColor& tint)
{
    painter.drawPixmap(box.topLeft(),
                       iconPixmap(name, box.size(), tint, painter.device()->devicePixelRatioF()));
}

QPixmap iconPixmap(const QString& name, QSize size, const QColor& tint, qreal pixelRatio)
{
    // A width or height of zero or less gives a null pixmap, on which `render` could not paint.
    if (size.isEmpty())
        return {};
    // Holds all that the image depends on, or one icon would be served in place of another. Opaque
    // black at 16x16 and ratio 2 gives "icon 16x16@2 4278190080 " and then the name.
    const QString key =
        QString("icon %1x%2@%3 %4 ").arg(size.width()).arg(size.height()).arg(pixelRatio).arg(tint.rgba())
        + name;
    QPixmap pixmap;
    if (!QPixmapCache::find(key, &pixmap)) {
        // At ratio 2 a 16x16 icon is rendered with 32x32 pixels; setting the ratio afterwards
        // makes it count as 16x16 again when drawn.
        pixmap = render(name, size * pixelRatio, tint);
        pixmap.setDevicePixelRatio(pixelRatio);
        QPixmapCache::insert(key, pixmap);
    }
    return pixmap;
}
