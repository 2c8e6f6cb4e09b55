#pragma once

#include "platform/NotificationCenter.h"

/// The notifications about titles. Those about one title carry its id.
struct LXAssetEventsMonitor
{
    /// A refresh found licences added, changed or withdrawn.
    static constexpr NotificationName<> LicensesDidUpdateNotification{
        QLatin1String("LicensesDidUpdateNotification")};

    static constexpr NotificationName<QString> AssetDidDownloadNotification{
        QLatin1String("AssetDidDownloadNotification")};
    static constexpr NotificationName<QString> AssetWasRemovedNotification{
        QLatin1String("AssetWasRemovedNotification")};
};
