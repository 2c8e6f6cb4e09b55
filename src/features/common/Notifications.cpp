/*
 * Passes notifications from any feature to whoever subscribes, through one stream that is created
 * on first use and shared by sender and subscribers. Each message is logged and announced before
 * it is sent.
 */
#include "features/common/Notifications.h"

#include "core/Log.h"
#include "platform/Announcements.h"
#include "platform/EventStream.h"

namespace {

EventStream<LocalNotification>& posted()
{
    static EventStream<LocalNotification> stream;
    return stream;
}

} // namespace

void showNotification(MyNotificationCategories category, const QString& title, const QString& details,
                      std::shared_ptr<BookViewModel> book)
{
    logMessage("Notification: " + title + " " + details);
    announceForAccessibility(details.isEmpty() ? title : title + ", " + details);
    posted().send({category, title, details, std::move(book)});
}

Stream<LocalNotification> localNotifications()
{
    return posted();
}
