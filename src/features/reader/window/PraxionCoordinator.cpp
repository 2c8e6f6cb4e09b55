/*
 * Creates the engine's view for a title, builds the reader model on it and connects its events to
 * the rest of the program. `createPraxionBookVC` must finish before there is a model; from then on
 * moves mark the title as read and check its licence, links are sent to the library or the
 * browser, and a timer looks for updates. `tearDown` ends this traffic and may be called more than
 * once.
 */
#include "features/reader/window/PraxionCoordinator.h"

#include "clients/AppClient.h"
#include "clients/DateClient.h"
#include "clients/SessionClient.h"
#include "core/Log.h"
#include "features/common/ContentKindLabel.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/model/ReaderViewModel.h"
#include "platform/Addresses.h"
#include "state/BookState.h"

namespace {

constexpr auto firstUpdateCheckDelay = 10s;
constexpr auto updateCheckInterval = 48h;
constexpr double epubOverscroll = 0.4;

} // namespace

PraxionCoordinator::PraxionCoordinator(const ReaderEnvironment& environment, BookViewModelPtr book)
    : m_environment(environment), m_book(std::move(book))
{}

// The model refers to the view, so it goes first. The `QPointer` doesn't own the view, hence the
// explicit delete; if the host has already destroyed its child the pointer is null, and the delete
// does nothing.
PraxionCoordinator::~PraxionCoordinator()
{
    logMessage("Deinit of PraxionCoordinator for " + m_debugInfo);
    m_readerViewModel.reset();
    delete m_praxionBookVC;
}

Job<> PraxionCoordinator::createPraxionBookVC(QWidget* host, Book::Opening opening)
{
    const BookPtr book = m_book->book;
    logMessage(QString("Attempting to open %1 Book %2 '%3'")
                   .arg(contentKindLabel(*book), book->id(), book->title()));

    // A failure here is thrown to the caller before any member is set, so `readerViewModel()`
    // stays null.
    auto view = co_await ViewerBookViewController::create(book, opening);
    view->setParent(host);
    // The host is now the Qt parent and would delete the view, so the smart pointer has to let go
    // of it.
    m_praxionBookVC = view.release();
    if (book->contentKind() == LXContentKindEnum::Epub)
        m_praxionBookVC->setOverscrollPercentage(epubOverscroll);
    m_praxionBookVC->setContentPointOfInterestRenderingStyle(
        LXContentPointOfInterestSet::RenderingStyle::PageAndMargin);
    // Must precede `bindReaderEvents`, which subscribes to the delegate inside this model.
    m_readerViewModel = std::make_unique<ReaderViewModel>(m_book, *m_praxionBookVC);

    bindReaderEvents();
    m_updateCheckTimer.start(firstUpdateCheckDelay, [this] { checkForUpdate(); });
    m_debugInfo = logNameOf(*book);
    logMessage("End of Init of PraxionCoordinator for " + m_debugInfo);
}

// Runs on expiry and again when the reader's coordinator is destroyed, also for a title that never
// opened. The delegate is removed first, so that what the view does on closing reaches no listener
// here.
void PraxionCoordinator::tearDown()
{
    m_updateCheckTimer.stop();
    if (!m_praxionBookVC)
        return;
    m_praxionBookVC->setBookReaderDelegate(nullptr);
    m_praxionBookVC->bookHasExpired();
}

void PraxionCoordinator::bindReaderEvents()
{
    const BookReaderDelegate& events = m_readerViewModel->bookReaderDelegate;
    const auto readsOn = [this] { m_book->book->markRead(); };
    events.willBeginScrollDragging.subscribe(this, readsOn);
    events.didEndMove.subscribe(this, [readsOn](const BookReaderDelegate::Move& move) {
        // Arriving at the opening place isn't reading; the title is marked once the student
        // scrolls or moves.
        if (move.navigation.cause != LXNavigation::Cause::Opening)
            readsOn();
    });

    // Queued, since either may end in the reader being closed, and the view is still at work.
    events.openURL.queued().subscribe(this, [this](const QUrl& url) { openReaderURL(url); });
    events.didEndMove.queued().subscribe(this, [this] { stopIfExpired(); });
}

// A link the session recognises, unless it is a system link, goes to the library, and is dropped
// if there is no library model. Other addresses go outside only if they are for a browser or mail;
// the rest are ignored.
void PraxionCoordinator::openReaderURL(const QUrl& url)
{
    const auto link = dependency<SessionClient>().createLink(url.toString(QUrl::FullyEncoded));
    if (link && !link->isSystemLink()) {
        if (LibraryViewModel_V2* library = m_environment.library.libraryViewModel())
            library->links.send(*link);
    } else if (isForBrowserOrMail(url)) {
        dependency<AppClient>().openExternalBrowser(url);
    }
}

void PraxionCoordinator::stopIfExpired()
{
    if (!m_book->hasExpired())
        return;
    // Comes before the signal, since the listener has the whole reader closed.
    tearDown();
    emit expired();
}

void PraxionCoordinator::checkForUpdate()
{
    // Rearmed before anything else, so that the checks go on whatever the outcome of this one.
    m_updateCheckTimer.start(updateCheckInterval, [this] { checkForUpdate(); });

    const double now = double(dependency<DateClient>().now().toSecsSinceEpoch());
    const std::chrono::duration<double> sinceLastCheck(now
                                                       - BookState(m_book->bookid).lastCheckForUpdatedBook());
    // The timer starts afresh with each opening, so the recorded time of the last check decides:
    // if that was 10 hours ago, the check 10 seconds after opening is skipped.
    if (sinceLastCheck >= updateCheckInterval)
        m_environment.library.checkForBookUpdate(m_book, false);
}
