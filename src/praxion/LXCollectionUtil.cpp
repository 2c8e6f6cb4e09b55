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

EntryFinder entryFinder(const LXTableOfContentsCollection& toc,
                        const QList<LXTableOfContentsToken>& tocTokens)
{
    std::map<LXBookLocation, LXTableOfContentsToken> starts{{{}, tocTokens.value(0)}};
    for (const auto token : tocTokens) {
        if (const auto location = toc.getBookLocation(token))
            starts[*location] = token;
    }
    return [starts = std::move(starts)](const LXBookLocation& location) {
        return std::prev(starts.upper_bound(location))->second;
    };
}

QList<LXTableOfContentsFigureGroup> groupFiguresByTOC(const LXTableOfContentsCollection& toc,
                                                      const QList<LXTableOfContentsToken>& tocTokens,
                                                      const LXFigureCollection& figures,
                                                      const QList<LXFigureToken>& figureTokens)
{
    const EntryFinder entryHolding = entryFinder(toc, tocTokens);
    QList<LXTableOfContentsFigureGroup> groups;
    for (const auto token : figureTokens) {
        const auto entry = entryHolding(figures.bookLocation(token).value_or(LXBookLocation()));
        if (groups.isEmpty() || groups.last().tocToken != entry)
            groups.append({entry});
        groups.last().figureTokens << token;
    }
    return groups;
}

} // namespace LXCollectionUtil
