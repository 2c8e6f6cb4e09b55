/*
 * Cuts the collection's tokens into runs that share a heading, in one pass.
 */
#include "praxion/LXHighlightCollectionSorter.h"

#include "praxion/LXCollectionUtil.h"
#include "praxion/annotations/TitleAnnotations.h"

QList<LXTableOfContentsHighlightGroup>
LXHighlightCollectionSorter::groupAll(const LXTableOfContentsCollection& toc,
                                      const QList<LXTableOfContentsToken>& tocTokens) const
{
    const auto entryHolding = LXCollectionUtil::entryFinder(toc, tocTokens);
    // A token without a record is looked up at this default location, so it still lands in a
    // group.
    const LXBookLocation unknown;
    QList<LXTableOfContentsHighlightGroup> groups;
    for (const LXHighlightToken token : m_highlights.tokens()) {
        const HighlightRecord* record = m_highlights.record(token);
        const auto heading = entryHolding(record ? record->range.startLocation : unknown);
        // Only the last group is compared: headings A, A, B give two groups, but A, B, A would
        // give three. One group for each heading therefore depends on tokens in reading order.
        if (groups.isEmpty() || groups.last().tocToken != heading)
            groups.append({heading, {}});
        groups.last().highlightTokens.append(token);
    }
    return groups;
}
