#pragma once

#include "features/common/CommandTable.h"
#include "platform/Job.h"
#include "state/BookHistory.h"
#include "state/BookViewModel.h"

/// The submenus of recent and of favourite titles. The window manager keeps one while the library runs.
class TitleMenus : public QObject
{
    Q_OBJECT

public:
    using Books = QList<BookViewModelPtr>;

    struct Library
    {
        std::function<Books()> titles;
        std::function<Books()> favorites;

        /// Opens a title, or offers to download it.
        std::function<void(const BookViewModelPtr&)> open;
    };

    explicit TitleMenus(Library library);

    /// Puts the title at the top; the oldest falls off a full menu.
    void addRecentBook(const BookViewModel& book);

private:
    /// Both are in the menu's order.
    Books recentBooks();
    Books favoriteBooks() const;

    std::vector<MenuEntry> entriesFor(const Books& books);
    std::vector<MenuEntry> recentEntries();
    Job<> openInTurn(Books books);

    const Library m_library;
    BookHistory m_recentHistory{"BookRecentHistoryEntity"};
    CommandTable m_commands;
};
