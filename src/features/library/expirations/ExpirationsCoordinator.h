#pragma once

#include "features/library/model/LibraryActions.h"
#include "ui/popups/PopupToastViewController.h"

#include <QMap>

class UserState;
class WindowManaging;

/// Tells the student of licences that end within a day or have ended, closes expired titles, and offers
/// to renew those that the store sells again. Owned by the library; its toasts go with it. They
/// wait for the library to show, so that none covers a page.
class ExpirationsCoordinator : public QObject
{
    Q_OBJECT

public:
    ExpirationsCoordinator(LibraryActions& library, WindowManaging& windows, UserState& userState,
                           QWidget* libraryView);

    /// Starts following the library. In `bookExpireCta`, "?" stands for a title's page in the store.
    void scheduleExpiryToast(std::optional<QString> bookExpireCta);

    /// For a title that has turned out to be expired: closes it, refreshes the library and says why.
    void bookHasExpired(BookViewModelPtr book);

    /// Whether an update check is pointless because the licence has ended. `view` may be null.
    static bool checkExpired(QWidget* view, const BookViewModelPtr& book, bool showError);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    enum class Notice { ExpiresSoon, Expired };
    enum class Telling { UnlessSeen, Always };

    bool closeAndRefresh(const BookViewModelPtr& book);
    void resetSeenFlags();
    void showExpiresSoonToast(const BookViewModelPtr& book);
    void scheduleExpiredToast(const BookViewModelPtr& book, Telling telling);
    bool isRenewable(const Book& book) const;
    void expireToast(const BookViewModelPtr& book, Notice notice);
    void present(const QString& bookId, const Toast& toast);
    void closeChosen(const BookViewModelPtr& book, Notice notice);
    void renewChosen(const BookViewModelPtr& book);
    void dropToast(const QString& bookId);
    Job<> openRenewLink(QString bookId);

    LibraryActions& m_library;
    WindowManaging& m_windows;
    UserState& m_userState;
    const QPointer<QWidget> m_libraryView;
    QMap<QString, Toast> m_unanswered;
    QHash<QString, PopupToastViewController*> m_expirePopups;
    std::optional<std::chrono::milliseconds> m_lastNotified;
    std::optional<QString> m_bookExpireCta;
};
