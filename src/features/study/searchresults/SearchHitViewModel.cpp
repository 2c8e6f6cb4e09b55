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

    QList<LXBookLocation> places;
    for (const SearchHitViewModel& hit : hits)
        places << hit.location().value_or(LXBookLocation());
    const auto entries = LXCollectionUtil::entriesHolding(*contents, headings, places);

    QList<ContentResultsDataItem> groups;
    for (qsizetype index = 0; index < hits.size(); ++index) {
        if (index == 0 || entries[index] != entries[index - 1])
            groups.append({contents->getTitle(entries[index]), {}});
        groups.last().children << hits[index];
    }
    return groups;
}
