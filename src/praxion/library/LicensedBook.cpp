/*
 * Downloads a licensed title, replaces its file when the service has a newer one, and passes print
 * jobs and other calls to the service. Callers of `download` share one `Transfer`: the first
 * starts `run`, later ones add their progress handler, and all wait for the same `end`. `run`
 * receives the file, has `transferFile` put it in place of the old one, and then settles `end`.
 * The coroutines that outlive their caller's hold on the title keep it alive through `self`.
 */
#include "praxion/library/LicensedBook.h"

#include "platform/Job.h"
#include "praxion/LXAssetEventsMonitor.h"
#include "praxion/LXLink.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/TitleAnnotations.h"
#include "praxion/content/TitleContent.h"
#include "praxion/library/Covers.h"
#include "praxion/library/Downloads.h"

#include <QJsonArray>
#include <QScopeGuard>

/// One download, shared by all who asked for it while it ran. Any of them may stop it.
struct LicensedBook::Transfer
{
    void report(const ProgressEvent& event) const
    {
        // Goes through a copy, because a handler may call `download` again and so append to the
        // list.
        for (const ProgressHandler& handler : QList(handlers))
            handler(event);
    }

    QList<ProgressHandler> handlers;
    std::stop_source stop;
    Deferred<> end;
};

namespace {

constexpr auto retryPause = 1s;
/// After a download failed for the first time.
constexpr auto retryTime = 30s;

/// While the publisher copies a new file over the old one, neither can be had, and what was on its way is cut
/// off or has parts of both.
bool mayBeBeingReplaced(const PraxionError& error)
{
    constexpr int statusUnavailable = 503;
    return error.code() == PraxionError::DownloadDamaged || error.code() == PraxionError::Interrupted
           || ServiceClient::isRefusal(error, statusUnavailable);
}

// A negative limit means that there is none: -1 becomes an empty optional, while 0 stays a limit
// of no pages.
PrintAllowance allowanceOf(const QJsonObject& json)
{
    const int limit = json["limit"].toInt();
    PrintAllowance allowance{.limit = limit < 0 ? std::nullopt : std::optional(limit),
                             .used = json["used"].toInt()};
    for (const QJsonValue job : json["history"].toArray()) {
        allowance.history.append(
            {job["from"].toString(), job["to"].toString(), job["pages"].toInt(), job["id"].toInteger(),
             QDateTime::fromString(job["printed"].toString(), Qt::ISODate).toLocalTime()});
    }
    return allowance;
}

} // namespace

// A new version may come in another format than the one on the device.
LXContentKindEnum LicensedBook::contentKind() const
{
    return filePath().isEmpty() ? record().contentKind : contentKindOfDownload(filePath());
}

/// A PDF always has page numbers.
bool LicensedBook::containsPageLabels() const
{
    // The record's flag speaks of the record's format. If the record says PDF and the file on the
    // device is an EPUB, the flag says nothing about that file, and the answer is false.
    return contentKind() == LXContentKindEnum::Pdf
           || (record().contentKind != LXContentKindEnum::Pdf && record().hasPageLabels);
}

QString LicensedBook::urlString() const
{
    return linkTo({}, {});
}

QString LicensedBook::linkTo(const LXBookLocation& location, const QString& pageLabel) const
{
    return LXLink::addressOf({id(), location.getCFI(), pageLabel}, account()->session().appConfig());
}

Task<> LicensedBook::download(ProgressHandler progress, std::stop_token stop)
{
    // Does not ask the service: a newer version is known only after `versionCheck` has found it.
    if (isDownloaded() && !m_isOutdated)
        co_return;

    // A transfer that was told to stop may still be winding down. Joining it would end the new
    // request too, so that request gets a transfer of its own.
    const bool joins = m_transfer && !m_transfer->stop.stop_requested();
    const auto transfer = joins ? m_transfer : m_transfer = std::make_shared<Transfer>();
    if (progress)
        transfer->handlers.append(progress);
    const auto stopTransfer = [source = transfer->stop]() mutable { source.request_stop(); };
    // Both callbacks are in place before `run` starts, and one whose token has already been
    // stopped fires at once. They are removed when this caller's wait is over.
    const std::stop_callback onStop(stop, stopTransfer);
    const std::stop_callback onSignOut(account()->retired(), stopTransfer);
    // Not awaited, as the outcome reaches every caller through `end`. A stopped download resolves
    // it, so callers see an exception only for a real failure.
    if (!joins)
        run(transfer);
    co_await transfer->end.job().toTask();
}

void LicensedBook::deleteFromDevice()
{
    if (m_transfer)
        m_transfer->stop.request_stop();
    // False when there was no file to delete, in which case nobody is told of a removal.
    const bool wasDeleted = deleteFile();
    removeDownloads(*account(), id());
    if (wasDeleted)
        NotificationCenter::shared().post(LXAssetEventsMonitor::AssetWasRemovedNotification, id());
}

Task<bool> LicensedBook::versionCheck()
{
    const auto self = shared_from_this();
    const TitleRecord latest = co_await fetchRecord({});
    // A download's name holds its checksum, so a different path means a different file. Without a
    // checksum from the service there is nothing to compare, and the file counts as current.
    m_isOutdated =
        isDownloaded() && !latest.sha256.isEmpty() && filePath() != downloadPath(*account(), latest);
    co_return m_isOutdated;
}

Task<std::optional<LXImage>> LicensedBook::loadCover()
{
    const auto self = shared_from_this();
    if (record().coverPath.isEmpty())
        co_return std::nullopt;
    // If the service cannot deliver the cover, the one in the downloaded file will do. The
    // fallback stands after the handler because `co_await` is not allowed inside a `catch` block.
    try {
        co_return co_await fetchCover(account(), record().coverPath);
    } catch (const PraxionError&) {
        if (!isDownloaded())
            throw;
    }
    co_return co_await content()->loadCover();
}

Task<PrintAllowance> LicensedBook::getPrintAllowance() const
{
    return callPrinting({.path = servicePath() + "/prints"});
}

Task<PrintAllowance> LicensedBook::chargePrintJob(PrintJob job) const
{
    return callPrinting(
        {.method = "POST",
         .path = servicePath() + "/prints",
         .body = QJsonObject{{"pages", job.pageCount}, {"from", job.firstPage}, {"to", job.lastPage}}});
}

Task<PrintAllowance> LicensedBook::refundPrintJob(qint64 jobId) const
{
    return callPrinting({.method = "DELETE", .path = servicePath() + "/prints/" + QString::number(jobId)});
}

Task<QByteArray> LicensedBook::fetch(ServiceRequest request) const
{
    // For example, "/pages" becomes "/api/titles/", the id, and then "/pages".
    request.path.prepend(servicePath());
    return account()->fetch(std::move(request));
}

bool LicensedBook::hasEmbeddedService() const
{
    return account()->session().service->host().isEmbedded();
}

// Holds no `self` of its own: `versionCheck` and `run`, from which it is reached, keep the title
// alive.
Task<TitleRecord> LicensedBook::fetchRecord(std::stop_token stop) const
{
    const QString expectedId = id();
    TitleRecord latest =
        TitleRecord::require(co_await account()->call({.path = servicePath(), .stop = stop}));
    if (latest.id() != expectedId)
        throw ServiceClient::badAnswer();
    co_return latest;
}

Task<> LicensedBook::run(std::shared_ptr<Transfer> transfer)
{
    const auto self = shared_from_this();
    std::exception_ptr failure;
    auto end = ProgressEvent::Kind::Stopped;
    try {
        co_await transferFile(transfer);
        // Only success counts as completed. Handlers are told `Stopped` for a failure too, and the
        // difference shows in how `end` is settled.
        end = ProgressEvent::Kind::Completed;
    } catch (...) {
        // Whatever is thrown after a request to stop is taken as its consequence, not as a
        // failure.
        if (!transfer->stop.stop_requested())
            failure = std::current_exception();
    }
    // A newer transfer may have taken this one's place and must stay. Clearing comes before the
    // report, so that a handler which asks for the download again starts a new one instead of
    // joining a finished one.
    if (m_transfer == transfer)
        m_transfer.reset();
    transfer->report({end});
    failure ? transfer->end.reject(failure) : transfer->end.resolve();
}

Task<QString> LicensedBook::receiveFile(std::shared_ptr<Transfer> transfer)
{
    const auto report = [transfer](double fraction) { transfer->report({.fraction = fraction}); };
    std::optional<std::chrono::milliseconds> firstFailure;
    while (true) {
        try {
            // The library's record may be older than the file that the service now has.
            const TitleRecord latest = co_await fetchRecord(transfer->stop.get_token());
            co_return co_await downloadTitle(account(), latest, report, transfer->stop.get_token());
        } catch (const PraxionError& error) {
            const auto now = Scheduler::current().now();
            // The first failure counts as zero time passed and is retried if its kind allows. With
            // failures at 0, 12 and 31 seconds, the first two lead to another try and the third is
            // thrown.
            if (!mayBeBeingReplaced(error) || now - firstFailure.value_or(now) >= retryTime)
                throw;
            firstFailure = firstFailure.value_or(now);
        }
        // Outside the handler, where `co_await` is allowed. Each new round fetches the record
        // again, since the checksum may have changed meanwhile.
        co_await delay(retryPause).toTask();
    }
}

Task<> LicensedBook::transferFile(std::shared_ptr<Transfer> transfer)
{
    const QString path = co_await receiveFile(transfer);
    // The same path means the same checksum, so the file in place is already the latest and must
    // not be deleted.
    if (path != filePath()) {
        // Removes the new file if moving the annotations throws. Once `setFilePath` has taken the
        // path, the guard does nothing.
        const auto discardIfUnused = qScopeGuard([this, path] {
            if (path != filePath())
                QFile::remove(path);
        });
        // Must come before `deleteFile`, while the old file can still be read beside the new one.
        co_await annotations()->moveTo(path, isDownloaded() ? filePath() : QString(),
                                       transfer->stop.get_token());
        // Also removes the old search index, whose name depends only on the id and which would
        // otherwise be taken for the new file's.
        deleteFile();
        setFilePath(path);
        removeDownloads(*account(), id(), path);
    }
    m_isOutdated = false;

    if (const auto downloaded = content())
        downloaded->prepareSearch();
    NotificationCenter::shared().post(LXAssetEventsMonitor::AssetDidDownloadNotification, id());
}

Task<PrintAllowance> LicensedBook::callPrinting(ServiceRequest request) const
{
    co_return allowanceOf(co_await account()->call(std::move(request)));
}
