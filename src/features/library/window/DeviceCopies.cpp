/*
 * Follows downloads through the view model and the notification center, and puts questions and
 * failures to the student in as few sheets as it can. Metered questions and failed downloads are
 * gathered in lists, so that one sheet can speak for several titles. An update runs from
 * checkForBookUpdate through checkVersion and offerNewVersion to downloadNewVersion, each step
 * starting the next only if there is a reason to go on. m_pendingUpdates links that path to
 * didFinishDownload, which words its message by it.
 */
#include "features/library/window/DeviceCopies.h"

#include "clients/NetworkMonitorClient.h"
#include "clients/NotificationCenterClient.h"
#include "core/Log.h"
#include "features/common/Notifications.h"
#include "features/common/WindowManaging.h"
#include "features/covers/CoverPicture.h"
#include "features/library/expirations/ExpirationsCoordinator.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/window/Retry.h"
#include "platform/Announcements.h"
#include "platform/Text.h"
#include "state/BookNotifications.h"
#include "state/UserState.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

namespace {

constexpr QSize questionCoverSize(128, 128);

} // namespace

DeviceCopies::DeviceCopies(LibraryActions& library, WindowManaging& windows, UserState& userState)
    : m_library(library), m_windows(windows), m_userState(userState)
{
    const LibraryViewModel_V2& model = *library.libraryViewModel();
    model.finishedDownloads.subscribe(this,
                                      [this](const BookViewModelPtr& book) { didFinishDownload(book); });
    model.downloadFailures.subscribe(
        this, [this](const LibraryViewModel_V2::DownloadFailure& failure) { didFailDownload(failure); });
    model.meteredDownloadQuestions.subscribe(
        this, [this](const LibraryViewModel_V2::MeteredDownloadQuestion& question) {
            // Only the question that makes the list one long schedules the sheet. Two more that
            // arrive before it runs just join the list, and the sheet then asks about 3 books.
            m_meteredQuestions.append(question);
            if (m_meteredQuestions.size() == 1)
                callSoon(this, [this] { askToUseMeteredNetwork(); });
        });
    bindNotificationCenter();
}

void DeviceCopies::bindNotificationCenter()
{
    const auto& center = dependency<NotificationCenterClient>();
    center.publisher(BookDownloadWasRequestedNotification).subscribe(this, [this](const BookPtr& book) {
        didRequestDownload(*book);
    });
    center.publisher(BookDownloadCanceledNotification).subscribe(this, [](const BookPtr& book) {
        announceForAccessibility(tr("Canceled Download of Book %1").arg(book->title()));
    });
    center.publisher(BookRemovedFromDeviceNotification).subscribe(this, [this](const BookPtr& book) {
        m_windows.close(*book);
    });
}

void DeviceCopies::didRequestDownload(const Book& book)
{
    // The request is logged even for a book that the library does not list; the announcement and
    // the reset of the opened mark are for listed titles only.
    logMessage("BookDownloadWasRequested " + book.id());
    if (!m_library.findBookViewModel(book.id()))
        return;
    announceForAccessibility(tr("Downloading, %1").arg(book.title()));
    m_userState.setHasUserOpenedBook(book.id(), false);
}

void DeviceCopies::didFinishDownload(const BookViewModelPtr& book)
{
    // The id is in the set from the moment a new version starts to download until
    // downloadNewVersion resumes, which is how an update is told from a first download.
    const QString details = m_pendingUpdates.contains(book->bookid) ? tr("“%1” was successfully updated.")
                                                                    : tr("“%1” was successfully downloaded.");
    showNotification(MyNotificationCategories::openBook, tr("Book download completed"),
                     details.arg(book->book->title()), book);
}

/// A lost connection fails every download, and a window shows one sheet: the last speaks for them all.
void DeviceCopies::didFailDownload(const LibraryViewModel_V2::DownloadFailure& failure)
{
    // A title that fails twice is listed once. Titles stay here until a report takes them, so
    // whichever report gets to run tells of all that have gathered.
    if (!m_untoldFailures.contains(failure.book))
        m_untoldFailures.append(failure.book);
    m_failureReport = reportFailures(failure.error);
}

// The error is taken by value because the coroutine may be suspended for longer than the caller's
// failure object lives.
Job<> DeviceCopies::reportFailures(ErrorMessage lastError)
{
    // While our own failure sheet is up there is no waiting for a free moment: the new sheet takes
    // its place.
    if (m_shownFailures.isEmpty())
        co_await momentToInterrupt(this);

    // Titles of the sheet being replaced are carried over, without duplicates. With B and C untold
    // and A and B shown, the new sheet covers B, C and A, and its title says 3 books.
    BookList failed = std::exchange(m_untoldFailures, {});
    for (const BookViewModelPtr& book : std::as_const(m_shownFailures)) {
        if (!failed.contains(book))
            failed.append(book);
    }
    const QString title =
        failed.size() == 1 ? lastError.title : tr("%1 books could not be downloaded").arg(failed.size());
    // Holds its own copy of the list, so clearing m_shownFailures does not change what is
    // downloaded again.
    const auto downloadAll = [failed] {
        for (const BookViewModelPtr& book : failed)
            book->downloadAsset();
    };
    offerRetry(
        this, title, lastError.description,
        [this, downloadAll] {
            // Cleared before the retry, so that downloads which fail again count as new failures
            // and wait for their moment.
            m_shownFailures.clear();
            whenOnline(this, tr("Download Book"), downloadAll);
        },
        [this] { m_shownFailures.clear(); });
    m_shownFailures = failed; // only now, since the sheet that gave way has cleared them
}

void DeviceCopies::askToUseMeteredNetwork()
{
    // Emptying the list lets the next question be the first again and schedule another sheet. The
    // copy is shared by both answers, so one choice answers every gathered question.
    const auto questions = std::exchange(m_meteredQuestions, {});
    const auto answerAll = [questions](bool mayDownload) {
        for (const auto& question : questions)
            question.answer(mayDownload);
    };
    const QString titles =
        questions.size() == 1 ? questions.first().book->book->title() : tr("%1 books").arg(questions.size());
    askQuestion(
        nullptr,
        {.title = tr("Metered Connection"),
         .question = tr("Downloading %1 over this connection may use up your data allowance.").arg(titles),
         .trueChoice = tr("Download"),
         .falseChoice = tr("Not Now"),
         .owner = this,
         .okMethod = std::bind_front(answerAll, true),
         .cancelMethod = std::bind_front(answerAll, false)});
}

// Does nothing for a null title. With showErrors false it also keeps quiet about being offline,
// about finding no update and about a failed check, so it suits checks that the student did not
// ask for.
void DeviceCopies::checkForBookUpdate(const BookViewModelPtr& book, bool showErrors)
{
    if (!book)
        return;
    logMessage(QString("checkForBookUpdate(%1,%2)").arg(book->bookid, textOf(showErrors)));
    // When expirations are shown, a title found to have expired is not checked for a new version.
    if (m_library.switches.showExpirationBadging
        && ExpirationsCoordinator::checkExpired(nullptr, book, showErrors))
        return;
    if (dependency<NetworkMonitorClient>().isOnline()) {
        // The time is noted when the check starts, not when it succeeds, and not at all while
        // offline.
        m_userState.setLastCheckForUpdatedBook(book->bookid);
        checkVersion(book, showErrors);
    } else if (showErrors) {
        presentError(
            nullptr, tr("Check for Book Updates"),
            tr("You need to be online to check for updates. Please connect to a network and try again"));
    }
}

// Both outcomes of the version check end here: true leads to the offer, while an exception is
// logged and, if errors are shown, offers a retry. The retry starts over at checkForBookUpdate, so
// expiry and the connection are tested again.
Job<> DeviceCopies::checkVersion(BookViewModelPtr book, bool showErrors)
{
    try {
        if (co_await book->book->versionCheck())
            offerNewVersion(book);
        else if (showErrors)
            presentAlert(nullptr, tr("Check for Book Updates"), tr("No book update available at this time."));
    } catch (const std::exception& error) {
        logMessage(QString("Check for book updates for %1 failed with %2").arg(book->bookid, error.what()));
        if (showErrors) {
            offerRetry(this, tr("Check for Book Updates"), tr("Book update error."),
                       [this, book] { checkForBookUpdate(book, true); });
        }
    }
}

Job<> DeviceCopies::offerNewVersion(BookViewModelPtr book)
{
    logMessage("checkForBookUpdate:" + book->bookid + " - Update available");
    // The cover is loaded before waiting for a free moment, so that the sheet can follow at once
    // when the moment comes instead of after a slow load.
    const QPixmap cover = co_await loadCoverPicture(this, book, questionCoverSize);
    co_await momentToInterrupt(this);
    askQuestion(nullptr,
                {.title = tr("New Version Available"),
                 .question = tr("There is a newer version of %1 available to download. Would you like "
                                "to download it now?")
                                 .arg(book->book->title()),
                 .trueChoice = tr("Download"),
                 .falseChoice = tr("Not Now"),
                 .overrideImage = cover,
                 .isUnasked = true,
                 .owner = this,
                 .okMethod = [this, book] {
                     // The connection is tested again here, since it may have been lost while the
                     // question stood open.
                     whenOnline(this, tr("Download Book"), [this, book] { downloadNewVersion(book); });
                 }});
}

Job<> DeviceCopies::downloadNewVersion(BookViewModelPtr book)
{
    // The student may yet decline a metered connection.
    co_await book->downloadAsset([self = QPointer(this), book] {
        // The callback holds a QPointer because it may be called after this object has gone.
        if (!self)
            return;
        // Windows on the old copy are closed and the title is marked as an update only in this
        // callback, so a declined download leaves an open book alone.
        self->closeWindows(*book);
        self->m_pendingUpdates.insert(book->bookid);
    });
    // Removing an id that was never inserted is harmless, so a declined download needs no case of
    // its own.
    m_pendingUpdates.remove(book->bookid);
}

void DeviceCopies::confirmRemoveFromDevice(const BookViewModelPtr& book)
{
    // A side-loaded book cannot be fetched from the library again. Its question leaves out that
    // promise, and the sheet starts with the focus on Cancel.
    const QString question =
        book->book->isSideLoaded()
            ? tr("Are you sure you want to remove %1 from your device?")
            : tr("Are you sure you want to remove %1 from your device?  It will still be "
                 "available for download from your library.");
    askQuestion(nullptr,
                {.title = tr("Remove book from device"),
                 .question = question.arg(book->book->title()),
                 .trueChoice = tr("Remove"),
                 .trueTooltip = tr("Yes, remove this book from the device"),
                 .falseChoice = tr("Cancel"),
                 .falseToolTip = tr("Cancel and leave book on device"),
                 .focusesFalseChoice = book->book->isSideLoaded(),
                 .owner = this,
                 .okMethod = [this, book] {
                     announceForAccessibility(tr("Book %1 removed from device").arg(book->book->title()));
                     // The windows are closed before the copy is removed, so that none is left
                     // showing a book whose files are going.
                     closeWindows(*book);
                     book->removeFromDevice();
                 }});
}

void DeviceCopies::closeWindows(const BookViewModel& book)
{
    m_windows.close(book);
    m_windows.close(*book.book); // its figures too
}
