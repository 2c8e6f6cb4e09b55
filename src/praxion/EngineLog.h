#pragma once

#include <QLoggingCategory>

/// The engine's log category.
Q_DECLARE_LOGGING_CATEGORY(engineLog)
