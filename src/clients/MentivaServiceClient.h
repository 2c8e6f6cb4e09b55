#pragma once

#include "clients/Operation.h"
#include "praxion/PraxionEnums.h"

/// Whether the signed-in user has practice questions; false without a sign-in.
struct MentivaServiceClient
{
    static constexpr auto clientName = "MentivaServiceClient";

    CLIENT_OPERATION(isMentivaEnabled, Task<bool>(LXBrandKeyEnum brand));

    static MentivaServiceClient liveValue();
    static MentivaServiceClient previewValue() { return {}; }
    static MentivaServiceClient testValue() { return {}; }
};
