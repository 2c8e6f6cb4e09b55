/*
 * Turns analytics calls into lines of the local trail, most of them a kind followed by compact
 * JSON. User IDs, events and non-fatal errors also pass through logMessage, which leaves a
 * breadcrumb of its own, so these show up in the trail twice. Limits apply to user properties and
 * events; crash context and crash messages are written at full length.
 */
#include "core/ServiceAnalyticsLogger.h"

#include "core/Characters.h"
#include "core/Log.h"
#include "core/LogFiles.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr int maxParameters = 25;
constexpr int maxNameLength = 40;
constexpr int maxTextLength = 100;
constexpr int maxPropertyValueLength = 24;
constexpr int maxPropertyNameLength = 36;

QString asText(const QVariantMap& values)
{
    // Compact output has no line breaks, and JSON escapes those inside strings, so a record stays
    // on one line.
    return QString::fromUtf8(
        QJsonDocument(QJsonObject::fromVariantMap(values)).toJson(QJsonDocument::Compact));
}

void record(const QString& kind, const QVariantMap& values)
{
    LogFiles::appendToTrail(kind + ' ' + asText(values));
}

// Parameters are taken in key order until 25 are kept, so of 30 the last five by key are dropped.
// Only strings are shortened; numbers and other values pass unchanged. Keys that agree in their
// first 40 characters fall together, and the later value wins.
QVariantMap withinLimits(const QVariantMap& parameters)
{
    QVariantMap kept;
    for (const auto& [key, value] : parameters.asKeyValueRange()) {
        if (kept.size() == maxParameters)
            break;
        const bool isText = value.typeId() == QMetaType::QString;
        kept[firstCharacters(key, maxNameLength)] =
            isText ? firstCharacters(value.toString(), maxTextLength) : value;
    }
    return kept;
}

} // namespace

void ServiceAnalyticsLogger::setUserID(const QString& identifier)
{
    logMessage("userID set: " + identifier);
    record("user", {{"id", identifier}});
}

void ServiceAnalyticsLogger::setUserProperty(const QString& value, const QString& name)
{
    record("user",
           {{firstCharacters(name, maxPropertyNameLength), firstCharacters(value, maxPropertyValueLength)}});
}

void ServiceAnalyticsLogger::logEvent(AnalyticsEvent event, const QVariantMap& parameters)
{
    const QString name = rawValue(event);
    // The log gets the full name and parameters; only the trail record below is cut.
    logMessage("Event " + name + ' ' + asText(parameters));
    if (parameters.size() > maxParameters)
        qCWarning(Log::warning).noquote() << "Event" << name << "has too many parameters; some will be lost";
    record("event " + firstCharacters(name, maxNameLength), withinLimits(parameters));
}

void ServiceAnalyticsLogger::setCrashContextString(const QString& value, const QString& key)
{
    record("context", {{key, value}});
}

void ServiceAnalyticsLogger::setCrashContextBool(bool value, const QString& key)
{
    // Stored as a JSON boolean, whereas the string method would put it in quotes.
    record("context", {{key, value}});
}

void ServiceAnalyticsLogger::logCrashMessage(CrashLogMessage message)
{
    LogFiles::appendToTrail(rawValue(message));
}

void ServiceAnalyticsLogger::logCrashMessageWithDetail(CrashLogMessage message, const QString& detail)
{
    LogFiles::appendToTrail(rawValue(message) + " - " + detail);
}

void ServiceAnalyticsLogger::logNonFatalException(const NonFatalError& error)
{
    logMessage("NonFatalException: " + error.description);
    record("error", {{"domain", error.domain}, {"code", error.code}, {"description", error.description}});
}
