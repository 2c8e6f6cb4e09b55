#pragma once

#include <QLoggingCategory>

/// Writes a diagnostic line to the log file and leaves it as a crash breadcrumb. Any thread may call
/// it. The values of tokens and passwords in addresses are blanked out.
void logMessage(const QString& message, const char* file = __builtin_FILE(),
                const char* function = __builtin_FUNCTION(), unsigned line = __builtin_LINE());

/// Channels of the system log, as in `qCWarning(Log::error)`. They reach the log file too.
namespace Log {

Q_DECLARE_LOGGING_CATEGORY(general)
Q_DECLARE_LOGGING_CATEGORY(preservation)
Q_DECLARE_LOGGING_CATEGORY(restoration)
Q_DECLARE_LOGGING_CATEGORY(warning)
Q_DECLARE_LOGGING_CATEGORY(error)
Q_DECLARE_LOGGING_CATEGORY(pointsOfInterest)
Q_DECLARE_LOGGING_CATEGORY(tracing)
Q_DECLARE_LOGGING_CATEGORY(contentControls)
Q_DECLARE_LOGGING_CATEGORY(explore)
Q_DECLARE_LOGGING_CATEGORY(auth)
Q_DECLARE_LOGGING_CATEGORY(reader)
Q_DECLARE_LOGGING_CATEGORY(studentHomeSearch)

} // namespace Log
