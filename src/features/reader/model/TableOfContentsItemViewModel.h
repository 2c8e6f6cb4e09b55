#pragma once

#include "praxion/LXTableOfContentsCollection.h"

/// One entry of a table of contents. A cheap value; entries with the same token are equal.
struct TableOfContentsItemViewModel
{
    LXTableOfContentsCollection collection;
    /// The root, unless given.
    LXTableOfContentsToken token = {};

    static QList<TableOfContentsItemViewModel> entries(const LXTableOfContentsCollection& collection,
                                                       const QList<LXTableOfContentsToken>& tokens);

    qint32 tokenID() const { return token.id; }
    QString title() const { return collection.getTitle(token); }
    QString pageLabel() const { return collection.getPageLabel(token); }
    std::optional<LXBookLocation> bookLocation() const { return collection.getBookLocation(token); }

    bool hasChildren() const { return collection.hasChildren(token); }
    QList<TableOfContentsItemViewModel> children() const;
    /// Depth first, each entry before its children.
    QList<TableOfContentsItemViewModel> descendants() const;

    /// A line for this entry and for each descendant, indented by tabs.
    QString description() const;

    bool operator==(const TableOfContentsItemViewModel& other) const { return token == other.token; }
};
