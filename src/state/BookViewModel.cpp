/*
 * Supplies what is shown of a title: cover, favorite mark, web address, edition and expiry. The
 * first activation starts the cover load and publishes where the title is. Covers come through one
 * shared job per model, and a list common to all models limits how many stay in memory. Texts and
 * dates are worked out from the book's current metadata on each call, and that metadata may be
 * absent.
 */
#include "state/BookViewModel.h"

#include "clients/AnalyticsClient.h"
#include "clients/DateClient.h"
#include "clients/LibraryServiceClient.h"
#include "clients/LocationsClient.h"
#include "clients/SessionClient.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "state/ErrorMessage.h"
#include "state/Ordinal.h"

#include <QPointer>

namespace {

constexpr qsizetype coversHeld = 96;

/// Lets the earliest cover go, so that memory does not grow with the library. It is still on disk.
void noteCoverLoaded(BookViewModel* model)
{
    // Shared by all models, in the order their covers arrived. The guarded pointers turn null when
    // a model is destroyed, so such an entry is simply dropped.
    static QList<QPointer<BookViewModel>> holders;
    holders.append(model);
    if (holders.size() <= coversHeld)
        return;
    // The 97th cover pushes out the first. `m_hasNoCover` stays false for that model, so its next
    // `loadCover` fetches the cover again.
    if (const QPointer earliest = holders.takeFirst())
        earliest->coverItem.set(std::nullopt);
}

} // namespace

BookViewModel::BookViewModel(BookPtr title) : book(std::move(title)), bookid(book->id())
{
    didBecomeActive().first().subscribe(this, [this] {
        loadCover();
        // A running download has already published its progress, which this would overwrite.
        if (!m_download)
            publishWhereabouts();
    });
}

BookViewModel::~BookViewModel()
{
    // The copied stop source shares its state with the download, so the request still arrives when
    // the model is gone.
    if (m_download)
        callSoon(qApp, [stop = m_download->stop] { stop.request_stop(); }); // not into a half-destroyed model
}

Job<std::optional<BookCoverItem>> BookViewModel::loadCover()
{
    if (!coverItem.value() && !m_hasNoCover) {
        if (!m_coverLoad.isRunning())
            m_coverLoad = fetchCover();
        co_await m_coverLoad;
    }
    co_return coverItem.value();
}

void BookViewModel::refreshCover()
{
    // Null until a first fetch, so a cover that nobody has asked for isn't loaded here.
    if (m_coverMetadata && m_coverMetadata != book->metadata())
        m_coverLoad = fetchCover();
}

Job<> BookViewModel::fetchCover()
{
    // Noted before the wait, so that metadata replaced during the load still counts as a change at
    // the next `refreshCover`.
    m_coverMetadata = book->metadata();
    try {
        const std::optional<LXImage> image = co_await book->loadCover();
        m_hasNoCover = !image;
        if (image) {
            // A model that already shows a cover is in the list; noting it again would give it two
            // places.
            if (!coverItem.value())
                noteCoverLoaded(this);
            // A 600 by 800 image is portrait; a square one is not.
            coverItem.set(BookCoverItem{image->getPNGData(), image->getWidth() < image->getHeight()});
        } else if (coverItem.value()) {
            coverItem.set(std::nullopt);
        }
    } catch (const std::exception& error) {
        // The present cover and `m_hasNoCover` stay as they were, so after a failed first load
        // `loadCover` tries again.
        dependency<AnalyticsClient>().logNonFatalException(nonFatalError(error));
    }
}

Job<bool> BookViewModel::checkIsFavorite() const
{
    const auto collections =
        co_await dependency<LibraryServiceClient>().getCollections(LXCategoryKindEnum::Favorites);
    if (collections.isEmpty())
        co_return false;
    co_return co_await dependency<LibraryServiceClient>().isBookInCategory(bookid, collections.first());
}

Job<> BookViewModel::refreshIsFavorite()
{
    try {
        // If the check throws, the last known value stays published.
        isFavorite.set(co_await checkIsFavorite());
    } catch (const std::exception& error) {
        qCWarning(Log::error) << error.what();
    }
}

Job<> BookViewModel::updateOnlineURL()
{
    if (onlineURL.value())
        co_return;
    const auto config = dependency<SessionClient>().getAppConfig();
    if (!config)
        co_return;
    if (!config->bookLinkingUrlHostnames.isEmpty())
        onlineURL.set("https://" + config->bookLinkingUrlHostnames + "/books/" + bookid);
    else if (const auto site = co_await dependency<LocationsClient>().getOnlineUrl())
        onlineURL.set(*site + "books/" + bookid);
}

QList<ResourceKind> BookViewModel::resourceKinds() const
{
    const MetadataPtr metadata = book->metadata();
    const QString kind = metadata ? metadata->getKind() : QString();
    if (kind == "Online Resource" || kind == "Access Code")
        return {ResourceKind::AccessCode};
    if (kind == "Online Resource Bundle")
        return {ResourceKind::eBook, ResourceKind::AccessCode};
    return {ResourceKind::eBook};
}

std::optional<QString> BookViewModel::editionText() const
{
    const MetadataPtr metadata = book->metadata();
    if (!metadata || metadata->getEditionNumber() <= 0)
        return std::nullopt;
    return tr("%1 Edition").arg(ordinal(metadata->getEditionNumber()));
}

bool BookViewModel::hasExpired() const
{
    const MetadataPtr metadata = book->metadata();
    return metadata && metadata->hasExpired();
}

QDateTime BookViewModel::expiration() const
{
    const MetadataPtr metadata = book->metadata();
    // Without metadata, the date is that of a default-made `LXBookMetadata`.
    return metadata ? metadata->getExpiration() : LXBookMetadata().getExpiration();
}

QString BookViewModel::expirationDateString() const
{
    return expiration().toLocalTime().toString("MM/dd/yyyy HH:mm");
}

double BookViewModel::secondsUntilExpiration() const
{
    const std::chrono::milliseconds exact(expiration().toMSecsSinceEpoch());
    const std::chrono::milliseconds now(dependency<DateClient>().now().toMSecsSinceEpoch());
    // The shown text has no seconds, so the expiry is rounded down to match it. For an expiry at
    // 10:30:45 and a present time of 10:30:15 the result is -15, not 30.
    return std::chrono::duration<double>(std::chrono::floor<std::chrono::minutes>(exact) - now).count();
}
