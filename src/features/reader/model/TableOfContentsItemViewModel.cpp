/*
 * Walks a table of contents by pairing the collection with one token at a time. children() wraps
 * the tokens directly below, descendants() recurses over them, and description() prints the
 * outcome as text.
 */
#include "features/reader/model/TableOfContentsItemViewModel.h"

QList<TableOfContentsItemViewModel>
TableOfContentsItemViewModel::entries(const LXTableOfContentsCollection& collection,
                                      const QList<LXTableOfContentsToken>& tokens)
{
    QList<TableOfContentsItemViewModel> items;
    items.reserve(tokens.size());
    for (const LXTableOfContentsToken each : tokens)
        items.append({collection, each});
    return items;
}

QList<TableOfContentsItemViewModel> TableOfContentsItemViewModel::children() const
{
    return entries(collection, collection.getChildren(token));
}

QList<TableOfContentsItemViewModel> TableOfContentsItemViewModel::descendants() const
{
    QList<TableOfContentsItemViewModel> items;
    for (const auto& child : children())
        items << child << child.descendants();
    return items;
}

QString TableOfContentsItemViewModel::description() const
{
    QString text = title() + ":\n";
    // Tabs are counted from this entry, not from the root: an item at depth 3 below an entry at
    // depth 2 gets one.
    for (const auto& item : descendants())
        text += QString(collection.getDepth(item.token) - collection.getDepth(token), '\t') + item.title()
                + ":\n";
    return text;
}
