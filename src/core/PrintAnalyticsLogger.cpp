/*
 * Prints each analytics call to standard output as readable text, for watching events as they
 * happen. Most methods build one sentence and pass it to print, which adds the common prefix; the
 * parameters of an event follow on indented lines without it.
 */
#include "core/PrintAnalyticsLogger.h"

#include "platform/Text.h"

#include <QTextStream>

namespace {

void printLine(const QString& line)
{
    // Qt::endl flushes, so each line is out before the call returns.
    QTextStream(stdout) << line << Qt::endl;
}

void print(const QString& text)
{
    printLine("ANALYTICS: " + text);
}

} // namespace

void PrintAnalyticsLogger::setUserID(const QString& identifier)
{
    print("Set user ID [" + identifier + ']');
}

void PrintAnalyticsLogger::setUserProperty(const QString& value, const QString& name)
{
    print("Set analytics user property " + value + " for name " + name);
}

void PrintAnalyticsLogger::logEvent(AnalyticsEvent event, const QVariantMap& parameters)
{
    print("Logging analytics event " + rawValue(event));
    // The map is sorted, so parameters appear in key order. A value with no text form, such as a
    // nested map, prints as empty.
    for (const auto& [key, value] : parameters.asKeyValueRange())
        printLine("   w/data: " + key + " = " + value.toString());
}

void PrintAnalyticsLogger::setCrashContextString(const QString& value, const QString& key)
{
    print("Set crash context " + value + " for key " + key);
}

void PrintAnalyticsLogger::setCrashContextBool(bool value, const QString& key)
{
    setCrashContextString(textOf(value), key);
}

void PrintAnalyticsLogger::logCrashMessage(CrashLogMessage message)
{
    print("Crash log message: " + rawValue(message));
}

void PrintAnalyticsLogger::logCrashMessageWithDetail(CrashLogMessage message, const QString& detail)
{
    print("Crash log message: " + rawValue(message) + " - " + detail);
}

void PrintAnalyticsLogger::logNonFatalException(const NonFatalError& error)
{
    print(QString("Log Non-Fatal Exception: %1 %2 %3")
              .arg(error.domain, QString::number(error.code), error.description));
}
