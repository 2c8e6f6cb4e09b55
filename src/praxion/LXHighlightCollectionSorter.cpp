#include "praxion/LXHighlightCollectionSorter.h"

#include <map>

QList<LXTableOfContentsHighlightGroup> LXHighlightCollectionSorter::groupAll(const LXTableOfContentsCollection& toc, const QList<LXTableOfContentsToken>& tocTokens) const
{
    std::map<LXBookLocation, LXTableOfContentsToken> headings;
    for (const LXTableOfContentsToken heading : tocTokens) {
        if (const auto location = toc.getBookLocation(heading))
            headings.insert_or_assign(*location, heading);
    }
    if (headings.empty())
        headings.emplace();

    QList<LXTableOfContentsHighlightGroup> groups;
    for (const LXHighlightToken token : m_highlights.tokens()) {
        const auto next = headings.upper_bound(m_highlights.getBookLocation(token).value_or(LXBookLocation()));
        const LXTableOfContentsToken heading = (next == headings.begin() ? next : std::prev(next))->second;
        if (groups.isEmpty() || groups.last().tocToken != heading)
            groups.append({heading, {}});
        groups.last().highlightTokens.append(token);
    }
    return groups;
}
