/*
 * Takes each posted notification through a coroutine of its own: compose the text and button, load
 * a cover, wait, then choose between silence, a beep, a desktop banner and a toast in the window.
 * Several deliveries can be under way at once, and those that need a toast wait until the toast
 * presenter is free.
 */
#include "features/common/NotificationPresenter.h"

#include "core/BrandImages.h"
#include "features/common/Notifications.h"
#include "features/common/WindowManaging.h"
#include "ui/sheets/Sheet.h"

#include <QApplication>

namespace {

constexpr auto deliveryWait = 1s;
constexpr QSize thumbnailSize(64, 64);

} // namespace

NotificationPresenter::NotificationPresenter(WindowManaging& windows) : m_windows(windows)
{
    localNotifications().subscribe(this, [this](const LocalNotification& next) { deliver(next); });
}

// Takes the notification by value, because the coroutine goes on after the subscriber's reference
// may have ended.
Job<> NotificationPresenter::deliver(LocalNotification notification)
{
    // Started before the cover loads, so the two overlap: a cover that takes 0.4 s leaves 0.6 s to
    // wait.
    const Job<> wait = delay(deliveryWait);
    DesktopNotification message = compose(notification);
    if (notification.book && notification.category != MyNotificationCategories::appTextMsg) {
        const auto cover = co_await notification.book->loadCover();
        message.image = cover ? QImage::fromData(cover->pngData) : defaultBookCover().toImage();
    }
    co_await wait;
    // Checked after the wait, so that a title opened in the meantime counts too.
    if (notification.category == MyNotificationCategories::openBook && isReading(notification.book))
        co_return;

    // Someone who is looking at the program needs no banner from the desktop.
    if (QApplication::activeWindow() && co_await m_desktop.isAvailable()) {
        QApplication::beep();
        co_return;
    }
    // Only the banner's copy is shrunk, to exactly 64 by 64 whatever the cover's proportions. The
    // toast below gets the full image.
    DesktopNotification banner = message;
    if (!banner.image.isNull())
        banner.image = banner.image.scaled(thumbnailSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (co_await m_desktop.post(banner))
        co_return;
    // Asks again every second, so that a toast still on show is not replaced.
    while (m_toasts.isInUse())
        co_await delay(deliveryWait);
    showInWindow(message);
}

/// Whoever has opened a title needs no offer to open it.
bool NotificationPresenter::isReading(const BookViewModelPtr& book) const
{
    const QList<OpenReader> readers = m_windows.openReaders();
    return std::ranges::find(readers, book, &OpenReader::book) != readers.end();
}

DesktopNotification NotificationPresenter::compose(const LocalNotification& notification)
{
    DesktopNotification message{.title = notification.title, .body = notification.details};
    const auto addButton = [&](const QString& category, const QString& id, const QString& title,
                               auto action) {
        message.category = category;
        message.actionId = id;
        message.actionTitle = title;
        message.action = action;
    };

    using enum MyNotificationCategories;
    // The buttons keep the id, not the title itself, which is looked up when they are pressed. If
    // the library no longer has it, nothing happens.
    const QString bookId = notification.book ? notification.book->bookid : QString();
    if (notification.category == favoriteAdded) {
        addButton("ShowFavoritesCategory", "showfavorites", tr("Go to Favorites"),
                  [this] { m_windows.showFavorites(); });
    } else if (notification.category == openBook && notification.book) {
        addButton("OpenBookCategory", "openbook", tr("Open book"),
                  [this, bookId] { m_windows.openBookWithId(bookId); });
    } else if (notification.category == downloadBook && notification.book) {
        addButton("DownloadBookCategory", "downloadbook", tr("Download Book"),
                  [this, bookId] { m_windows.downloadOrOpenBookWithId(bookId); });
    }
    return message;
}

void NotificationPresenter::showInWindow(const DesktopNotification& notification)
{
    // Without a view to show it on, the message is dropped.
    QWidget* window = Sheet::viewFor(nullptr);
    if (!window)
        return;

    Toast toast{.message = (notification.title + '\n' + notification.body).trimmed(),
                .firstTitle = tr("Dismiss"),
                .image = notification.image.isNull() ? applicationIcon().pixmap(thumbnailSize)
                                                     : QPixmap::fromImage(notification.image),
                .isPassing = true,
                .dismissesItself = true};
    if (notification.action) {
        // Moves "Dismiss" to the second button and puts the action's title, such as "Open book",
        // on the first.
        toast.secondTitle = std::exchange(toast.firstTitle, notification.actionTitle);
        toast.firstAction = notification.action;
    }
    m_toasts.showMessage(toast, window);
}
