/*
 * Turns calls on the library into lines of text that a test can compare, and passes downloads and
 * updates on when there is a view model. The calls go through note(), which builds the line, so
 * their order in the list is the order in which they were made. Requests and failures that the
 * model announces by itself are added to the same list through subscriptions.
 */
#include "features/library/model/support/FakeLibrary.h"

#include "support/Waiting.h"

FakeLibrary::FakeLibrary(LibraryViewModel_V2* model, Switches brandSwitches)
    : LibraryActions(model, std::move(brandSwitches))
{
    if (!model)
        return;
    model->openRequests.subscribe(this, [this](const BookViewModelPtr& book) { note("open", book); });
    model->downloadFailures.subscribe(this, [this](const LibraryViewModel_V2::DownloadFailure& failure) {
        note("downloadFailed", failure.book);
    });
}

BookViewModelPtr FakeLibrary::awaitBook(const QString& bookId)
{
    // A timeout fails the test but does not stop it, and the caller then receives null.
    EXPECT_TRUE(waitUntil([&] { return findBookViewModel(bookId) != nullptr; })) << bookId.toStdString();
    return findBookViewModel(bookId);
}

void FakeLibrary::openOrDownloadBook(BookViewModelPtr book)
{
    note("openOrDownloadBook", book);
    // A title that is already downloaded is only noted, since opening it would need a window.
    if (libraryViewModel() && !book->book->isDownloaded())
        book->openOrDownload();
}

void FakeLibrary::downloadBookIfOnline(BookViewModelPtr book)
{
    note("downloadBookIfOnline", book);
    if (libraryViewModel())
        book->openOrDownload();
}

void FakeLibrary::openBook(BookViewModelPtr book, bool askToDownload)
{
    note("openBook", book, {askToDownload ? "ask" : ""});
}

void FakeLibrary::checkForBookUpdate(BookViewModelPtr book, bool showErrors)
{
    note("checkForBookUpdate", book, {showErrors ? "showErrors" : ""});
}

void FakeLibrary::presentBookInfoPanel(BookViewModelPtr book, QWidget* opener, bool showsClaims)
{
    note("presentBookInfoPanel", book, {showsClaims ? "claims" : ""});
    lastOpener = opener;
    infoPanelShowing.set(true);
}

void FakeLibrary::closeBookInfoPanel(bool dropTitle, bool refocusOpener)
{
    note("closeBookInfoPanel", {}, {dropTitle ? "drop" : "", refocusOpener ? "refocus" : ""});
    infoPanelShowing.set(false);
}

void FakeLibrary::refreshLibrary(QWidget* focusAfterwards)
{
    note("refreshLibrary");
    lastOpener = focusAfterwards;
    // The job is not awaited, so the call returns while the update may still be running.
    if (libraryViewModel())
        libraryViewModel()->updateLibrary();
}

void FakeLibrary::openStoreInBrowser(bool mainPage)
{
    note("openStoreInBrowser", {}, {mainPage ? "main" : ""});
}

void FakeLibrary::note(const QString& call, const BookViewModelPtr& book, QStringList flags)
{
    QStringList words = QStringList{call, book ? book->bookid : QString()} + flags;
    // Flags that were not set arrive as empty strings, and a missing book gives an empty id.
    // Dropping them keeps single spaces: openBook for "tides" without asking becomes "openBook
    // tides".
    words.removeAll(QString());
    calls.append(words.join(' '));
}
