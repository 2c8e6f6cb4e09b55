#pragma once

#include "praxion/LXAppConfig.h"

#include <QUrl>

#include <memory>

/// What a session is made from: the app's configuration, and where the engine keeps and finds things.
struct LXSessionConfig
{
    /// Uses the XDG folders, and the service that PELLORA_SERVICE_URL names, if any.
    explicit LXSessionConfig(std::shared_ptr<const LXAppConfig> config);

    QString getPraxionVersion() const;

    std::shared_ptr<const LXAppConfig> appConfig;
    QString dataFolder;
    QString cacheFolder;

    /// Empty for the embedded service.
    QUrl serviceUrl;
};
