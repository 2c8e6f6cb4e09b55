#pragma once

#include <QtGlobal> // moc cannot read <compare> unless this comes first

#include <compare>

/// The place of an item in a collection view.
struct IndexPath
{
    int item = 0;
    int section = 0;

    bool operator==(const IndexPath&) const = default;

    /// Reading order.
    std::strong_ordering operator<=>(const IndexPath& other) const
    {
        return section == other.section ? item <=> other.item : section <=> other.section;
    }
};
