/*
 * Defines the engine's log category, "praxion", with debug messages off by default.
 */
#include "praxion/EngineLog.h"

Q_LOGGING_CATEGORY(engineLog, "praxion", QtInfoMsg)
