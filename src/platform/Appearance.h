#pragma once

#include "platform/Job.h"
#include "platform/Published.h"

#include <QColor>
#include <QDBusVariant>

/// Light or dark, the accent colour and reduced motion: the desktop's choice, from the settings
/// portal, under the user's own. Without a portal: light, no accent, full motion.
class Appearance : public QObject
{
    Q_OBJECT

public:
    /// The values are those of the "Appearance" preference.
    enum class Preference { System = 0, Light = 1, Dark = 2 };

    static Appearance& shared();

    /// Reads the desktop's settings and follows their changes.
    Job<> followDesktop();

    void setPreference(Preference preference);
    Preference preference() const { return m_preference; }

    /// What the windows show. Sent only when it changes.
    Published<bool> dark;
    Published<std::optional<QColor>> accent;
    Published<bool> reducedMotion;

private slots:
    void applySetting(const QString& group, const QString& key, const QDBusVariant& setting);

private:
    Appearance() = default;
    void updateDark();

    Preference m_preference = Preference::System;
    bool m_desktopIsDark = false;
};
