/*
 * Takes a title from the request to a working screen, or to a closed window with an explanation.
 * `start` queues the request, waits for the engine and ends in `initSuccess`, `initFailure` or
 * `closeAsExpired`. Requests that arrive meanwhile are queued and replayed once the screen exists.
 * Both unhappy ends go through `closeThen`, whose callbacks carry copies of what they need because
 * this object is gone when they speak.
 */
#include "features/reader/window/ReaderCoordinator.h"

#include "core/Log.h"
#include "features/common/ContentKindLabel.h"
#include "features/common/WindowManaging.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/window/ReaderScreen.h"
#include "platform/Announcements.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/LoadingViewController.h"

namespace {

/// Lets the title in front have the machine first.
constexpr auto delayedOpenWait = 2s;

/// Most titles open sooner, and the indicator would only flicker.
constexpr auto busyIndicatorDelay = 500ms;

} // namespace

// `book` has been moved from by the time `m_praxion` is built, so that takes `m_book`, which must
// stay declared before it.
ReaderCoordinator::ReaderCoordinator(const ReaderEnvironment& environment, BookViewModelPtr book,
                                     QWidget& host)
    : m_environment(environment), m_book(std::move(book)), m_host(host), m_praxion(environment, m_book)
{
    connect(&m_praxion, &PraxionCoordinator::expired, this, &ReaderCoordinator::closeAsExpired);
}

// The view is silenced while the screen still stands. The members then go in reverse order of
// declaration, so the screen is destroyed before `m_praxion`, whose model it uses.
ReaderCoordinator::~ReaderCoordinator()
{
    m_praxion.tearDown();
}

// The request is taken by value, because the coroutine goes on after the caller's own object may
// be gone.
Job<> ReaderCoordinator::start(OpenBookRequest request)
{
    m_waitingRequests << request;
    // Counts from the request, so a delayed open shows the indicator after half a second, well
    // within its two-second wait.
    m_patience.start(busyIndicatorDelay, [this] { showBusyIndicator(); });
    if (request.delayedOpen)
        co_await delay(delayedOpenWait);
    // Checked after the wait, during which the licence may have run out.
    if (m_book->hasExpired()) {
        closeAsExpired();
        co_return;
    }
    try {
        co_await m_praxion.createPraxionBookVC(&m_host, request.isResumed ? Book::Opening::Resumed
                                                                          : Book::Opening::Chosen);
    } catch (const std::exception& error) {
        // The failure is built while the exception is still alive, and holds only its own text and
        // flag.
        initFailure(OpenFailure(error));
        co_return;
    }
    initSuccess();
}

void ReaderCoordinator::onOpenBook(const OpenBookRequest& request)
{
    if (m_screen)
        m_screen->panels().onOpenBook(request);
    else
        m_waitingRequests << request;
}

void ReaderCoordinator::focusPage()
{
    if (m_screen)
        m_screen->focusPage();
}

bool ReaderCoordinator::storeTypedText()
{
    // Without a screen no text can have been typed, so there is nothing left unsaved and the
    // answer is true.
    return !m_screen || m_screen->host().storeTypedText();
}

ReaderHost* ReaderCoordinator::readerHost() const
{
    return m_screen ? &m_screen->host() : nullptr;
}

void ReaderCoordinator::showBusyIndicator()
{
    m_busyIndicator = std::make_unique<LoadingViewController>();
    addFullViewConstraints(m_busyIndicator.get(), &m_host);
}

void ReaderCoordinator::initSuccess()
{
    // The timer is stopped before the indicator is removed, or a late tick would put a new one
    // over the page.
    m_patience.stop();
    m_busyIndicator.reset();
    m_screen = std::make_unique<ReaderScreen>(m_environment, *readerViewModel(), &m_host);
    // Replays the requests in order of arrival, beginning with the one given to `start`. The list
    // is emptied first, and since `m_screen` is set, any further request goes straight to the
    // panels.
    for (const OpenBookRequest& request : std::exchange(m_waitingRequests, {}))
        m_screen->panels().onOpenBook(request);

    addFullViewConstraints(m_screen.get(), &m_host);
    // Gives the screen its full size at once, without waiting for a layout pass.
    m_screen->setGeometry(m_host.rect());
    m_screen->show();

    logMessage("...created book window for " + logNameOf(*m_book->book));
    if (m_host.isVisible() && m_host.isEnabled()) // and not one of the tabs behind, or a title loaded ahead
        announceForAccessibility(tr("Opened book %1").arg(m_book->book->title()));
    emit opened();
}

void ReaderCoordinator::initFailure(const OpenFailure& failure)
{
    logMessage("...open book failed for " + logNameOf(*m_book->book));
    closeThen([failure, environment = m_environment, book = m_book] { failure.present(environment, book); });
}

void ReaderCoordinator::closeAsExpired()
{
    closeThen([&library = m_environment.library, book = m_book] { library.bookHasExpired(book); });
}

/// Closing destroys this coordinator, so it is left to a later turn and `tell` must not use it.
void ReaderCoordinator::closeThen(std::function<void()> tell)
{
    callSoon(this, [&windows = m_environment.windows, book = m_book, tell = std::move(tell)] {
        // The window goes first, since the messages that follow belong to the library.
        windows.close(*book);
        tell();
    });
}
