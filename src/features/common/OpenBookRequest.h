#pragma once

#include "praxion/LXBookLocation.h"
#include "praxion/LXLink.h"
#include "state/BookState.h"

#include <optional>

/// Where a title's reader should go when it opens, or when it is open already.
struct OpenBookRequest
{
    std::optional<LXLink> link = {};
    std::optional<LXBookLocation> location = {};
    std::optional<QString> searchQuery = {};
    std::optional<TrailingPanelType> panelType = {};

    /// For a title that was open when the program last ran, and is so again.
    bool isResumed = false;

    /// For a title that is reopened behind another: its reader starts a little later.
    bool delayedOpen = false;
};
