#pragma once

#include "praxion/LXSessionConfig.h"

#include <QString>

#include <memory>

class AppConfiguration;

/// What comes before any window: the look, the brand's configuration, analytics and the engine's session.
/// Raises the fatal alert if the program cannot run.
std::shared_ptr<const AppConfiguration> startUp();

/// The development server is a second service, so its accounts and all that belongs to them are kept in
/// folders of their own.
LXSessionConfig sessionConfigFor(std::shared_ptr<const LXAppConfig> appConfig);

/// Tells the next start that this run did not crash. `occasion` is for the log.
void recordCleanExit(const QString& occasion);
