#pragma once

#include "clients/Operation.h"
#include "praxion/LXExploreAssets.h"

#include <stop_token>

/// The titles that the signed-in user may borrow; none without a sign-in.
struct ExploreServiceClient
{
    static constexpr auto clientName = "ExploreServiceClient";

    CLIENT_OPERATION(hasAssets, Task<bool>());
    CLIENT_OPERATION(search, Task<std::optional<LXExploreAssets>>(QString text, std::stop_token stop));

    static ExploreServiceClient liveValue();
    static ExploreServiceClient previewValue() { return {}; }
    static ExploreServiceClient testValue();
};
