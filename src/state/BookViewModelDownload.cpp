/*
 * Carries a title's download from request to report. `downloadAsset` settles the question of a
 * metered network, fills `m_download` and starts `runDownload`, which passes its outcome to
 * `finishDownload`. A filled `m_download` means that a download is running: later callers join it,
 * and `isOnDevice` is false. Callers wait on `ended`, which is resolved last.
 */
#include "state/BookViewModel.h"

#include "clients/AnalyticsClient.h"
#include "clients/NetworkMonitorClient.h"
#include "clients/NotificationCenterClient.h"
#include "clients/UserDefaultsClient.h"
#include "praxion/PraxionError.h"
#include "state/BookNotifications.h"

void BookViewModel::openOrDownload()
{
    // The order matters. An expired title goes to the open request even if it isn't on the device,
    // so no download starts for it. A state that counts as arrived is tested before `m_download`,
    // so that a request in the last moments of a download waits for its end and doesn't cancel it.
    if (hasExpired() || isOnDevice())
        onOpenBookRequest(shared_from_this());
    else if (downloadState.value().value_or(DownloadState::bookInCloud).hasArrived())
        m_opening = openOnceReady();
    else if (m_download)
        cancelDownload();
    else
        downloadAsset();
}

Job<> BookViewModel::openOnceReady()
{
    co_await downloadAsset();
    // `downloadAsset` ends the same way after a failure, a stop or a refusal, so success has to be
    // checked here.
    if (isOnDevice())
        onOpenBookRequest(shared_from_this());
}

Job<> BookViewModel::downloadAsset(std::function<void()> willStart)
{
    // Joining a running download skips the question, as it was settled before the start.
    if (!m_download && dependency<NetworkMonitorClient>().isExpensive()) {
        // Callers that arrive while the question is open wait for the same answer, so the reader
        // is asked once.
        if (!m_meteredQuestion.isRunning())
            m_meteredQuestion = mayUseMeteredNetwork();
        if (!co_await m_meteredQuestion)
            co_return;
    }
    // Checked anew after the wait: another caller with the same answer may have started the
    // download meanwhile, and this one then joins it.
    const bool isFirstRequest = !m_download;
    if (isFirstRequest && willStart)
        willStart();
    if (isFirstRequest)
        m_download.emplace();
    // Taken before the start, because `finishDownload` empties `m_download`, and a download that
    // ends at once would leave nothing to read this from.
    const Job<> ended = m_download->ended.job();
    if (isFirstRequest)
        runDownload(m_download->stop.get_token());
    co_await ended;
}

void BookViewModel::cancelDownload()
{
    const BookPtr title = book; // stopping may end this model
    // Stop callbacks run inside `request_stop` and may lead to `finishDownload`, which empties
    // `m_download`; the copy keeps the source alive meanwhile. `m_download` isn't cleared here,
    // since the ending download does that.
    if (m_download)
        std::stop_source(m_download->stop).request_stop();
    dependency<NotificationCenterClient>().post(BookDownloadCanceledNotification, title);
}

void BookViewModel::removeFromDevice()
{
    const auto self = shared_from_this(); // a side-loaded title leaves the library
    // Must come before the deletion, after which there would be no copy left to log.
    if (book->isDownloaded())
        dependency<AnalyticsClient>().log(AnalyticsEvent::book_delete, {{"lxbid", bookid}});
    book->deleteFromDevice();
    downloadState.set(DownloadState::bookInCloud);
    dependency<NotificationCenterClient>().post(BookRemovedFromDeviceNotification, book);
}

Job<bool> BookViewModel::mayUseMeteredNetwork()
{
    const QVariant allowed = dependency<UserDefaultsClient>().getValue("LXAllowCellularDownload");
    // The type tells a stored refusal from no stored choice, which would also convert to false.
    // Without a stored choice the reader is asked.
    if (allowed.typeId() == QMetaType::Bool) {
        if (!allowed.toBool()) {
            onError(
                tr("Download failed.\nNo internet connection.\nPlease connect to a network and try again."),
                tr("You have disabled book downloads via cellular data.  Feel free to re-enable using the "
                   "Settings App."));
        }
        co_return allowed.toBool();
    }
    co_return co_await askToUseMeteredNetwork();
}

Job<bool> BookViewModel::askToUseMeteredNetwork()
{
    const Deferred<bool> answer;
    // The callback holds its own copy of `answer`, so the reply can come long after this function
    // has returned.
    onAskUserToDownloadWithCellularData(shared_from_this(), [answer](bool yes) { answer.resolve(yes); });
    return answer.job();
}

Job<> BookViewModel::runDownload(std::stop_token stop)
{
    dependency<NotificationCenterClient>().post(BookDownloadWasRequestedNotification, book);
    downloadState.set(DownloadState::downloading(0));

    // Progress may be reported after the model is gone; the guarded pointer is null then and the
    // event is dropped.
    const ProgressHandler showProgress = [model = QPointer(this)](const ProgressEvent& event) {
        if (model && event.kind == ProgressEvent::Kind::Fraction)
            model->downloadState.set(DownloadState::downloading(float(event.fraction)));
    };
    std::optional<DownloadFailure> failure;
    try {
        co_await book->download(showProgress, stop);
        // A normal return isn't enough: the book must be present and no stop requested. After a
        // stop, the failure set here only keeps `finishDownload` from announcing a success.
        if (!book->isDownloaded() || stop.stop_requested())
            failure = {0, tr("Unknown error")};
    } catch (const std::exception& error) {
        failure = failureOf(error);
    }
    finishDownload(failure);
}

void BookViewModel::finishDownload(const std::optional<DownloadFailure>& failure)
{
    // Keeps the model alive through the handlers, which may let go of the last other reference.
    const auto self = shared_from_this();
    // Emptied before the state is published and the handlers run, so that in them `isOnDevice` can
    // be true and a new download can start. `m_download` must be filled on entry.
    const Download download = *std::exchange(m_download, std::nullopt);
    publishWhereabouts();
    // A stopped download ends without a message, whatever error it raised.
    if (!failure)
        onSuccessfulDownload(self);
    else if (!download.stop.stop_requested())
        reportFailure(*failure);
    // Comes last, so that waiting callers find the state published and the outcome reported.
    download.ended.resolve();
}

BookViewModel::DownloadFailure BookViewModel::failureOf(const std::exception& error)
{
    using enum PraxionError::Kind;
    const auto* failure = dynamic_cast<const PraxionError*>(&error);
    // Only these two kinds pass on their own code and message; any other exception becomes code 0
    // with a general text.
    if (!failure || (failure->kind() != Auth && failure->kind() != TaskFailed))
        return {0, tr("Unknown error")};
    // A full disk keeps its code, but its message gives way to advice the reader can act on.
    if (failure->isDiskFull())
        return {
            failure->code(),
            tr("Device storage full.  You'll have to free up some space before you can download this book.")};
    return {failure->code(), failure->message()};
}

void BookViewModel::reportFailure(const DownloadFailure& failure)
{
    dependency<AnalyticsClient>().log(
        AnalyticsEvent::book_download_error,
        {{"lxbid", bookid}, {"code", failure.code}, {"description", failure.description}});
    const MetadataPtr metadata = book->metadata();
    onError(tr("“%1” could not be downloaded").arg(metadata ? metadata->getTitle() : QString()),
            failure.description);
}

void BookViewModel::publishWhereabouts()
{
    downloadState.set(book->isDownloaded() ? DownloadState::bookOnDevice : DownloadState::bookInCloud);
}
