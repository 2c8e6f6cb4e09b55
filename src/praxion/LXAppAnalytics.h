#pragma once

#include <QMap>
#include <QString>

/// Where the engine sends its events and crash context, on the main thread. Implemented by the app.
class LXAppAnalytics
{
public:
    virtual ~LXAppAnalytics() = default;

    virtual void logPraxionEvent(const QString& name, const QMap<QString, QString>& parameters) = 0;
    virtual void setPraxionCrashContextString(const QString& key, const QString& value) = 0;
    virtual void setPraxionCrashContextBool(const QString& key, bool value) = 0;
};
