#pragma once

#include "app/windows/ReaderWindows.h"
#include "features/common/CommandTable.h"
#include "features/common/WindowManaging.h"

#include <QPointer>

class AppConfiguration;
class EpubImporter;
class LibraryActions;
class NotificationPresenter;
class TabWindow;
class TitleMenus;
class UserViewModel;
class UtilityWindows;
class WindowList;
class WindowPosition;

/// The window manager: the front of the collaborators that keep the windows, the readers, the menus
/// and the import. There is one, for the whole run.
class WindowController : public QObject, public WindowManaging
{
    Q_OBJECT

public:
    /// Takes `mainView`, the first tab of the main window, which is not shown yet. The engine must have
    /// been configured.
    WindowController(const AppConfiguration& appConfig, QWidget* mainView);
    ~WindowController() override;

    /// The handler says whether it took the link.
    void setLinkHandler(std::function<bool(QUrl)> handler) { m_linkHandler = std::move(handler); }

    /// For a link that the handler took, and then found not to be ours.
    void reportUnknownLink();

    TabWindow* libraryWindow() const;
    const QWidget& libraryView() const;

    /// For the launch and sign-in screens: also lifts the library's minimum size.
    void setWindowSizeCentered(int width, int height);

    /// Makes the menus, the import and the readers work with a library that is about to start. Only a test
    /// has readers of its own to make.
    void beginLibrary(UserViewModel& user, LibraryActions& library,
                      ReaderWindows::ReaderFactory makeReader = {});

    /// Undoes that, stores the window's position and closes all other windows, remembering which titles
    /// were open. Harmless without a library.
    void endLibrary();

    void closeAllButLibrary();

    /// False if something that was typed can't be stored.
    bool storeTypedText();

    /// For whatever closes all readers at the student's wish; see `ReaderWindows`.
    void afterStoringTypedText(const std::function<void()>& proceed);

    void close(const BookViewModel& book) override;
    void close(const Book& book) override;
    void openFlashcardReview(const BookViewModelPtr& book, QWidget* screen) override;
    void closeFlashcardReview(const BookViewModel& book) override;
    void openFigureViewer(const BookViewModelPtr& book, QWidget* viewer) override;
    void reopenBooks(const QList<BookViewModelPtr>& books) override;
    bool reopenedBooksFromLastSession() const override;
    QList<OpenReader> openReaders() const override;
    void openFiles(const QList<QUrl>& urls) override;
    void focusLibraryWindow() override;
    void showFavorites() override;
    void setWindowTitle(const QString& title) override;
    void restoreSavedWindowSize() override;
    void onSignOut(bool requestSignOut) override;
    void confirmQuit() override { emit confirmQuitRequested(); }
    QWidget* openUtilityWindow(UtilityWindow kind, const std::function<QWidget*()>& makeContent) override;
    void openSWUpgradeDebug() override { emit softwareUpdateDebugRequested(); }

signals:
    /// The user closed the library's window or tab.
    void quitRequested();
    void confirmQuitRequested();
    void signOutRequested(bool requestSignOut);
    void settingsRequested();
    void softwareUpdateDebugRequested();

    /// For the library to report. All are file names.
    void filesImported(const QStringList& newFiles, const QStringList& failed, const QStringList& unreadable);

private:
    ReaderWindows::Reader makeBookViewController(UserViewModel& user, const BookViewModelPtr& book,
                                                 const OpenBookRequest& request);
    void internalOpenBook(const BookViewModelPtr& book, const OpenBookRequest& request) override;
    BookViewModelPtr findBookViewModel(const QString& bookId) const override;

    void keepChoicesStored();
    void keepStored(Published<bool>& choice, const QString& key);
    void offerAppearanceChoices();
    void offerCommands();
    void followImports();
    void openLink(const QUrl& url);

    const AppConfiguration& m_appConfig;
    std::unique_ptr<WindowList> m_windows;
    std::unique_ptr<WindowPosition> m_position;
    std::unique_ptr<UtilityWindows> m_utilityWindows;
    std::unique_ptr<EpubImporter> m_importer;
    std::unique_ptr<NotificationPresenter> m_notifications;
    std::function<bool(QUrl)> m_linkHandler;
    CommandTable m_commands;

    // These are there only while the library runs.
    QPointer<LibraryActions> m_library;
    std::unique_ptr<ReaderWindows> m_readers;
    std::unique_ptr<TitleMenus> m_titleMenus;
};
