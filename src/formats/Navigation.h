#pragma once

#include "formats/Cfi.h"

#include <vector>

namespace formats {

/// A line of the table of contents. Its children are the deeper entries that follow it.
struct ContentsEntry
{
    QString title;
    int depth = 0;               ///< 0 at the top
    std::optional<Cfi> location; ///< none when neither it nor a child leads into the title
    bool isCover = false;
};

/// Where a page of the printed edition begins.
struct PageTarget
{
    QString label;
    Cfi location;
};

/// The ways into a title. A heading and a page break with nothing between them have the same location.
struct Navigation
{
    std::vector<ContentsEntry> contents; ///< as listed, parents first
    std::vector<PageTarget> pages;       ///< in reading order
    /// False when the title labels no pages, and `pages` were numbered from 1 by the amount of text.
    bool hasOwnPageLabels = false;
};

} // namespace formats
