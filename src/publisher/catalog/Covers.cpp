#include "publisher/catalog/Covers.h"

#include "formats/Images.h"
#include "formats/Publication.h"
#include "publisher/catalog/Title.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>

namespace publisher {
namespace {

constexpr QSize coverBounds(600, 900);
constexpr int jpegQuality = 92;

QImage readCover(const Title& title)
{
    if (QFile file(title.coverPath); !title.coverPath.isEmpty() && file.open(QIODevice::ReadOnly))
        return formats::decodeImage(file.readAll(), coverBounds);
    return title.path.isEmpty() ? QImage() : formats::Publication::open(title.path)->readCover(coverBounds);
}

QByteArray encodeOnWhite(const QImage& image)
{
    if (image.isNull())
        return {};
    QImage opaque(image.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(opaque.rect(), image);

    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    opaque.save(&buffer, "JPEG", jpegQuality);
    return buffer.data();
}

} // namespace

QByteArray Covers::imageOf(const Title& title)
{
    const QString key = title.coverAddress();
    if (const std::scoped_lock lock(m_mutex); m_recent.contains(key))
        return *m_recent.object(key);

    const QByteArray image = encodeOnWhite(readCover(title));
    const std::scoped_lock lock(m_mutex);
    m_recent.insert(key, new QByteArray(image), image.size());
    return image;
}

} // namespace publisher
