#include "praxion/LXCollectionUtil.h"

#include <map>

namespace LXCollectionUtil {

QList<LXCombinedToken> combinedSortNotes(const LXHighlightCollection& annotations,
                                         const LXBookmarkCollection& bookmarks,
                                         LXCombinedSortOptionEnum option)
{
    std::multimap<std::pair<qint64, std::optional<LXBookLocation>>, LXCombinedToken> sorted;
    const auto rank = [option](const QDateTime& date) {
        return option == LXCombinedSortOptionEnum::NewestFirst ? -date.toMSecsSinceEpoch() : 0;
    };
    for (const auto token : bookmarks.tokens())
        sorted.insert({{rank(bookmarks.getMarkedDate(token)), bookmarks.getBookLocation(token)}, token});
    for (const auto token : annotations.tokens())
        sorted.insert(
            {{rank(annotations.getModifiedDate(token)), annotations.getBookLocation(token)}, token});

    QList<LXCombinedToken> tokens;
    for (const auto& entry : sorted)
        tokens << entry.second;
    return tokens;
}

QList<LXTableOfContentsToken> entriesHolding(const LXTableOfContentsCollection& toc,
                                             const QList<LXTableOfContentsToken>& tocTokens,
                                             const QList<LXBookLocation>& locations)
{
    std::map<LXBookLocation, LXTableOfContentsToken> starts{{{}, tocTokens.value(0)}};
    for (const auto token : tocTokens) {
        if (const auto location = toc.getBookLocation(token))
            starts[*location] = token;
    }
    QList<LXTableOfContentsToken> entries;
    for (const LXBookLocation& location : locations)
        entries << std::prev(starts.upper_bound(location))->second;
    return entries;
}

QList<LXTableOfContentsFigureGroup> groupFiguresByTOC(const LXTableOfContentsCollection& toc,
                                                      const QList<LXTableOfContentsToken>& tocTokens,
                                                      const LXFigureCollection& figures,
                                                      const QList<LXFigureToken>& figureTokens)
{
    QList<LXBookLocation> locations;
    for (const auto token : figureTokens)
        locations << figures.bookLocation(token).value_or(LXBookLocation());
    const auto entries = entriesHolding(toc, tocTokens, locations);

    QList<LXTableOfContentsFigureGroup> groups;
    for (qsizetype index = 0; index < entries.size(); ++index) {
        if (groups.isEmpty() || groups.last().tocToken != entries[index])
            groups.append({entries[index]});
        groups.last().figureTokens << figureTokens[index];
    }
    return groups;
}

} // namespace LXCollectionUtil
