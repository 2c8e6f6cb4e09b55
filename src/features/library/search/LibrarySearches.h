#pragma once

#include "features/library/model/LibraryViewModel_V2.h"
#include "features/library/search/BookContentSearchResultsViewModel.h"

#include <stop_token>

class ExploreTitle;
class LibraryActions;

using ExploreMatches = QList<std::shared_ptr<ExploreTitle>>;

/// What one search found in the three places where it looks. A list is absent if its search failed.
struct LibraryMatches
{
    std::optional<BookList> titles;
    std::optional<ContentMatches> content;

    /// Merely empty when Explore is out of reach, or has not answered yet.
    ExploreMatches explore;

    qsizetype titleCount() const { return (titles ? titles->size() : 0) + explore.size(); }
    qsizetype contentCount() const { return content ? content->size() : 0; }
};

/// Asks the engine for what matches a text, in the order of the library. Nothing here throws: a failure is
/// logged. Owned by the search's coordinator.
class LibrarySearches : public QObject
{
public:
    explicit LibrarySearches(LibraryActions& library) : m_library(library) {}

    /// Searches titles and text side by side.
    Job<LibraryMatches> searchLibrary(QString query, std::stop_token stop);

    /// Takes as long as the network does.
    Job<ExploreMatches> searchExplore(QString query, std::stop_token stop);

    /// By title, author, publisher or ISBN.
    Job<std::optional<BookList>> searchTitles(QString query, std::stop_token stop = {});

private:
    Job<std::optional<ContentMatches>> searchContent(QString query, std::stop_token stop);
    Job<std::optional<QList<LXBookSearchResults>>> searchBooks(QString query, LXSearchOptionEnum option,
                                                               std::stop_token stop);

    LibraryActions& m_library;
};
