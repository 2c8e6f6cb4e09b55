#pragma once

#include "platform/Published.h"
#include "praxion/LXCategory.h"
#include "praxion/LXSessionConfig.h"

class ServiceClient;
class Store;

/// What every part of the engine works with. Made by `Session`, and kept alive by whatever still
/// refers to it, so that a handle which outlives its session stays harmless.
struct SessionContext
{
    const LXAppConfig& appConfig() const { return *config.appConfig; }
    QString libraryFolder() const { return config.dataFolder + "/Library"; }

    LXSessionConfig config;
    std::shared_ptr<Store> store;
    std::shared_ptr<ServiceClient> service;

    // These belong to the session rather than to a library because subscribers outlast sign-ins.
    EventStream<> bookListChanged = {};
    EventStream<QString> bookActivity = {};
    EventStream<CategoryPtr> categoryChanged = {};
    Published<QMap<QString, QString>> refusedFiles = {};
};
