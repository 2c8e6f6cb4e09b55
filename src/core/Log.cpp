/*
 * Defines the logging channels and sends plain messages to the log file and the trail. The
 * channels start at the info level, so logMessage normally writes its entry to the file directly.
 * Once logging rules enable debug output for the general channel, the message goes through Qt's
 * message handler instead, which LogFiles installs.
 */
#include "core/Log.h"

#include "core/LogFiles.h"

namespace Log {

// Debug output is for developers, who turn it on with QT_LOGGING_RULES.
Q_LOGGING_CATEGORY(general, "pellora.general", QtInfoMsg)
Q_LOGGING_CATEGORY(preservation, "pellora.preservation", QtInfoMsg)
Q_LOGGING_CATEGORY(restoration, "pellora.restoration", QtInfoMsg)
Q_LOGGING_CATEGORY(warning, "pellora.warning", QtInfoMsg)
Q_LOGGING_CATEGORY(error, "pellora.error", QtInfoMsg)
Q_LOGGING_CATEGORY(pointsOfInterest, "pellora.PointsOfInterest", QtInfoMsg)
Q_LOGGING_CATEGORY(tracing, "pellora.DynamicTracing", QtInfoMsg)
Q_LOGGING_CATEGORY(contentControls, "pellora.ContentControls", QtInfoMsg)
Q_LOGGING_CATEGORY(explore, "pellora.Explore", QtInfoMsg)
Q_LOGGING_CATEGORY(auth, "pellora.auth", QtInfoMsg)
Q_LOGGING_CATEGORY(reader, "pellora.reader", QtInfoMsg)
Q_LOGGING_CATEGORY(studentHomeSearch, "pellora.StudentHomeSearch", QtInfoMsg)

} // namespace Log

void logMessage(const QString& message, const char* file, const char* function, unsigned line)
{
    // The level stays at its default, Debug. On the channel route this entry serves only the
    // breadcrumb.
    const LogEntry entry{.time = QDateTime::currentDateTimeUtc(),
                         .file = QString::fromUtf8(file),
                         .function = QString::fromUtf8(function),
                         .line = line,
                         .message = message};
    // An enabled channel passes the message on to the file by itself.
    if (Log::general().isDebugEnabled())
        QMessageLogger(file, int(line), function).debug(Log::general()).noquote() << message;
    else
        LogFiles::write(entry);
    // Needed on both routes, because the message handler writes to the log file but not to the
    // trail.
    LogFiles::appendToTrail(entry.breadcrumb());
}
