/*
 * Passes reports from anywhere in the program to the one installed back end. Each free function
 * asks the shared holder for the active logger at the moment of the call and forwards its
 * arguments unchanged. Nothing is queued, so a report made before install is lost and not
 * delivered later.
 */
#include "core/AnalyticsLogger.h"

AnalyticsLogger& AnalyticsLogger::shared()
{
    // Created on the first call and kept until the program ends, so the back end it holds stays
    // alive between reports.
    static AnalyticsLogger holder;
    return holder;
}

void AnalyticsLogger::install(std::shared_ptr<AnalyticsLoggerType> logger)
{
    // A later back end is ignored and released here unless the caller still holds it. Installing a
    // null pointer leaves the place free for the next one.
    if (!m_activeLogger)
        m_activeLogger = std::move(logger);
}

void AnalyticsLoggable::setUserID(const QString& identifier)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->setUserID(identifier);
}

void AnalyticsLoggable::setUserProperty(const QString& value, const QString& name)
{
    // The value comes before the name. Both are strings, so the compiler does not notice when a
    // caller swaps them.
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->setUserProperty(value, name);
}

void AnalyticsLoggable::logEvent(AnalyticsEvent event, const QVariantMap& parameters)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->logEvent(event, parameters);
}

void AnalyticsLoggable::setCrashContextString(const QString& value, const QString& key)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->setCrashContextString(value, key);
}

void AnalyticsLoggable::setCrashContextBool(bool value, const QString& key)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->setCrashContextBool(value, key);
}

void AnalyticsLoggable::logCrashMessage(CrashLogMessage message)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->logCrashMessage(message);
}

void AnalyticsLoggable::logCrashMessageWithDetail(CrashLogMessage message, const QString& detail)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->logCrashMessageWithDetail(message, detail);
}

void AnalyticsLoggable::logNonFatalException(const NonFatalError& error)
{
    if (auto* logger = AnalyticsLogger::shared().activeLogger())
        logger->logNonFatalException(error);
}
