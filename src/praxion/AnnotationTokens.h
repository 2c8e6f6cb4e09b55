#pragma once

#include <QHashFunctions>

#include <compare>

/// Names a highlight, in every collection and across runs. An id is never used again.
struct LXHighlightToken
{
    qint32 id = 0;

    auto operator<=>(const LXHighlightToken&) const = default;
    friend size_t qHash(LXHighlightToken token, size_t seed = 0) { return qHash(token.id, seed); }
};

/// Names a bookmark, in every collection and across runs. An id is never used again.
struct LXBookmarkToken
{
    qint32 id = 0;

    auto operator<=>(const LXBookmarkToken&) const = default;
    friend size_t qHash(LXBookmarkToken token, size_t seed = 0) { return qHash(token.id, seed); }
};
