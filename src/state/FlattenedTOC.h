#pragma once

#include "praxion/LXTableOfContentsCollection.h"

/// The entries by which places in a title are grouped: its chapters, or every entry if it has none.
struct FlattenedTOC
{
    explicit FlattenedTOC(LXTableOfContentsCollection contents);

    LXTableOfContentsCollection collection;
    QList<LXTableOfContentsToken> tokens;
};
