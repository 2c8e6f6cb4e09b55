#pragma once

#include "platform/NotificationCenter.h"

#include <memory>

class Book;

// Posted by a title's view model, with the title.
inline constexpr NotificationName<std::shared_ptr<Book>> BookDownloadWasRequestedNotification{
    QLatin1String("BookDownloadWasRequestedNotification")};
inline constexpr NotificationName<std::shared_ptr<Book>> BookDownloadCanceledNotification{
    QLatin1String("BookDownloadCanceledNotification")};
inline constexpr NotificationName<std::shared_ptr<Book>> BookRemovedFromDeviceNotification{
    QLatin1String("BookRemovedFromDeviceNotification")};

// Requests to the library, with the title's id.
inline constexpr NotificationName<QString> AddBookToFavoritesNotification{
    QLatin1String("AddBookToFavoritesNotification")};
inline constexpr NotificationName<QString> RemoveBookFromFavoritesNotification{
    QLatin1String("RemoveBookFromFavoritesNotification")};
