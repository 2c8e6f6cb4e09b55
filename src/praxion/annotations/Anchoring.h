#pragma once

// Finds highlighted words again in another version of their title.

#include "formats/Cfi.h"

namespace formats {
class Publication;
}

/// Where a highlight was, and what it said there.
struct Anchor
{
    formats::CfiRange range;
    QString words;
};

/// Where each one's words stand in `title`: at their place, or else the nearest that is plausible; none if
/// they are gone. Case, spacing and punctuation play no part. Reads the title, so it is for a worker thread.
QList<std::optional<formats::CfiRange>> findAnchors(const formats::Publication& title,
                                                    const QList<Anchor>& anchors);
