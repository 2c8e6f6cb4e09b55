/*
 * Turns the engine's answers into titles of the library. Each search of the library sends all its
 * books through searchBooks(), then looks up the returned identifiers and drops those the library
 * no longer knows. An absent list means failure and is passed up as such, while an empty list
 * means that nothing matched. Explore is asked separately and gives an empty list in both cases.
 */
#include "features/library/search/LibrarySearches.h"

#include "clients/ExploreServiceClient.h"
#include "clients/LibraryServiceClient.h"
#include "core/Log.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/cards/ExploreTitle.h"

Job<LibraryMatches> LibrarySearches::searchLibrary(QString query, std::stop_token stop)
{
    // Both searches are begun before either is awaited; awaiting each where it is made would run
    // them one after the other.
    const auto content = searchContent(query, stop);
    const auto titles = searchTitles(query, stop);

    LibraryMatches matches;
    matches.content = co_await content;
    matches.titles = co_await titles;
    co_return matches;
}

Job<std::optional<BookList>> LibrarySearches::searchTitles(QString query, std::stop_token stop)
{
    const auto found = co_await searchBooks(query, LXSearchOptionEnum::Titles, stop);
    if (!found)
        co_return std::nullopt;
    BookList titles;
    for (const LXBookSearchResults& results : *found) {
        const BookViewModelPtr title = m_library.findBookViewModel(results.getBookIdentifier());
        // A result needs a hit in its title or author to be listed here.
        if (title && (results.hasTitleHit() || results.hasAuthorHit()))
            titles.append(title);
    }
    co_return titles;
}

Job<std::optional<ContentMatches>> LibrarySearches::searchContent(QString query, std::stop_token stop)
{
    const auto found = co_await searchBooks(query, LXSearchOptionEnum::Content, stop);
    if (!found)
        co_return std::nullopt;
    ContentMatches matches;
    for (const LXBookSearchResults& results : *found) {
        const BookViewModelPtr title = m_library.findBookViewModel(results.getBookIdentifier());
        // An expired title is left out here, though searchTitles() still lists it.
        if (title && !title->hasExpired() && results.hasTextHits())
            matches.append({title, results});
    }
    co_return matches;
}

Job<ExploreMatches> LibrarySearches::searchExplore(QString query, std::stop_token stop)
{
    ExploreMatches matches;
    const LibraryViewModel_V2* model = m_library.libraryViewModel();
    // Without Explore no request is sent.
    if (!model || !model->hasExplore.value())
        co_return matches;
    try {
        if (const auto assets = co_await dependency<ExploreServiceClient>().search(query, stop)) {
            for (const LXExploreAssetRecord& record : assets->assetRecords())
                matches.append(std::make_shared<ExploreTitle>(m_library, *assets, record));
        }
    } catch (const std::exception& error) {
        logMessage(QString("Unable to search Explore: %1").arg(error.what()));
    }
    co_return matches;
}

Job<std::optional<QList<LXBookSearchResults>>>
LibrarySearches::searchBooks(QString query, LXSearchOptionEnum option, std::stop_token stop)
{
    QList<BookPtr> books;
    for (const BookViewModelPtr& title : m_library.unfilteredBooklist.value().value_or(BookList()))
        books.append(title->book);
    try {
        // Awaiting inside the try block matters: an error of the search is thrown at the co_await
        // and so is caught here.
        co_return co_await dependency<LibraryServiceClient>().search(query, books, option, stop);
    } catch (const std::exception& error) {
        // An error after a stop was requested belongs to a search that nobody waits for any more,
        // so it is not logged. The result is still absent.
        if (!stop.stop_requested())
            qCWarning(Log::error) << "Unable to search the library:" << error.what();
    }
    co_return std::nullopt;
}
