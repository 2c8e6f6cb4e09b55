#include "praxion/LXHighlightCollectionSorter.h"

#include "praxion/LXCollectionUtil.h"

QList<LXTableOfContentsHighlightGroup>
LXHighlightCollectionSorter::groupAll(const LXTableOfContentsCollection& toc,
                                      const QList<LXTableOfContentsToken>& tocTokens) const
{
    const QList<LXHighlightToken>& tokens = m_highlights.tokens();
    QList<LXBookLocation> locations;
    for (const LXHighlightToken token : tokens)
        locations.append(m_highlights.getBookLocation(token).value_or(LXBookLocation()));
    const auto headings = LXCollectionUtil::entriesHolding(toc, tocTokens, locations);

    QList<LXTableOfContentsHighlightGroup> groups;
    for (qsizetype index = 0; index < tokens.size(); ++index) {
        if (groups.isEmpty() || groups.last().tocToken != headings[index])
            groups.append({headings[index], {}});
        groups.last().highlightTokens.append(tokens[index]);
    }
    return groups;
}
