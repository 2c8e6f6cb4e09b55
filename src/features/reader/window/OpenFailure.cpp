/*
 * Turns the exception that stopped a title from opening into words for the student, and shows them
 * over the library. The constructor takes what it needs out of the exception, so the value can be
 * kept after the catch block has ended. `present` then shows either a plain error or, where a
 * fresh copy may help, a question whose positive answer leads to `downloadAgain`.
 */
#include "features/reader/window/OpenFailure.h"

#include "features/common/WindowManaging.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/panels/ReaderEnvironment.h"
#include "praxion/BookOpenError.h"
#include "ui/sheets/Question.h"

namespace {

// The answer may come long after the question was put, so the title is closed here before its
// files are removed and fetched anew.
void downloadAgain(WindowManaging& windows, BookViewModel& book)
{
    windows.close(book);
    book.removeFromDevice();
    book.downloadAsset();
}

} // namespace

OpenFailure::OpenFailure(const std::exception& error)
    : m_message(tr("Something went wrong. Please try again later."))
{
    // The pointer form of the cast gives null instead of throwing, so an exception of another type
    // keeps the general message and offers no download.
    const auto* openError = dynamic_cast<const BookOpenError*>(&error);
    if (!openError)
        return;

    switch (openError->kind()) {
        using enum BookOpenError::Kind;
    case NotDownloaded:
    case FileMissing:
        m_message = tr("The book was not on the device.");
        break;
    case RetiredFormat:
        m_message = tr("This format is no longer supported. Would you like me to delete the downloaded "
                       "version of the book and download it again for you?");
        m_offersDownload = true;
        break;
    case AppTooOld:
        m_message = tr("You need to update this app in order to view this.");
        break;
    case AppTooOldForVersion:
        m_message = tr("You need to update this app in order to view this version.");
        break;
    case Corrupted:
        m_message = tr("This content is corrupted. Would you like me to delete the downloaded version of "
                       "the book and download it again for you?");
        m_offersDownload = true;
        break;
    case Other:
        // Here the error's own text is passed on: a message of "disk full" ends the sentence with
        // "(disk full)".
        m_message = tr("Something went wrong. Please try again later. (%1)").arg(openError->message());
        break;
    }
}

void OpenFailure::present(const ReaderEnvironment& environment, const BookViewModelPtr& book) const
{
    const QString heading = tr("The book “%1” could not be opened.").arg(book->book->title());
    environment.windows.focusLibraryWindow();
    if (!m_offersDownload)
        return presentError(&environment.libraryView, heading, m_message);

    // The callback may run after this method has returned, so it keeps its own copy of the book
    // pointer and uses neither `this` nor `environment`.
    askQuestion(&environment.libraryView,
                {.title = heading,
                 .question = m_message,
                 .trueChoice = tr("Download again"),
                 .trueTooltip = tr("Yes, remove and re-download this book."),
                 .falseChoice = tr("Cancel"),
                 .falseToolTip = tr("No, I'll handle it."),
                 .owner = &environment.library,
                 .okMethod = [&windows = environment.windows, book] { downloadAgain(windows, *book); }});
}
