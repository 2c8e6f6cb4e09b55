#pragma once

#include "core/AnalyticsLogger.h"

/// Is the active analytics back end for as long as it lives, and keeps what it is told.
class AnalyticsRecorder : private AnalyticsLoggerType
{
    Q_DISABLE_COPY_MOVE(AnalyticsRecorder)

public:
    AnalyticsRecorder();
    ~AnalyticsRecorder() override;

    /// The parameters of each time that `event` was sent.
    QList<QVariantMap> sent(AnalyticsEvent event) const;

    QList<std::pair<AnalyticsEvent, QVariantMap>> events;
    QStringList userIDs;
    QVariantMap crashContext;
    QList<NonFatalError> errors;

private:
    void setUserID(const QString& identifier) override { userIDs << identifier; }
    void setUserProperty(const QString&, const QString&) override {}
    void logEvent(AnalyticsEvent event, const QVariantMap& parameters) override
    {
        events.emplaceBack(event, parameters);
    }
    void setCrashContextString(const QString& value, const QString& key) override
    {
        crashContext[key] = value;
    }
    void setCrashContextBool(bool value, const QString& key) override { crashContext[key] = value; }
    void logCrashMessage(CrashLogMessage) override {}
    void logCrashMessageWithDetail(CrashLogMessage, const QString&) override {}
    void logNonFatalException(const NonFatalError& error) override { errors << error; }

    std::shared_ptr<AnalyticsLoggerType> m_previous;
};
