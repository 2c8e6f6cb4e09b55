/*
 * Groups places by chapter headings, or by all tokens where there are none.
 */
#include "state/FlattenedTOC.h"

FlattenedTOC::FlattenedTOC(LXTableOfContentsCollection contents)
    : collection(std::move(contents)), tokens(collection.tokensForLevel(LXTableOfContentsKindEnum::Chapter))
{
    if (tokens.isEmpty())
        tokens = collection.tokens();
}
