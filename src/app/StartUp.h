#pragma once

#include <QString>

#include <memory>

class AppConfiguration;

/// What comes before any window: the look, the brand's configuration, analytics and the engine's session.
/// Raises the fatal alert if the program cannot run.
std::shared_ptr<const AppConfiguration> startUp();

/// Tells the next start that this run did not crash. `occasion` is for the log.
void recordCleanExit(const QString& occasion);
