#pragma once

#include "praxion/LXHighlightCollection.h"
#include "praxion/LXTableOfContentsCollection.h"

struct LXTableOfContentsHighlightGroup
{
    LXTableOfContentsToken tocToken;

    /// In reading order.
    QList<LXHighlightToken> highlightTokens;
};

/// Files a collection's highlights under the headings of a table of contents. A cheap value.
class LXHighlightCollectionSorter
{
public:
    explicit LXHighlightCollectionSorter(LXHighlightCollection highlights)
        : m_highlights(std::move(highlights))
    {}

    /// One group for each of `tocTokens` that has highlights. None is left out: those before the first
    /// heading go under it, or under the root when there are no headings.
    QList<LXTableOfContentsHighlightGroup> groupAll(const LXTableOfContentsCollection& toc,
                                                    const QList<LXTableOfContentsToken>& tocTokens) const;

private:
    LXHighlightCollection m_highlights;
};
