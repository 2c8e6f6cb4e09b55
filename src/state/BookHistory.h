#pragma once

#include "praxion/StorageEntity.h"

class BookViewModel;

/// An ordered set of titles that outlasts the run, and the one that last had the focus. The window
/// manager keeps one of the open titles and one of the recent ones.
class BookHistory
{
public:
    using Books = QList<std::shared_ptr<BookViewModel>>;

    /// Lives in the child of that name of the device's entity. If that can't be had, it stays empty.
    explicit BookHistory(const QString& name);

    /// The library's titles, which `getBooks` chooses from.
    Books books;

    /// A title that is present keeps its place; remove it first to make it the last.
    void addBook(const QString& bookId);
    void removeBook(const QString& bookId);
    void clear();

    /// In the order of adding. A title that has left the library is skipped, but stays stored.
    Books getBooks() const;

    /// A `Book::id`, or empty.
    QString focusedItemISBN() const;
    void setFocusedItemISBN(const QString& bookId);

private:
    QString m_prequel;
    std::optional<StorageEntity> m_entity;
};
