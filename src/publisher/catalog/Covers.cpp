/*
 * Makes the JPEG of a title's cover, from its separate cover file if that opens and from the
 * publication otherwise. Callers who want the same cover at once share one deferred future.
 * m_mutex guards the futures and the cache, but is not held while a cover is made. A title without
 * a cover is noted in the store with its stamp, and is tried again once the stamp differs.
 */
#include "publisher/catalog/Covers.h"

#include "formats/Images.h"
#include "formats/Publication.h"
#include "publisher/Refusal.h"
#include "publisher/Store.h"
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
        return formats::decodeImageOrThrow(file.readAll(), coverBounds);
    return title.path.isEmpty() ? QImage() : formats::Publication::open(title.path)->readCover(coverBounds);
}

QByteArray encodeOnWhite(const QImage& image)
{
    if (image.isNull())
        return {};
    QImage opaque(image.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    // JPEG has no transparency, hence the white ground. The temporary painter ends with this
    // statement, before the image is saved.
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
    std::unique_lock lock(m_mutex);
    if (m_recent.contains(key))
        return *m_recent.object(key);
    if (!m_underWay.contains(key))
        m_underWay.insert(key, std::async(std::launch::deferred, &Covers::make, this, title));
    const std::shared_future<QByteArray> making = m_underWay[key];

    lock.unlock();
    making.wait(); // the first to wait does the work
    lock.lock();

    // Before get, which throws again what make threw: a failed cover is then neither under way nor
    // cached, and the next request tries anew.
    m_underWay.remove(key);
    const QByteArray image = making.get();
    // The cache owns its copy and may delete it at once if it is too large, so the local one is
    // returned.
    m_recent.insert(key, new QByteArray(image), image.size());
    return image;
}

QByteArray Covers::make(const Title& title)
{
    const auto isKnownToHaveNone = [&](sqlite::Database& database) {
        return database.value<QString>("SELECT stamp FROM coverless_titles WHERE title = ?", title.id)
               == title.coverStamp;
    };
    if (m_store.transaction(isKnownToHaveNone))
        return {};

    // Thrown before anything is noted, so a file that is away is not recorded as coverless.
    if (!title.isReadable && !QFile::exists(title.coverPath))
        throw Refusal(Refusal::Unavailable, tr("The cover can't be read just now."));

    const int decoders = title.format == u"pdf" ? 1 : 0;
    m_pdfDecoders.acquire(decoders);
    const QSemaphoreReleaser releaser(m_pdfDecoders, decoders);
    const QByteArray image = encodeOnWhite(readCover(title));
    if (image.isEmpty() && !title.coverStamp.isEmpty()) {
        m_store.transaction([&](sqlite::Database& database) {
            database.execute("INSERT OR REPLACE INTO coverless_titles VALUES (?, ?)", title.id,
                             title.coverStamp);
        });
    }
    return image;
}

} // namespace publisher
