#pragma once

#include "praxion/LXAppAnalytics.h"

/// Hands the engine's events and crash context to the active back end. Owned by the configuration.
class AppAnalytics : public LXAppAnalytics
{
public:
    /// A name outside the catalogue is logged and dropped.
    void logPraxionEvent(const QString& name, const QMap<QString, QString>& parameters) override;
    void setPraxionCrashContextString(const QString& key, const QString& value) override;
    void setPraxionCrashContextBool(const QString& key, bool value) override;
};
