#pragma once

#include "core/AnalyticsLogger.h"

/// The back end that the program runs with. It cuts names and values to fixed limits and appends them
/// to the local trail of `LogFiles`; nothing leaves the machine.
class ServiceAnalyticsLogger : public AnalyticsLoggerType
{
public:
    void setUserID(const QString& identifier) override;
    void setUserProperty(const QString& value, const QString& name) override;
    void logEvent(AnalyticsEvent event, const QVariantMap& parameters) override;
    void setCrashContextString(const QString& value, const QString& key) override;
    void setCrashContextBool(bool value, const QString& key) override;
    void logCrashMessage(CrashLogMessage message) override;
    void logCrashMessageWithDetail(CrashLogMessage message, const QString& detail) override;
    void logNonFatalException(const NonFatalError& error) override;
};
