#pragma once

#include "praxion/LXBookLocation.h"

#include <algorithm>

/// A stretch of a title, from one location up to another. A value.
struct LXBookTextRange
{
    LXBookLocation startLocation;
    LXBookLocation endLocation;

    /// Both ends count as inside.
    bool contains(const LXBookLocation& location) const
    {
        return startLocation <= location && location <= endLocation;
    }

    bool operator==(const LXBookTextRange&) const = default;
};

/// Ranges serve as filters, and a filter without any lets the whole title through.
inline bool isInRanges(const LXBookLocation& location, const QList<LXBookTextRange>& ranges)
{
    return ranges.isEmpty()
           || std::ranges::any_of(ranges, [&](const auto& range) { return range.contains(location); });
}
