/*
 * Stores recent searches in one table, kept apart by account id and list name, and reads them
 * back. The public methods choose the list, while `push` and `recent` do the work. Age is judged
 * by row id alone: a higher id is a newer search.
 */
#include "praxion/UserDataStore.h"

#include "praxion/Book.h"
#include "praxion/account/Account.h"

namespace {

constexpr int searchesKept = 50;
constexpr QLatin1String tocList{"toc"};
constexpr QLatin1String libraryList{"library"};

QString listOf(const Book& book)
{
    // The prefix keeps books apart from the two fixed lists: a book with the id "toc" gets
    // "book:toc".
    return "book:" + book.id();
}

} // namespace

void UserDataStore::pushTocSearch(const QString& query) const
{
    push(tocList, query);
}

void UserDataStore::pushBookSearch(const QString& query, const Book& book) const
{
    push(listOf(book), query);
}

void UserDataStore::pushLibraryContentSearch(const QString& query) const
{
    push(libraryList, query);
}

QStringList UserDataStore::recentTocSearches(int max) const
{
    return recent(tocList, max);
}

QStringList UserDataStore::recentBookSearches(int max, const Book& book) const
{
    return recent(listOf(book), max);
}

QStringList UserDataStore::recentLibraryContentSearches(int max) const
{
    return recent(libraryList, max);
}

void UserDataStore::push(const QString& list, const QString& query) const
{
    const QString trimmed = query.trimmed();
    if (trimmed.isEmpty())
        return;
    const AccountContext& account = m_account->context();
    account.store().write([&](sqlite::Database& database) {
        database.execute("REPLACE INTO recent_searches (account, list, query) VALUES (?, ?, ?)", account.id(),
                         list, trimmed);
        // The newest 50 rows of this list are skipped and the rest deleted, so a 51st query pushes
        // out the oldest. `LIMIT -1` means no limit; SQLite accepts an offset only after a limit.
        database.execute("DELETE FROM recent_searches WHERE id IN (SELECT id FROM recent_searches "
                         "WHERE account = ? AND list = ? ORDER BY id DESC LIMIT -1 OFFSET ?)",
                         account.id(), list, searchesKept);
    });
}

QStringList UserDataStore::recent(const QString& list, int max) const
{
    const AccountContext& account = m_account->context();
    return account.store().read([&](sqlite::Database& database) {
        // SQLite takes a negative limit as none at all, so a negative `max` is raised to 0 and
        // gives an empty list.
        return database.column<QString>(
            "SELECT query FROM recent_searches WHERE account = ? AND list = ? ORDER BY id DESC LIMIT ?",
            account.id(), list, std::max(0, max));
    });
}
