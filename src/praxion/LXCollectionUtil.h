#pragma once

#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXFigureCollection.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/LXTableOfContentsCollection.h"

#include <functional>
#include <variant>

struct LXTableOfContentsFigureGroup
{
    LXTableOfContentsToken tocToken;
    QList<LXFigureToken> figureTokens;
};

enum class LXCombinedSortOptionEnum { NewestFirst = 1, ReadingOrder = 2 };

/// An entry of a list that mixes highlights and bookmarks.
using LXCombinedToken = std::variant<LXHighlightToken, LXBookmarkToken>;

/// Arranges the tokens of several collections of one title.
namespace LXCollectionUtil {

QList<LXCombinedToken> combinedSortNotes(const LXHighlightCollection& annotations,
                                         const LXBookmarkCollection& bookmarks,
                                         LXCombinedSortOptionEnum option);

using EntryFinder = std::function<LXTableOfContentsToken(const LXBookLocation&)>;

/// Finds the last of `tocTokens`, which are in reading order, to begin at or before a location. What
/// precedes them all goes to the first, and to the root when there is none.
EntryFinder entryFinder(const LXTableOfContentsCollection& toc,
                        const QList<LXTableOfContentsToken>& tocTokens);

/// In the order of `figureTokens`, which is reading order; there are no empty groups.
QList<LXTableOfContentsFigureGroup> groupFiguresByTOC(const LXTableOfContentsCollection& toc,
                                                      const QList<LXTableOfContentsToken>& tocTokens,
                                                      const LXFigureCollection& figures,
                                                      const QList<LXFigureToken>& figureTokens);

} // namespace LXCollectionUtil
