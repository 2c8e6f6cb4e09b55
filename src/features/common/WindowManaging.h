#pragma once

#include "features/common/OpenBookRequest.h"
#include "platform/Appearance.h"
#include "platform/Published.h"
#include "state/BookViewModel.h"

class QWidget;

/// The windows of which there is at most one, and which are never tabs.
enum class UtilityWindow { Settings, About, SoftwareUpdateDebug };

struct OpenReader
{
    BookViewModelPtr book;
    QWidget* view;
};

/// What the features ask of the window manager. It outlives them all, so they keep a plain reference.
class WindowManaging
{
public:
    virtual ~WindowManaging() = default;

    // The user's choices. Setting one applies and stores it.
    Published<bool> confirmOnApplicationClose{true};
    Published<bool> openBooksInNewWindow{false};
    Published<bool> openFigureViewerInNewWindow{true};
    Published<Appearance::Preference> appearance{Appearance::Preference::System};

    /// Shows the title's reader, which is made if need be. Does nothing for a title that is not on the
    /// device or has no text.
    void openBook(const BookViewModelPtr& book, const OpenBookRequest& request = {});
    void openBookAtLocation(const BookViewModelPtr& book, const LXLink& link);
    void openBookAtLocationWithQuery(const BookViewModelPtr& book, std::optional<LXBookLocation> location,
                                     std::optional<QString> query);
    void openBookWithId(const QString& bookId);
    void downloadOrOpenBookWithId(const QString& bookId);

    /// Closes the title's reader and forgets that it was open. The reader's view is deleted on a later
    /// turn of the event loop, so it may ask for this itself.
    virtual void close(const BookViewModel& book) = 0;

    /// For a title whose file is about to go, so its figure viewers close too. A title without a reader stays
    /// among those to reopen.
    virtual void close(const Book& book) = 0;

    /// Takes `screen`, and shows it beside the title's reader in place of an earlier one. It closes with the
    /// reader.
    virtual void openFlashcardReview(const BookViewModelPtr& book, QWidget* screen) = 0;

    /// Brings the reader forward, if there was a review to close.
    virtual void closeFlashcardReview(const BookViewModel& book) = 0;

    /// Takes `viewer`, and shows it beside any others. It outlives the title's reader, but not the title.
    virtual void openFigureViewer(const BookViewModelPtr& book, QWidget* viewer) = 0;

    /// For the library, once it knows its titles. Only the first call after a sign-in counts.
    virtual void reopenBooks(const QList<BookViewModelPtr>& books) = 0;
    virtual bool reopenedBooksFromLastSession() const = 0;
    virtual QList<OpenReader> openReaders() const = 0;

    /// Imports the files and follows the first link.
    virtual void openFiles(const QList<QUrl>& urls) = 0;

    /// Brings the library's window to the front, with the library as its current tab.
    virtual void focusLibraryWindow() = 0;
    virtual void showFavorites() = 0;

    /// The title of the library's tab.
    virtual void setWindowTitle(const QString& title) = 0;

    /// Gives the library's window the frame that it had last, and follows its moves from then on.
    virtual void restoreSavedWindowSize() = 0;

    /// Takes the library down and, if asked to, signs the account out.
    virtual void onSignOut(bool requestSignOut) = 0;

    /// Asks whether to quit, whatever `confirmOnApplicationClose` says.
    virtual void confirmQuit() = 0;

    /// Brings the window forward and returns its content, which `makeContent` gives if it is not open.
    /// The window takes the content's size; `content->window()->close()` deletes both.
    virtual QWidget* openUtilityWindow(UtilityWindow kind, const std::function<QWidget*()>& makeContent) = 0;
    virtual void openSWUpgradeDebug() = 0;

private:
    virtual void internalOpenBook(const BookViewModelPtr& book, const OpenBookRequest& request) = 0;

    /// Null if the library has no such title, or has not started.
    virtual BookViewModelPtr findBookViewModel(const QString& bookId) const = 0;
};
