/*
 * Translates the engine's calls into those of the program's own analytics: event names become
 * catalogue members, text parameters become variants, and the crash context arguments change
 * places.
 */
#include "core/AppAnalytics.h"

#include "core/AnalyticsLogger.h"
#include "core/Log.h"

void AppAnalytics::logPraxionEvent(const QString& name, const QMap<QString, QString>& parameters)
{
    const auto event = analyticsEventNamed(name);
    if (!event) {
        qCCritical(Log::error).noquote() << "Unknown analytics event:" << name;
        return;
    }
    QVariantMap values;
    // Iterating the map directly would give only its values. Each value stays text, so "12"
    // arrives as a string and not as a number.
    for (const auto& [key, text] : parameters.asKeyValueRange())
        values[key] = text;
    logEvent(*event, values);
}

void AppAnalytics::setPraxionCrashContextString(const QString& key, const QString& value)
{
    // The engine passes the key first, the logger expects the value first.
    setCrashContextString(value, key);
}

void AppAnalytics::setPraxionCrashContextBool(const QString& key, bool value)
{
    setCrashContextBool(value, key);
}
