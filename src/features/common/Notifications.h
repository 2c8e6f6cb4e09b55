#pragma once

#include "platform/Stream.h"

#include <memory>

class BookViewModel;

/// What a notification is about, which decides its button and whether it shows the title's cover.
enum class MyNotificationCategories { openBook, appTextMsg, favoriteAdded, bookTextMsg, downloadBook };

struct LocalNotification
{
    MyNotificationCategories category;
    QString title;
    QString details;
    std::shared_ptr<BookViewModel> book;
};

/// Logs and announces the message, and has the `NotificationPresenter` show it. The texts are plain.
void showNotification(MyNotificationCategories category, const QString& title, const QString& details = {},
                      std::shared_ptr<BookViewModel> book = {});

/// Everything that is given to `showNotification`.
Stream<LocalNotification> localNotifications();
