/*
 * Lets a test steer a download: download() waits on a deferred that arrive(), fail() or a stop
 * request resolves.
 */
#include "features/library/downloads/support/SlowBook.h"

SlowBook::SlowBook(const QString& title)
    : MockBook(std::make_shared<LXBookMetadata>(
        LXBookMetadata::Fields{.id = title.toLower(), .title = title, .authors = {"Ada Quill"}}))
{}

Task<> SlowBook::download(ProgressHandler progress, std::stop_token stop)
{
    m_progress = std::move(progress);
    // A new deferred for this run, since the former one may already be resolved.
    m_end = {};
    const std::stop_callback onStop(stop, [end = m_end] { end.resolve(); });
    co_await m_end.job().toTask();
}

void SlowBook::report(double fraction)
{
    ProgressEvent event;
    event.kind = ProgressEvent::Kind::Fraction;
    event.fraction = fraction;
    m_progress(event);
}

void SlowBook::arrive()
{
    report(1);
    // Set before the deferred is resolved, so that the code it wakes finds the book downloaded;
    // fail() leaves it unset.
    m_isDownloaded = true;
    m_end.resolve();
}
