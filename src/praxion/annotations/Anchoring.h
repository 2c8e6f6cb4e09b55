#pragma once

// Finds places again in another edition of their title. Reads titles, so it is for a worker thread.

#include "formats/Cfi.h"

#include <stop_token>

namespace formats {
class Publication;
}

/// Of `Anchor::around`.
constexpr int longestAround = 122;

/// A place that was kept for a student, and what tells it from others.
struct Anchor
{
    formats::CfiRange range; ///< a single place for a bookmark
    QString words;           ///< what was selected there, if anything

    /// The letters before it, its own if they are few, and those after it, parted by bars. They find it once
    /// the edition that it was kept in is gone. Empty until they have been looked up.
    QString around = {};

    /// Its words are not in that edition, and `range` is a single place near which they would be.
    bool isGone = false;

    /// `range` and `words` are from when a PDF was read in the order of its file.
    bool isInFileOrder = false;

    bool operator==(const Anchor&) const = default;
};

/// Quitting waits for the workers, so this throws `Cancelled` then too.
void throwIfStopped(const std::stop_token& stop);

/// The same, as the title is read today, with what is around them in `title`, where they were kept.
QList<Anchor> lookAround(QList<Anchor> anchors, const formats::Publication& title);

/// Where each one is in `updated`, with what it says there and what is around it. One whose words are gone
/// keeps them and what was around them, and may come back in a later edition. `former` is the edition that
/// all of them were kept in. Without it, they are known by what they say, and what is gone keeps its range
/// too.
QList<Anchor> findAnchors(QList<Anchor> anchors, const formats::Publication& updated,
                          const formats::Publication* former = nullptr, std::stop_token stop = {});
