#pragma once

#include "features/library/model/LibraryActions.h"
#include "state/UserState.h"

class WindowManaging;

/// Runs the library from sign-in to sign-out: puts it on the screen, and answers what its views, the menu bar
/// and the readers ask, mostly by handing it to a collaborator.
class LibraryCoordinator : public LibraryActions
{
    Q_OBJECT

public:
    LibraryCoordinator(QWidget* mainView, UserViewModel& user, WindowManaging& windows,
                       const AppConfiguration& configuration);
    ~LibraryCoordinator() override;

    /// Fills the main view with the library, and gives the window the size that it had last.
    void start();

    /// Takes the library's views, commands and notices away. Whatever is asked afterwards is ignored.
    void tearDown();

    void confirmSignOut();

    /// Reports an import, given the names of the files that were copied, that failed, and that hold no EPUB.
    Job<> postSideLoading(QStringList newFiles, QStringList failedToDelete, QStringList unreadable);

    void openOrDownloadBook(BookViewModelPtr book) override;
    void downloadBookIfOnline(BookViewModelPtr book) override;
    void openBook(BookViewModelPtr book, bool askToDownload) override;
    void bookHasExpired(BookViewModelPtr book) override;
    void checkForBookUpdate(BookViewModelPtr book, bool showErrors) override;
    void confirmRemoveFromDevice(BookViewModelPtr book) override;
    void copyBookURL(BookViewModelPtr book) override { copyOnlineURL(std::move(book)); }
    void showAccessCodeInfo(BookViewModelPtr book) override;
    void presentBookInfoPanel(BookViewModelPtr book, QWidget* opener, bool showsClaims) override;
    void closeBookInfoPanel(bool dropTitle, bool refocusOpener) override;
    void refreshLibrary(QWidget* focusAfterwards) override;
    void showLibrarySearch(const QString& term) override;
    void showRedeem() override;
    void openStoreInBrowser(bool mainPage) override;
    void showMyAccount() override;

private:
    /// All that exists only from `start` to `tearDown`.
    struct Collaborators;

    BookViewModelPtr currentTitle() const;
    QWidget* activeReader() const;
    void forgetWithdrawnTitles();
    Job<> startExpiryNotices();
    Job<> updateUnderOverlay();
    Job<> tellOfRefusedFiles(QMap<QString, QString> refused);
    Job<> copyOnlineURL(BookViewModelPtr book);

    QPointer<QWidget> m_mainView;
    WindowManaging& m_windows;
    const QString m_urlScheme;
    UserState m_userState;
    std::unique_ptr<Collaborators> m_parts;

    BookViewModelPtr m_bookInfoBookViewModel;
    QPointer<QWidget> m_panelLaunchButton;
    QPointer<QWidget> m_panelLaunchReader;
    QPointer<QWidget> m_focusAfterLibraryRefresh;
    LatestJob<> m_refresh;
    Subscription m_refusals;
    QSet<QString> m_toldRefusals; ///< the files' names
};
