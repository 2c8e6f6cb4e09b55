#pragma once

#include "features/reader/model/TableOfContentsItemViewModel.h"

/// A row in the tree of a table of contents.
struct TOCItemViewModel
{
    QString title;
    QString pageLabel;
    std::optional<LXBookLocation> bookLocation;
    /// 1 for the top level.
    int nodeLevel = 1;
    qint32 parentId = 0;
    bool isExpanded = false;
    std::vector<TOCItemViewModel> nodeChildren;
};

/// Arranges a table of contents as rows that expand and collapse.
namespace TOCTreeDataHandler {

/// The rows under `parent`, all collapsed.
std::vector<TOCItemViewModel> buildNodes(const TableOfContentsItemViewModel& parent);

/// The rows that are in sight, parents before their children.
QList<TOCItemViewModel> flattenedNodes(const std::vector<TOCItemViewModel>& nodes);

} // namespace TOCTreeDataHandler
