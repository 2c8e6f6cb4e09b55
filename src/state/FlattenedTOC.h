#pragma once

#include "praxion/LXTableOfContentsCollection.h"

/// The headings by which places in a title are grouped: its entries of any depth, in reading order.
struct FlattenedTOC
{
    explicit FlattenedTOC(LXTableOfContentsCollection contents)
        : collection(std::move(contents)), tokens(collection.tokens())
    {}

    LXTableOfContentsCollection collection;
    QList<LXTableOfContentsToken> tokens;
};
