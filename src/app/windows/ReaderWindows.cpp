/*
 * Keeps the list of open readers and the stored history of open titles in step with the windows.
 * Opening a title brings its reader forward, takes the one loaded ahead or makes a new one;
 * closing it from its window first stores the typed text. The flag set at the end of reopenBooks()
 * divides the run: until then open() and noteActivation() leave the history as the former run left
 * it, and afterwards they write to it. Closing changes the list of entries, so loops that close go
 * over a copy.
 */
#include "app/windows/ReaderWindows.h"

#include "app/windows/WindowList.h"
#include "core/BrandImages.h"
#include "core/Log.h"
#include "features/common/ContentKindLabel.h"
#include "platform/Scheduler.h"
#include "platform/Task.h"
#include "ui/sheets/Question.h"

#include <QScopeGuard>
#include <QWidget>

#include <malloc.h>

namespace {

constexpr QLatin1String openHistoryName("BookOpenHistoryEntity");
constexpr auto settlingTime = 1s;

/// Indexing, searching or speaking a huge chapter leaves hundreds of megabytes free in small pieces, which
/// the allocator would keep while the next title takes its own share.
void returnFreedMemorySoon(const QObject* owner)
{
    callAfter(settlingTime, owner, [] { inBackground([] { ::malloc_trim(0); }); });
}

QString describe(const OpenBookRequest& request)
{
    const QString absent = "nil";
    // One call with all four values fills the places in a single pass, so a search query that
    // itself contains %1 is not filled in again.
    return QString("link: %1 location: %2 searchQuery: %3 panelType: %4")
        .arg(request.link ? request.link->description() : absent,
             request.location ? request.location->getCFI() : absent, request.searchQuery.value_or(absent),
             request.panelType ? QString::number(int(*request.panelType)) : absent);
}

} // namespace

ReaderWindows::ReaderWindows(WindowList& windows, const Published<bool>& openInNewWindow,
                             ReaderFactory makeReader)
    : figureViewers(windows), m_windows(windows), m_openInNewWindow(openInNewWindow),
      m_makeReader(std::move(makeReader)), m_openHistory(openHistoryName)
{
    connect(&windows, &WindowList::tabActivated, this, &ReaderWindows::noteActivation);
    m_commands.add(
        Command::CloseAll,
        [this] {
            afterStoringTypedText([this] {
                // Closing the readers leaves the history alone, but a tab that comes forward
                // meanwhile may be noted as focused. Clearing comes last and removes that too.
                closeAllButLibrary();
                m_openHistory.clear();
            });
        },
        [this] { return CommandState::enabledIf(!m_entries.isEmpty() || !figureViewers.isEmpty()); });
}

ReaderWindows::~ReaderWindows()
{
    // Lowered first, so that noteActivation() ignores the tabs that come forward as others close.
    // The history then still names the title that was in front.
    m_hasReopenedBooks = false;
    dropLoadedAhead();
    closeAllButLibrary();
}

bool ReaderWindows::open(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    logMessage(QString("WindowManager::internalOpenBook - LXBID: %1 Title: %2 %3")
                   .arg(book->bookid, book->book->title(), describe(request)));
    if (!book->isOnDevice() || !book->isEBook())
        return false;

    findOrCreateBookWindow(book, request);
    // Titles opened before the former run's books are back are not recorded here; reopenBooks()
    // adds them itself. A title is recorded only if its reader is still there once its window has
    // been made.
    if (m_hasReopenedBooks && isOpen(book->bookid))
        m_openHistory.addBook(book->bookid);
    return true;
}

void ReaderWindows::close(const QString& bookId)
{
    logMessage("WindowManager::close()");
    // The title is forgotten even if it has no reader. closeReader() by itself does not touch the
    // history, which is why closeAllButLibrary() can close everything and still leave it for the
    // next run.
    m_openHistory.removeBook(bookId);
    if (m_loadedAhead && m_loadedAhead->book->bookid == bookId)
        dropLoadedAhead();
    closeReader(bookId);
}

void ReaderWindows::closeTitlesNotIn(const Books& library)
{
    const auto isListed = [&](const QString& id) {
        return std::ranges::find(library, id, &BookViewModel::bookid) != library.end();
    };
    // Besides answering, this notes for the message each title that is no longer listed, unless it
    // was side-loaded. A title that is listed but no longer downloaded has left as well, but is
    // not noted.
    const auto hasLeft = [&](const BookViewModel& book) {
        if (!isListed(book.bookid) && !book.book->isSideLoaded())
            m_withdrawn.insert(book.bookid, book.book->title());
        return !isListed(book.bookid) || !book.book->isDownloaded();
    };
    // Copied before anything is added or removed, so that the comparison at the end sees both. If
    // A was noted and is listed again, the map goes from {A} to {} and the message is closed; if B
    // leaves as well, it goes to {A, B} and the message names both.
    const auto alreadyTold = m_withdrawn;
    m_withdrawn.removeIf([&](const auto& title) { return isListed(title.key()); });
    figureViewers.closeIf(hasLeft);
    if (m_loadedAhead && hasLeft(*m_loadedAhead->book))
        dropLoadedAhead();
    // openReaders() returns a list of its own, which also keeps the titles, and so the ids passed
    // to close(), alive while entries are removed.
    for (const auto& [book, view] : openReaders()) {
        if (hasLeft(*book))
            close(book->bookid);
    }
    if (m_withdrawn != alreadyTold)
        callSoon(this, [this] { tellOfWithdrawal(); }); // in the window that is left
}

void ReaderWindows::tellOfWithdrawal()
{
    if (m_withdrawn.isEmpty())
        return m_withdrawal.closePopup();
    // The noted titles stay until the student presses Close, so one that is withdrawn in the
    // meantime joins the others in a single message.
    m_withdrawal.showMessage(
        {.message = tr("The library service no longer offers %1 to you. Your highlights and notes are "
                       "kept, in case that changes.")
                        .arg(QLocale().createSeparatedList(m_withdrawn.values())),
         .firstTitle = tr("Close"),
         .image = defaultBookCover(),
         .firstAction = [this] { m_withdrawn.clear(); }});
}

bool ReaderWindows::openFlashcardReview(const BookViewModelPtr& book, QWidget* screen)
{
    // A review needs a reader for its title, so one is opened if necessary. On failure nothing has
    // been done with the screen, which stays with the caller.
    if (!isOpen(book->bookid) && !open(book, {}))
        return false;
    closeFlashcardReview(book->bookid);
    logMessage("creating flashcard review window for " + logNameOf(*book->book) + "...");
    m_reviews.insert(book->bookid, screen);
    m_windows.createNewWindow(screen, tr("Flashcards - %1").arg(book->book->title()),
                              m_openInNewWindow.value(),
                              [this, id = book->bookid] { closeFlashcardReview(id); });
    return true;
}

void ReaderWindows::closeFlashcardReview(const QString& bookId)
{
    // Taken out of the hash before its window is closed, so a second call for the same title finds
    // nothing and returns.
    QWidget* screen = m_reviews.take(bookId);
    if (!screen)
        return;
    logMessage("WindowManager::closeFlashcardReview()");
    // The reader comes forward before the review goes, so that the student lands on the book and
    // not on whichever tab is next. When the reader itself is closing, it is no longer found here.
    if (const Entry* entry = find(bookId))
        m_windows.bringForward(entry->reader.view);
    m_windows.myWindowClose(screen);
}

/// A figure may be a tab of the library's window while its book has one of its own.
void ReaderWindows::openFigureViewer(const BookViewModelPtr& book, QWidget* viewer, bool inNewWindow)
{
    figureViewers.open(book, viewer, inNewWindow, [this, id = book->bookid] {
        if (const Entry* entry = find(id); entry && entry->reader.view->isVisible())
            m_windows.bringForward(entry->reader.view);
    });
}

BookViewModelPtr ReaderWindows::titleToResume(const Books& library)
{
    // Reads the stored history through an object of its own, as this is static and must work
    // without a ReaderWindows.
    BookHistory history(openHistoryName);
    history.books = library;
    const Books open = history.getBooks();
    const auto focused = std::ranges::find(open, history.focusedItemISBN(), &BookViewModel::bookid);
    return focused != open.end() && (*focused)->isOnDevice() && !(*focused)->hasExpired() ? *focused
                                                                                          : nullptr;
}

void ReaderWindows::loadAhead(const Books& library)
{
    const BookViewModelPtr book =
        m_hasReopenedBooks || !m_entries.isEmpty() ? nullptr : titleToResume(library);
    if (!book)
        return;
    m_loadedAhead = {book, m_makeReader(book, {.isResumed = true})};
    m_windows.holdOutOfSight(m_loadedAhead->reader.view);
}

void ReaderWindows::dropLoadedAhead()
{
    // The member is emptied before the reader is closed, so a call that comes back here meanwhile
    // finds nothing to drop.
    if (const std::optional<Entry> unused = std::exchange(m_loadedAhead, std::nullopt)) {
        unused->reader.close();
        unused->reader.view->deleteLater();
    }
}

void ReaderWindows::reopenBooks(const Books& library)
{
    // Runs on every way out. If open() has taken the reader loaded ahead, there is nothing left to
    // drop; otherwise, as when its title has gone from the library, the reader is closed here.
    const auto dropIfUnused = qScopeGuard([this] { dropLoadedAhead(); });
    if (library.isEmpty()) {
        m_openHistory.clear();
        m_hasReopenedBooks = true;
        return;
    }

    // What a quick student has opened by now stays in front, and is remembered like the rest.
    for (const Entry& entry : std::as_const(m_entries)) {
        // Each of these is made the focused title in turn, so the one opened last keeps that
        // place.
        m_openHistory.addBook(entry.book->bookid);
        m_openHistory.setFocusedItemISBN(entry.book->bookid);
    }

    logMessage("have bookOpenHistory");
    // Read after the loop above, so that a title opened in the meantime wins over the one in front
    // in the former run.
    const QString focusedId = m_openHistory.focusedItemISBN();
    m_openHistory.books = library;
    for (const BookViewModelPtr& book : m_openHistory.getBooks()) {
        logMessage("book '" + book->book->title() + "' in Library: true");
        // With A and B in the history and B focused, A is opened with delayedOpen true and B with
        // false.
        if (book->isOnDevice())
            open(book, {.isResumed = true, .delayedOpen = book->bookid != focusedId});
    }
    m_openHistory.books.clear();

    const Entry* focused = find(focusedId);
    m_windows.bringForward(focused ? focused->reader.view : m_windows.libraryView());
    // Raised last: while it is down, the calls to open() above do not add to the history being
    // gone through, and tabs activated on the way do not replace the focused title.
    m_hasReopenedBooks = true;
}

QList<OpenReader> ReaderWindows::openReaders() const
{
    QList<OpenReader> readers;
    for (const auto& [book, reader] : m_entries)
        readers.append({book, reader.view});
    return readers;
}

// The pointer leads into m_entries and holds only until that list changes. Callers that go on to
// change it copy what they need first.
const ReaderWindows::Entry* ReaderWindows::find(const QString& bookId) const
{
    const auto entry =
        std::ranges::find(m_entries, bookId, [](const Entry& open) { return open.book->bookid; });
    return entry == m_entries.end() ? nullptr : &*entry;
}

void ReaderWindows::findOrCreateBookWindow(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    logMessage("creating book window for " + logNameOf(*book->book) + "...");
    if (const Entry* entry = find(book->bookid)) {
        logMessage("...already created book window for " + logNameOf(*book->book));
        // Copied, because bringing the window forward or moving the reader could change m_entries
        // and leave the entry dangling.
        const Reader reader = entry->reader;
        m_windows.bringForward(reader.view);
        reader.moveTo(request);
        return;
    }

    // The very same title object is required, not just an equal id. Otherwise a new reader is made
    // and the one loaded ahead stays where it is until it is dropped.
    const bool isLoaded = m_loadedAhead && m_loadedAhead->book == book;
    const Reader reader =
        isLoaded ? std::exchange(m_loadedAhead, std::nullopt)->reader : m_makeReader(book, request);
    logMessage("created windowController for book");
    // Listed before its window is made, so that noteActivation() can already find the reader if
    // its tab is activated at once.
    m_entries.append({book, reader});
    returnFreedMemorySoon(this);
    m_windows.createNewWindow(
        reader.view, book->book->title(), m_openInNewWindow.value(),
        [this, id = book->bookid] { afterStoringTypedText([this, id] { close(id); }, id); });
    if (!isLoaded)
        return;
    reader.view->setFocus(); // its page could not take the keyboard while it was out of reach
    // A new reader was given the request when it was made, but one loaded ahead was made without
    // it and has to be moved now. A request that names no place leaves it on the page it has
    // loaded.
    if (request.link || request.location || request.searchQuery || request.panelType)
        reader.moveTo(request);
}

void ReaderWindows::closeReader(const QString& bookId)
{
    const Entry* entry = find(bookId);
    if (!entry)
        return;
    // Taken out first: a reader that is closing may ask to be closed.
    const Entry closing = m_entries.takeAt(entry - m_entries.constData());
    // The entry is already gone, so this closes the review without bringing forward the reader
    // that is about to close.
    closeFlashcardReview(bookId);
    closing.reader.close();
    m_windows.myWindowClose(closing.reader.view);
    returnFreedMemorySoon(this);
}

void ReaderWindows::closeAllButLibrary()
{
    logMessage("WindowManager::closeAllButLibrary()");
    // Those out of sight first, so that none is shown, and starts to load, only to be closed.
    for (const auto& [book, view] : openReaders()) {
        if (!view->isVisible())
            closeReader(book->bookid);
    }
    // Asked for again, since the first loop has closed some. Closing one that was showing may
    // bring another forward, but closeReader() ignores a title that has no entry.
    for (const auto& [book, view] : openReaders())
        closeReader(book->bookid);
    figureViewers.closeIf([](const BookViewModel&) { return true; });
}

QWidget* ReaderWindows::storeTypedText(const QString& bookId) const
{
    QWidget* unsaved = nullptr;
    // Goes over a copy in case storing changes the entries. A failure does not end the loop, so
    // every matching reader gets its chance to store; of several that fail, the last is returned.
    for (const auto& [book, reader] : QList(m_entries)) {
        if ((bookId.isEmpty() || book->bookid == bookId) && !reader.storeTypedText())
            unsaved = reader.view;
    }
    return unsaved;
}

void ReaderWindows::afterStoringTypedText(std::function<void()> proceed, const QString& bookId)
{
    QWidget* unsaved = storeTypedText(bookId);
    // When everything is stored, the rest runs before this function returns. Otherwise it is
    // handed to the question and runs later, if at all, so callers must not count on it having
    // happened.
    if (!unsaved)
        return proceed();

    m_windows.bringForward(unsaved);
    askQuestion(unsaved, {.title = tr("What you typed could not be saved"),
                          .question = tr("It will be lost if you go on. To keep it, make room on the disk "
                                         "and save again, or copy it elsewhere."),
                          .trueChoice = tr("Discard It"),
                          .falseChoice = tr("Keep Editing"),
                          .focusesFalseChoice = true,
                          .owner = this,
                          .okMethod = std::move(proceed)});
}

void ReaderWindows::noteActivation(const QWidget* content)
{
    if (!m_hasReopenedBooks)
        return;
    // With the library in front no title is focused, so the next reopenBooks() brings the library
    // forward.
    if (content == m_windows.libraryView())
        return m_openHistory.setFocusedItemISBN({});

    // Figure viewers and flashcard reviews match no entry, so while one of them is in front the
    // last activated book remains the focused title.
    const auto entry =
        std::ranges::find(m_entries, content, [](const Entry& open) { return open.reader.view; });
    if (entry != m_entries.end())
        m_openHistory.setFocusedItemISBN(entry->book->bookid);
}
