#pragma once

#include "platform/Stream.h"
#include "state/DownloadState.h"

/// Something other than a library title whose download can be followed.
class DownloadStateProviding
{
public:
    virtual ~DownloadStateProviding() = default;

    /// The current state and then each change. No value means that it is not known yet.
    virtual Stream<std::optional<DownloadState>> downloadStatePublisher() const = 0;
};
