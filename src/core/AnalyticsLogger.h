#pragma once

#include "core/AnalyticsEvent.h"

#include <QVariantMap>

#include <memory>

/// A failure that the program survived but that is worth recording.
struct NonFatalError
{
    QString domain;
    int code = 0;
    QString description;
};

/// A back end that receives usage events and crash context.
class AnalyticsLoggerType
{
public:
    virtual ~AnalyticsLoggerType() = default;

    virtual void setUserID(const QString& identifier) = 0;
    virtual void setUserProperty(const QString& value, const QString& name) = 0;
    virtual void logEvent(AnalyticsEvent event, const QVariantMap& parameters) = 0;
    virtual void setCrashContextString(const QString& value, const QString& key) = 0;
    virtual void setCrashContextBool(bool value, const QString& key) = 0;
    virtual void logCrashMessage(CrashLogMessage message) = 0;
    virtual void logCrashMessageWithDetail(CrashLogMessage message, const QString& detail) = 0;
    virtual void logNonFatalException(const NonFatalError& error) = 0;
};

/// Holds the one active back end for the whole run. Main thread only.
class AnalyticsLogger
{
public:
    static AnalyticsLogger& shared();

    /// The first back end installed stays.
    void install(std::shared_ptr<AnalyticsLoggerType> logger);
    AnalyticsLoggerType* activeLogger() const { return m_activeLogger.get(); }

private:
    friend class AnalyticsRecorder;

    std::shared_ptr<AnalyticsLoggerType> m_activeLogger;
};

/// What any class calls to report. Each goes to the active back end, and is dropped without one.
inline namespace AnalyticsLoggable {

void setUserID(const QString& identifier);
void setUserProperty(const QString& value, const QString& name);
void logEvent(AnalyticsEvent event, const QVariantMap& parameters = {});
void setCrashContextString(const QString& value, const QString& key);
void setCrashContextBool(bool value, const QString& key);
void logCrashMessage(CrashLogMessage message);
void logCrashMessageWithDetail(CrashLogMessage message, const QString& detail);
void logNonFatalException(const NonFatalError& error);

} // namespace AnalyticsLoggable
