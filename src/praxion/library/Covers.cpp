/*
 * Fetches a title's cover, trying a file in the cache folder first and the service second.
 * Reading, decoding and writing run in the background, while `fetchCover` awaits each step. A
 * fetched cover is decoded within `largestCover` and cached as PNG.
 */
#include "praxion/library/Covers.h"

#include "platform/SaveFile.h"
#include "praxion/account/AccountContext.h"
#include "praxion/store/Files.h"

#include <QDir>

namespace {

constexpr int statusNotFound = 404;
constexpr QSize largestCover{800, 1200};

std::optional<LXImage> readCached(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? LXImage::fromPng(file.readAll()) : std::nullopt;
}

// A cover that can't be cached is merely fetched again.
std::optional<LXImage> decodeAndCache(const QByteArray& data, const QString& path)
{
    const auto image = LXImage::fromData(data, largestCover);
    SaveFile file(path);
    if (image && QDir().mkpath(QFileInfo(path).path()) && file.open(QFile::WriteOnly)) {
        file.write(image->getPNGData());
        file.commit();
    }
    return image;
}

} // namespace

Task<std::optional<LXImage>> fetchCover(std::shared_ptr<AccountContext> account, QString coverPath)
{
    const SessionContext& session = account->session();
    // The host is part of the digest, so equal paths on two services get separate files.
    const QString path =
        session.config.cacheFolder + "/Covers/" + digestName(session.service->host().identity() + coverPath);
    // A cached file that yields no image counts as missing, and the cover is fetched.
    if (auto cached = co_await inBackground([path] { return readCached(path); }))
        co_return cached;

    QByteArray data;
    try {
        data = co_await session.service->fetch({.path = coverPath});
    } catch (const PraxionError& error) {
        // Only a 404 means that there is no cover; other errors reach the caller.
        if (!ServiceClient::isRefusal(error, statusNotFound))
            throw;
        co_return std::nullopt;
    }
    co_return co_await inBackground([data, path] { return decodeAndCache(data, path); });
}
