/*
 * Turns the engine's search results into hits and gathers them under their headings. hitsOf makes
 * one value for each token, and interleaveSearchHits walks these in the order given, so the
 * grouping relies on hits that come in reading order.
 */
#include "features/study/searchresults/SearchHitViewModel.h"

#include "features/study/searchresults/Emphasis.h"
#include "praxion/LXCollectionUtil.h"

QList<SearchHitViewModel> SearchHitViewModel::hitsOf(const BookPtr& book, const LXBookSearchResults& results)
{
    QList<SearchHitViewModel> hits;
    if (const auto& collection = results.getTextHits()) {
        for (const LXBookTextToken token : collection->tokens())
            hits.append({book, *collection, token});
    }
    return hits;
}

QList<SnippetSegment> SearchHitViewModel::textWithLocatedTerms() const
{
    return locateTerm(text().replace(u'\n', u' '), collection.getBookTextTermLocator());
}

QList<ContentResultsDataItem> interleaveSearchHits(const QList<SearchHitViewModel>& hits,
                                                   const std::optional<LXTableOfContentsCollection>& contents,
                                                   const QList<LXTableOfContentsToken>& headings)
{
    if (hits.isEmpty())
        return {};
    if (!contents || headings.size() < 2)
        return {{hits.first().book->title(), hits}};

    const auto entryHolding = LXCollectionUtil::entryFinder(*contents, headings);
    std::optional<LXTableOfContentsToken> heading;
    QList<ContentResultsDataItem> groups;
    for (const SearchHitViewModel& hit : hits) {
        // A hit without a location is looked up as a default one, not left out.
        const auto entry = entryHolding(hit.location().value_or(LXBookLocation()));
        // Only a change of heading starts a group: hits under A, A and B give two groups.
        if (std::exchange(heading, entry) != entry)
            groups.append({contents->getTitle(entry), {}});
        groups.last().children << hit;
    }
    return groups;
}
