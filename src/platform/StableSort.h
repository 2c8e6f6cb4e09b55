#pragma once

#include <algorithm>
#include <functional>
#include <list>

/// Sorts, and keeps equal items in their order. GCC 12's `std::stable_sort` calls a deprecated function of
/// its own, which Clang takes for our fault.
template <class Range, class Less = std::ranges::less, class Key = std::identity>
void stableSort(Range& items, Less isLess = {}, Key key = {})
{
    std::list sorted(std::make_move_iterator(items.begin()), std::make_move_iterator(items.end()));
    sorted.sort(
        [&](const auto& a, const auto& b) { return isLess(std::invoke(key, a), std::invoke(key, b)); });
    std::ranges::move(sorted, items.begin());
}
