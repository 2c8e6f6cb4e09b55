#pragma once

#include "praxion/Book.h"
#include "ui/text/Snippet.h"

/// One place in a title's text that a search found. A cheap value, which asks the engine only when it is
/// read.
struct SearchHitViewModel
{
    /// In reading order.
    static QList<SearchHitViewModel> hitsOf(const BookPtr& book, const LXBookSearchResults& results);

    BookPtr book;
    LXBookTextCollection collection;
    LXBookTextToken token;

    QString text() const { return collection.getText(token); }
    std::optional<LXBookLocation> location() const { return collection.getBookLocation(token); }

    /// On one line.
    QList<SnippetSegment> textWithLocatedTerms() const;
};

/// The hits under one heading.
struct ContentResultsDataItem
{
    QString title;
    QList<SearchHitViewModel> children;
};

/// Puts each of a title's hits under the last of `headings` to begin at or before it, and leaves out the
/// headings without any. With no contents, or fewer than two headings, all stand under the title's name.
QList<ContentResultsDataItem> interleaveSearchHits(const QList<SearchHitViewModel>& hits,
                                                   const std::optional<LXTableOfContentsCollection>& contents,
                                                   const QList<LXTableOfContentsToken>& headings);
