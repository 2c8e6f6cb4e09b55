/*
 * Turns the reader's load events into a busy flag, a logged duration and an error message. `begin`
 * notes the time and starts a timer that may raise `isSlow`; `finish` stops the timer, lowers the
 * flag and logs the time taken. Failures come by a separate event and go to the log and the
 * screen.
 */
#include "features/reader/window/PageLoadMonitor.h"

#include "core/AnalyticsLogger.h"
#include "core/Log.h"
#include "features/reader/model/ReaderViewModel.h"
#include "ui/sheets/Question.h"

namespace {

constexpr auto busyIndicatorDelay = 1s;

} // namespace

PageLoadMonitor::PageLoadMonitor(ReaderViewModel& reader, QWidget* view) : m_reader(reader), m_view(view)
{
    const BookReaderDelegate& events = reader.bookReaderDelegate;
    events.didStartLoadingPage.subscribe(this, [this] { begin(); });
    events.didFinishLoadingPage.subscribe(this, [this] { finish(); });
    // Queued, so that the message opens in a later turn and not from within the view's own
    // notification.
    events.pageLoadFailedSubject.queued().subscribe(this,
                                                    [this](const BookReaderDelegate::LoadFailure& failure) {
                                                        reportFailure(failure.location, failure.error);
                                                    });
    reader.settings.continuousScrollingIsOn.subscribe(this, [this] { isSlow.set(false); });
}

void PageLoadMonitor::begin()
{
    // A second start before any finish overwrites this, so the time is counted from the latest
    // start.
    m_beginning = Scheduler::current().now();
    // The setting is read when the delay is over, not when the load begins; with continuous
    // scrolling on, the flag stays false.
    m_patience.start(busyIndicatorDelay,
                     [this] { isSlow.set(!m_reader.settings.continuousScrollingIsOn.value()); });
}

void PageLoadMonitor::finish()
{
    m_patience.stop();
    isSlow.set(false);
    // Taking the value out means that a finish without a start, or a second finish, logs nothing.
    if (const auto beginning = std::exchange(m_beginning, std::nullopt)) {
        // Converts to seconds with a fraction, so 1250 ms is logged as 1.25.
        const std::chrono::duration<double> elapsed = Scheduler::current().now() - *beginning;
        logEvent(AnalyticsEvent::page_load_avg_speed, {{"page_speed", QString::number(elapsed.count())},
                                                       {"lxbid", m_reader.bookViewModel->bookid}});
    }
}

void PageLoadMonitor::reportFailure(const LXBookLocation& location, const QString& error)
{
    logMessage(QString("Page failed to load at %1: %2").arg(location.getCFI(), error));
    // The label can be empty, and then the message names no page; a label of "12" gives "Page 12
    // failed to load".
    const QString label = printedPageLabel(*m_reader.bookViewModel->book, location);
    presentError(m_view, tr("Page load failed"),
                 label.isEmpty() ? tr("The page failed to load") : tr("Page %1 failed to load").arg(label));
}
