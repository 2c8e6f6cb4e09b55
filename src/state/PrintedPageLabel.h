#pragma once

#include "praxion/Book.h"

/// The label of the page that holds `location`. Empty in a title without labels: the numbers that the engine
/// makes up for one are in no printed copy, and cannot be gone to.
inline QString printedPageLabel(const Book& book, const std::optional<LXBookLocation>& location)
{
    return book.containsPageLabels() ? book.pageLabel(location) : QString();
}
