/*
 * Decides whether a title is opened, downloaded, asked about or reported as expired. Work comes in
 * from the public methods and from the model's open requests and linked titles. Opening ends at
 * the window manager, at once for a direct request and after a wait for the model's requests and
 * links. Expired titles go back to the library.
 */
#include "features/library/window/TitleOpener.h"

#include "features/common/WindowManaging.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/window/Retry.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

namespace {

constexpr auto openRequestWait = 1200ms;
constexpr auto reopenWait = 1s;

bool isDownloading(const BookViewModel& book)
{
    // The state may be null, which counts as no download.
    return book.downloadState.value() && book.downloadState.value()->isDownloading();
}

bool isOnDevice(const BookViewModel& book)
{
    // Being marked as downloaded is not enough: while a download runs, the title does not count as
    // on the device.
    return book.book->isDownloaded() && !isDownloading(book);
}

} // namespace

TitleOpener::TitleOpener(LibraryActions& library, WindowManaging& windows)
    : m_library(library), m_windows(windows)
{
    const LibraryViewModel_V2& model = *library.libraryViewModel();
    model.openRequests.subscribe(this, [this](const BookViewModelPtr& book) { onOpenBookHandler(book); });
    model.linkedTitles.subscribe(
        this, [this](const LibraryViewModel_V2::LinkedTitle& title) { followLink(title.book, title.link); });
    // The filter drops the list while it has no value, and first() ends the subscription after
    // one, so later lists do not reopen the books again.
    library.unfilteredBooklist.filter(&std::optional<BookList>::has_value).first().subscribe(this, [this] {
        onBookListUpdate();
    });
}

void TitleOpener::onBookListUpdate()
{
    // The list is read when the second is over, so changes made during the wait are included. If
    // it has no value by then, an empty list is passed.
    callAfter(reopenWait, this,
              [this] { m_windows.reopenBooks(m_library.unfilteredBooklist.value().value_or(BookList())); });
}

void TitleOpener::openOrDownloadBook(const BookViewModelPtr& book)
{
    // The book must not be null here, though the download path accepts that.
    if (isOnDevice(*book))
        openBook(book, false);
    else
        downloadBookIfOnline(book);
}

void TitleOpener::downloadBookIfOnline(const BookViewModelPtr& book)
{
    if (!book || !book->isEBook())
        return;
    // These three cases go to the book without a look at the network. A title that is neither
    // downloaded, downloading nor expired has to pass the online check first.
    if (book->book->isDownloaded() || isDownloading(*book) || book->hasExpired())
        book->openOrDownload();
    else
        whenOnline(this, tr("Download Book"), [book] { book->downloadAsset(); });
}

void TitleOpener::openBook(const BookViewModelPtr& book, bool askToDownload)
{
    if (!book->isEBook())
        return;
    // Expiry comes first, so an expired title is not opened even if it is on the device. A title
    // that is still downloading, or is absent when no question is wanted, is left alone.
    if (book->hasExpired())
        m_library.bookHasExpired(book);
    else if (isOnDevice(*book))
        m_windows.openBook(book);
    else if (askToDownload && !isDownloading(*book))
        offerDownload(book, [book] { book->downloadAsset(); });
}

void TitleOpener::onOpenBookHandler(const BookViewModelPtr& book, const std::optional<LXLink>& link)
{
    if (book->hasExpired())
        return m_library.bookHasExpired(book);
    callAfter(openRequestWait, this, [this, book, link] { m_windows.openBook(book, {.link = link}); });
    // This runs on a later turn, so the viewer can get ready within the 1200 ms before the window
    // is asked for.
    if (book->book->contentKind() == LXContentKindEnum::Epub)
        callSoon(this, &ViewerBookViewController::warmUp);
}

// The arguments are taken by value because they are used after the wait, when a caller's
// references might be gone.
Job<> TitleOpener::followLink(BookViewModelPtr book, LXLink link)
{
    // A link can come at any time, and its question must not end another, such as an earlier link's.
    if (!isOnDevice(*book))
        co_await momentToInterrupt(this);

    // The state is read again after the wait: a title that was downloading when the link came may
    // be on the device now, and then opens without a question.
    if (!book->isEBook())
        m_library.showAccessCodeInfo(book);
    else if (isOnDevice(*book) || book->hasExpired())
        onOpenBookHandler(book, link);
    else if (isDownloading(*book))
        downloadAndOpen(book, link);
    else
        offerDownload(book, [this, book, link] { downloadAndOpen(book, link); });
}

// The network is checked after Yes, not before the question, so an offline user sees the offline
// message in answer to that choice.
void TitleOpener::offerDownload(const BookViewModelPtr& book, std::function<void()> download)
{
    askQuestion(nullptr, {.title = book->book->title(),
                          .question = tr(
                              "You've linked to a book that hasn't been saved to the device, download now?"),
                          .trueChoice = tr("Yes"),
                          .trueTooltip = tr("Yes, download the book."),
                          .falseChoice = tr("No"),
                          .falseToolTip = tr("No, don't download the book right now."),
                          .owner = this,
                          .okMethod = [this, download] { whenOnline(this, tr("Download Book"), download); }});
}

Job<> TitleOpener::downloadAndOpen(BookViewModelPtr book, std::optional<LXLink> link)
{
    co_await book->downloadAsset();
    // The wait can end without a file on the device; the link is then dropped.
    if (book->book->isDownloaded())
        onOpenBookHandler(book, link);
}
