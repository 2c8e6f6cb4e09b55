#pragma once

#include "platform/Job.h"
#include "platform/Published.h"

/// Whether someone is listening. `QAccessible::isActive` can't tell, since many desktops keep it on for all.
class ScreenReader : public QObject
{
    Q_OBJECT

public:
    static ScreenReader& shared();

    /// Asks the desktop, and follows its changes. Until then, none runs.
    Job<> followDesktop();

    /// Sent only when it changes.
    Published<bool> isRunning;

private slots:
    void applyStatus(const QString& interface, const QVariantMap& changes);

private:
    ScreenReader() = default;

    QVariantMap m_status;
};
