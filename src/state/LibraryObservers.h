#pragma once

#include "platform/Published.h"

/// Tells the library's view model, which owns it, that some title saw activity.
class BookActivityObserver
{
public:
    BookActivityObserver();

    /// Repeated reports of one title count once, and those that name no title are throttled.
    Stream<> bookActivity() const;

private:
    Stream<QString> m_reports;
};

/// Tells the library's view model, which owns it, when to load the favourites.
class FavoriteBooksObserver : public QObject
{
public:
    explicit FavoriteBooksObserver(QObject* parent = nullptr);

    /// Sends at once, and on the turn after each change.
    Stream<> favoritesChanged() const { return m_favoritesChanged; }

private:
    Published<Nothing> m_favoritesChanged;
};
