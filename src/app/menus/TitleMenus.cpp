/*
 * Builds the entries of the recent and favourite submenus each time they are asked for. The recent
 * titles come from a history kept here, the favourites from the library; both lists are reversed
 * and cut to the same length before entriesFor() turns them into entries. Choosing one title and
 * choosing all take the same path, a job that opens a list of titles in turn.
 */
#include "app/menus/TitleMenus.h"

#include "ui/sheets/Interruption.h"
#include "ui/sheets/Sheet.h"

#include <algorithm>

namespace {

constexpr qsizetype longestMenu = 20;

TitleMenus::Books reversed(TitleMenus::Books books)
{
    std::ranges::reverse(books);
    return books;
}

} // namespace

TitleMenus::TitleMenus(Library library) : m_library(std::move(library))
{
    m_commands.addSubmenu(Command::OpenRecent, [this] { return recentEntries(); });
    m_commands.addSubmenu(Command::OpenFavorite, [this] { return entriesFor(favoriteBooks()); });
}

void TitleMenus::addRecentBook(const BookViewModel& book)
{
    // Taken out first, so that a title opened again moves to the newest end instead of keeping its
    // old place.
    m_recentHistory.removeBook(book.bookid);
    m_recentHistory.addBook(book.bookid);
    // The menu's order is newest first, so with 21 titles mid(20) holds just the oldest, and with
    // 20 or fewer it is empty.
    for (const BookViewModelPtr& oldest : recentBooks().mid(longestMenu))
        m_recentHistory.removeBook(oldest->bookid);
}

TitleMenus::Books TitleMenus::recentBooks()
{
    m_recentHistory.books = m_library.titles();
    return reversed(m_recentHistory.getBooks());
}

TitleMenus::Books TitleMenus::favoriteBooks() const
{
    return reversed(m_library.favorites()).mid(0, longestMenu);
}

std::vector<MenuEntry> TitleMenus::entriesFor(const Books& books)
{
    // The account may be signed out while the menu is open.
    const auto opening = [self = QPointer(this)](const Books& chosen) {
        return [=] {
            if (self)
                self->openInTurn(chosen);
        };
    };

    std::vector<MenuEntry> entries;
    for (const BookViewModelPtr& book : books)
        entries.push_back({.title = book->book->title(), .perform = opening({book})});
    entries.push_back(MenuEntry::separator());
    entries.push_back({.title = tr("Open All"), .perform = opening(books), .enabled = !books.isEmpty()});
    return entries;
}

std::vector<MenuEntry> TitleMenus::recentEntries()
{
    const Books books = recentBooks().mid(0, longestMenu);
    std::vector<MenuEntry> entries = entriesFor(books);
    entries.push_back({.title = tr("Clear Menu"),
                       .perform = [history = m_recentHistory]() mutable { history.clear(); },
                       .enabled = !books.isEmpty()});
    return entries;
}

/// A title that is not on the device brings a question, which the next title's would replace.
Job<> TitleMenus::openInTurn(Books books)
{
    // The list is a parameter by value, so the coroutine keeps its own copy while it waits between
    // titles.
    for (const BookViewModelPtr& book : books) {
        if (!book->isEBook())
            continue;
        m_library.open(book);
        co_await sheetsToEnd(this, Sheet::viewFor(nullptr));
    }
}
