#pragma once

#include "features/common/Notifications.h"
#include "features/common/WindowManaging.h"

#include <QWidget>

/// A window manager that only writes down what it is asked, and the notifications shown meanwhile.
/// Utility windows are really made, so that a test can drive them.
class FakeWindowManager : public WindowManaging
{
public:
    struct Opening
    {
        BookViewModelPtr book;
        OpenBookRequest request;
    };

    FakeWindowManager();
    ~FakeWindowManager() override;

    // What it answers with.
    QList<BookViewModelPtr> library;
    QList<OpenReader> readers;
    bool hasReopenedBooks = false;

    // What it was asked.
    QList<Opening> opened;
    QStringList closedIds;
    QList<QList<BookViewModelPtr>> reopenRequests;
    QList<QUrl> openedFiles;
    std::unique_ptr<QWidget> review;
    std::unique_ptr<QWidget> figureViewer;
    QString windowTitle;
    QList<bool> signOuts;
    QList<LocalNotification> notifications;

    /// The names of the operations that take no argument.
    QStringList calls;

    QStringList openedIds() const;

    /// Null while the window is not open.
    QWidget* utilityContent(UtilityWindow kind) const { return m_utilityWindows.value(kind); }

    void close(const BookViewModel& book) override { closedIds << book.bookid; }
    void close(const Book& book) override { closedIds << book.id(); }
    void openFlashcardReview(const BookViewModelPtr&, QWidget* screen) override { review.reset(screen); }
    void closeFlashcardReview(const BookViewModel&) override { review.reset(); }
    void openFigureViewer(const BookViewModelPtr&, QWidget* viewer) override { figureViewer.reset(viewer); }
    void reopenBooks(const QList<BookViewModelPtr>& books) override { reopenRequests.append(books); }
    bool reopenedBooksFromLastSession() const override { return hasReopenedBooks; }
    QList<OpenReader> openReaders() const override { return readers; }
    void openFiles(const QList<QUrl>& urls) override { openedFiles << urls; }
    void focusLibraryWindow() override { calls << "focusLibraryWindow"; }
    void showFavorites() override { calls << "showFavorites"; }
    void setWindowTitle(const QString& title) override { windowTitle = title; }
    void restoreSavedWindowSize() override { calls << "restoreSavedWindowSize"; }
    void onSignOut(bool requestSignOut) override { signOuts << requestSignOut; }
    void confirmQuit() override { calls << "confirmQuit"; }
    QWidget* openUtilityWindow(UtilityWindow kind, const std::function<QWidget*()>& makeContent) override;
    void openSWUpgradeDebug() override { calls << "openSWUpgradeDebug"; }

private:
    void internalOpenBook(const BookViewModelPtr& book, const OpenBookRequest& request) override;
    BookViewModelPtr findBookViewModel(const QString& bookId) const override;

    QObject m_lifetime;
    QMap<UtilityWindow, QPointer<QWidget>> m_utilityWindows;
};
