#pragma once

#include "app/windows/FigureWindows.h"
#include "features/common/CommandTable.h"
#include "features/common/WindowManaging.h"
#include "state/BookHistory.h"
#include "ui/popups/PopupToastViewController.h"

class WindowList;

/// Gives each open title one reader, and remembers which are open for the next run. The window manager
/// keeps one while the library runs.
class ReaderWindows : public QObject
{
    Q_OBJECT

public:
    /// A reader, as far as it concerns the windows.
    struct Reader
    {
        QWidget* view;
        std::function<void(const OpenBookRequest&)> moveTo;
        std::function<void()> close;
        std::function<bool()> storeTypedText = [] { return true; };
    };

    using Books = QList<BookViewModelPtr>;
    using ReaderFactory = std::function<Reader(const BookViewModelPtr&, const OpenBookRequest&)>;

    ReaderWindows(WindowList& windows, const Published<bool>& openInNewWindow, ReaderFactory makeReader);

    /// Closes the readers without forgetting their titles.
    ~ReaderWindows() override;

    /// False for a title that cannot be read on this device.
    bool open(const BookViewModelPtr& book, const OpenBookRequest& request);

    /// Closes the title's reader, if it has one, and forgets that the title was open.
    void close(const QString& bookId);

    /// Says so if it was the service that took them away.
    void closeTitlesNotIn(const Books& library);

    /// False, and `screen` is not taken, for a title that cannot be read on this device.
    bool openFlashcardReview(const BookViewModelPtr& book, QWidget* screen);
    void closeFlashcardReview(const QString& bookId);

    /// Takes `viewer`.
    void openFigureViewer(const BookViewModelPtr& book, QWidget* viewer, bool inNewWindow);

    /// The one of the library's titles that was in front when it last ran, if any.
    static BookViewModelPtr titleToResume(const Books& library);

    /// Has that title's reader load out of sight, so that its page is there when it is reopened.
    void loadAhead(const Books& library);

    /// Opens again those of the library's titles that were open when it last ran.
    void reopenBooks(const Books& library);
    bool hasReopenedBooks() const { return m_hasReopenedBooks; }

    void closeAllButLibrary();

    /// Stores what is being typed in the title's reader, or without a title in all. One for which that fails
    /// is returned.
    QWidget* storeTypedText(const QString& bookId = {}) const;

    /// The same, and then goes on. If it fails, that is only once the student has given the text up.
    void afterStoringTypedText(std::function<void()> proceed, const QString& bookId = {});

    bool isOpen(const QString& bookId) const { return find(bookId) != nullptr; }
    QList<OpenReader> openReaders() const;

    FigureWindows figureViewers;

private:
    struct Entry
    {
        BookViewModelPtr book;
        Reader reader;
    };

    void tellOfWithdrawal();
    const Entry* find(const QString& bookId) const;
    void findOrCreateBookWindow(const BookViewModelPtr& book, const OpenBookRequest& request);
    void dropLoadedAhead();
    void closeReader(const QString& bookId);
    void noteActivation(const QWidget* content);

    WindowList& m_windows;
    const Published<bool>& m_openInNewWindow;
    const ReaderFactory m_makeReader;
    QList<Entry> m_entries;
    std::optional<Entry> m_loadedAhead;
    QHash<QString, QWidget*> m_reviews; ///< By title, which has a reader.
    BookHistory m_openHistory;

    /// Until then the history describes the former run, and is left alone.
    bool m_hasReopenedBooks = false;
    CommandTable m_commands;
    PopupToastViewController m_withdrawal;
    QMap<QString, QString> m_withdrawn; ///< the titles that it names, by id
};
