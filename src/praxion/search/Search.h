#pragma once

#include "praxion/LXBookSearchResults.h"

#include <stop_token>

class TitleContent;

// Any text is a valid query. Case, accents and punctuation are ignored; the words must follow one another,
// and the last may be unfinished. A search that is stopped ends early, with what it has.

/// Searches a title's text and figures, and the given highlights, notes and bookmarks. A bookmark is found
/// by its page label or its chapter's title. Fails with `PraxionError`.
Task<LXBookSearchResults> searchTitle(std::shared_ptr<TitleContent> content, QString query,
                                      LXHighlightCollection highlights, LXBookmarkCollection bookmarks,
                                      std::stop_token stop = {});

/// Searches the text of each title, in the order given. Those without a hit, or unreadable, are left out.
Task<QList<LXBookSearchResults>> searchContents(QList<std::shared_ptr<TitleContent>> contents, QString query,
                                                std::stop_token stop = {});

/// What a title is found by in the library.
struct TitleDescription
{
    QString bookId;
    QString title;
    QString author;
    QString isbn;
    QString publisher;
};

/// The titles that match, in the order given. Here the words may come in any order, each unfinished.
Task<QList<LXBookSearchResults>> searchDescriptions(QList<TitleDescription> titles, QString query);
