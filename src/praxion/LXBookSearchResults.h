#pragma once

#include "praxion/LXBookTextCollection.h"
#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXFigureCollection.h"
#include "praxion/LXHighlightCollection.h"

/// What one search found in one title. A cheap value; a kind that wasn't searched is absent.
class LXBookSearchResults
{
public:
    struct Hits
    {
        bool title = false; ///< also the ISBN or the publisher
        bool author = false;
        std::optional<LXBookTextCollection> text;
        std::optional<LXFigureCollection> figures;
        std::optional<LXHighlightCollection> annotations;
        std::optional<LXBookmarkCollection> bookmarks;
    };

    LXBookSearchResults(QString bookId, QString searchTerms, Hits hits)
        : m_bookId(std::move(bookId)), m_searchTerms(std::move(searchTerms)), m_hits(std::move(hits))
    {}

    const QString& getBookIdentifier() const { return m_bookId; }
    const QString& getSearchTerms() const { return m_searchTerms; }
    /// Marks the terms in a hit of any kind: a passage, a caption, a highlight or a note.
    LXBookSearchTermLocator getSearchTermLocator() const { return LXBookSearchTermLocator(m_searchTerms); }

    bool hasTitleHit() const { return m_hits.title; }
    bool hasAuthorHit() const { return m_hits.author; }
    bool hasTextHits() const { return m_hits.text && !m_hits.text->isEmpty(); }

    const std::optional<LXBookTextCollection>& getTextHits() const { return m_hits.text; }
    const std::optional<LXFigureCollection>& getFigures() const { return m_hits.figures; }
    const std::optional<LXHighlightCollection>& getAnnotations() const { return m_hits.annotations; }
    const std::optional<LXBookmarkCollection>& getBookmarks() const { return m_hits.bookmarks; }

private:
    QString m_bookId;
    QString m_searchTerms;
    Hits m_hits;
};
