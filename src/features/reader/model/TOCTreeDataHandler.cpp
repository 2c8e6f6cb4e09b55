/*
 * Copies a table of contents into a tree of rows by recursion, and flattens such a tree into the
 * list to display.
 */
#include "features/reader/model/TOCTreeDataHandler.h"

std::vector<TOCItemViewModel> TOCTreeDataHandler::buildNodes(const TableOfContentsItemViewModel& parent)
{
    std::vector<TOCItemViewModel> nodes;
    for (const auto& entry : parent.children()) {
        nodes.push_back({.title = entry.title(),
                         .pageLabel = entry.pageLabel(),
                         .bookLocation = entry.bookLocation(),
                         .nodeLevel = entry.collection.getDepth(entry.token),
                         .parentId = parent.tokenID(),
                         .nodeChildren = buildNodes(entry)});
    }
    return nodes;
}

QList<TOCItemViewModel> TOCTreeDataHandler::flattenedNodes(const std::vector<TOCItemViewModel>& nodes)
{
    QList<TOCItemViewModel> rows;
    for (const TOCItemViewModel& node : nodes) {
        // The row is a copy, subtree included, so changing isExpanded on it leaves the tree as it
        // was.
        rows << node;
        // A collapsed node hides its whole subtree, even children that are expanded themselves.
        if (node.isExpanded)
            rows << flattenedNodes(node.nodeChildren);
    }
    return rows;
}
