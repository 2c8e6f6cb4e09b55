#pragma once

#include "features/study/searchresults/SearchHitViewModel.h"
#include "state/BookViewModel.h"

/// What a search of the library found in the text of one title. A cheap value.
struct BookContentSearchResultsViewModel
{
    BookViewModelPtr bookViewModel;
    LXBookSearchResults results;

    QString name() const { return bookViewModel->book->title(); }

    /// In reading order.
    QList<SearchHitViewModel> hits() const
    {
        return SearchHitViewModel::hitsOf(bookViewModel->book, results);
    }

    bool operator==(const BookContentSearchResultsViewModel& other) const
    {
        return bookViewModel == other.bookViewModel
               && results.getSearchTerms() == other.results.getSearchTerms();
    }
};

using ContentMatches = QList<BookContentSearchResultsViewModel>;
