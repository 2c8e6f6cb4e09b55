#include "praxion/view/epub/BookSite.h"

#include "formats/Chapter.h"
#include "formats/Css.h"
#include "formats/FormatError.h"
#include "formats/Images.h"
#include "formats/MediaTypes.h"
#include "praxion/EngineLog.h"
#include "praxion/view/epub/BookScheme.h"

#include <QUrlQuery>
#include <QWebEngineUrlRequestJob>

namespace {

/// Enough for the pages that load at one time, so that each is parsed once on its way to the view.
constexpr int preparedItems = 6;
/// A small file can hold a picture that takes gigabytes, and the page stays blank while it is decoded.
constexpr qint64 mostPixels = 64'000'000;
/// A file is served from memory, and one page can ask for any number of large ones at once.
constexpr qint64 mostBytesOnLoan = 512 << 20;
constexpr auto xhtml = "application/xhtml+xml";

BookSite::Prepared failedPage(const QString& error)
{
    // Lower than the page buttons, and large enough on a fixed page that is shrunk to fit.
    const QString page = R"(<html xmlns="http://www.w3.org/1999/xhtml"><head/>
        <body style="font: clamp(1em, 3vmin, 1.5em) sans-serif; text-align: center">
        <h3 style="margin-top: 25vh">%1</h3><p>%2</p></body></html>)";
    const QString heading = BookSite::tr("This page can’t be shown");
    qCWarning(engineLog).noquote() << "A page can’t be shown:" << error;
    return {.document = {page.arg(heading.toHtmlEscaped(), error.toHtmlEscaped()).toUtf8(), xhtml},
            .error = error};
}

std::optional<formats::Resource> readResource(const formats::Epub& epub, const QString& path)
{
    auto resource = epub.resource(path);
    // The web engine loads nothing for a drawing that is shown as a picture.
    if (resource && resource->mediaType == formats::MediaTypes::svg
        && (resource->data.contains("<image") || resource->data.contains("stylesheet")
            || resource->data.contains("@font-face")))
        resource = epub.image(path);
    if (!resource)
        return std::nullopt;
    if (resource->mediaType == u"text/css")
        resource->data = formats::withPresentNames(resource->data);
    // The web engine goes by content, whatever type the title declares.
    const QSize size = formats::measureBitmap(resource->data);
    return qint64(size.width()) * size.height() > mostPixels ? std::nullopt : resource;
}

BookSite::Prepared readItem(const formats::Epub& epub, int spineIndex)
{
    if (spineIndex < 0 || spineIndex >= epub.sectionCount())
        return failedPage(BookSite::tr("The title has no such page."));
    try {
        formats::Chapter chapter = epub.chapter(spineIndex);
        chapter.addHints();
        chapter.foldFormulas();
        return {.document = {chapter.toXml(), chapter.mediaType()},
                .size = chapter.viewport(),
                .wasRepaired = chapter.wasRepaired()};
    } catch (const formats::FormatError& error) {
        return failedPage(error.message());
    }
}

} // namespace

BookSite::BookSite(std::shared_ptr<const formats::Epub> epub, QUrl shellUrl)
    : m_epub(std::move(epub)), m_shellUrl(std::move(shellUrl)), m_prepared(preparedItems)
{
    BookScheme::shared().add(this);
}

QString BookSite::pathOf(int spineIndex) const
{
    const bool isInSpine = spineIndex >= 0 && spineIndex < m_epub->sectionCount();
    return isInSpine ? m_epub->package().spine[spineIndex].path : QString();
}

QUrl BookSite::urlOf(int spineIndex) const
{
    return urlWith(spineIndex, "spine", spineIndex);
}

Job<BookSite::Prepared> BookSite::prepare(int spineIndex)
{
    if (m_givenUp.contains(spineIndex))
        co_return failedPage(m_givenUp[spineIndex]);
    if (const Prepared* kept = m_prepared.object(spineIndex))
        co_return *kept;
    const Prepared prepared =
        co_await inBackground([epub = m_epub, spineIndex] { return readItem(*epub, spineIndex); });
    m_prepared.insert(spineIndex, new Prepared(prepared));
    co_return prepared;
}

void BookSite::giveUp(int spineIndex, const QString& error)
{
    m_givenUp.insert(spineIndex, error);
    m_prepared.remove(spineIndex);
}

QUrl BookSite::offerCopy(int spineIndex, const QByteArray& markup)
{
    m_copies.insert(++m_lastCopy, {markup, xhtml});
    return urlWith(spineIndex, "copy", m_lastCopy);
}

QUrl BookSite::urlWith(int spineIndex, const QString& key, int value) const
{
    QUrl url = m_shellUrl;
    url.setPath('/' + pathOf(spineIndex), QUrl::DecodedMode);
    url.setQuery(QUrlQuery{{key, QString::number(value)}});
    return url;
}

Job<std::optional<formats::Resource>> BookSite::lend(QPointer<QObject> borrower, QString path)
{
    const qint64 size = m_epub->sizeOf(path);
    if (m_bytesOnLoan + size > mostBytesOnLoan)
        co_return std::nullopt;
    m_bytesOnLoan += size;
    const auto resource = co_await inBackground([epub = m_epub, path] { return readResource(*epub, path); });
    const auto takeBack = [this, size] { m_bytesOnLoan -= size; };
    if (borrower)
        connect(borrower, &QObject::destroyed, this, takeBack);
    else
        takeBack();
    co_return resource;
}

Job<> BookSite::serve(QPointer<QWebEngineUrlRequestJob> job)
{
    const QUrlQuery query(job->requestUrl());
    const QString path = job->requestUrl().path().mid(1);

    std::optional<formats::Resource> resource;
    if (const int copy = query.queryItemValue("copy").toInt(); m_copies.contains(copy))
        resource = m_copies.take(copy);
    else if (query.hasQueryItem("spine"))
        resource = (co_await prepare(query.queryItemValue("spine").toInt())).document;
    else
        resource = co_await lend(job.data(), path);

    if (job && resource)
        BookScheme::reply(job, resource->mediaType, resource->data);
    else if (job)
        job->fail(QWebEngineUrlRequestJob::UrlNotFound);
}
