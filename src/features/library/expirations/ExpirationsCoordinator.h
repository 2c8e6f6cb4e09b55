#pragma once

#include "features/library/model/LibraryActions.h"
#include "ui/popups/PopupToastViewController.h"

#include <QHash>

class UserState;
class WindowManaging;

/// Tells the student of licences that end within a day or have ended, closes expired titles, and offers
/// to renew those that the store sells again. Owned by the library; its toasts go with it. They show
/// on the window in use.
class ExpirationsCoordinator : public QObject
{
    Q_OBJECT

public:
    ExpirationsCoordinator(LibraryActions& library, WindowManaging& windows, UserState& userState);

    /// Starts following the library. In `bookExpireCta`, "?" stands for a title's page in the store.
    void scheduleExpiryToast(std::optional<QString> bookExpireCta);

    /// For a title that has turned out to be expired: closes it, refreshes the library and says why.
    Job<> bookHasExpired(BookViewModelPtr book);

    /// Whether an update check is pointless because the licence has ended. `view` may be null.
    static bool checkExpired(QWidget* view, const BookViewModelPtr& book, bool showError);

private:
    enum class Notice { ExpiresSoon, Expired };
    enum class Telling { UnlessSeen, Always };

    Job<> closeAndRefresh(BookViewModelPtr book);
    void resetSeenFlags();
    void showExpiresSoonToast(const BookViewModelPtr& book);
    void scheduleExpiredToast(const BookViewModelPtr& book);
    bool isRenewable(const Book& book) const;
    void expireToast(const BookViewModelPtr& book, Notice notice, Telling telling = Telling::UnlessSeen);
    void present(const QString& bookId, const Toast& toast, Telling telling);
    void closeChosen(const BookViewModelPtr& book, Notice notice);
    void renewChosen(const BookViewModelPtr& book);
    void dropToast(const QString& bookId);
    void dropOutdatedToasts();
    Job<> openRenewLink(QString bookId);

    LibraryActions& m_library;
    WindowManaging& m_windows;
    UserState& m_userState;
    QHash<QString, PopupToastViewController*> m_expirePopups;
    QHash<QString, QDateTime> m_toldExpirations; ///< what they are about
    std::optional<std::chrono::milliseconds> m_lastNotified;
    std::optional<QString> m_bookExpireCta;
};
