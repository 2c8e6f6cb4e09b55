#pragma once

#include "ui/containers/SettingsSection.h"

/// The base of a tab of the Settings window: a heading, then its switches and controls.
class SettingsPane : public SettingsSection
{
    Q_OBJECT

public:
    const QString& heading() const { return m_heading; }

protected:
    SettingsPane(QString heading, QWidget* parent);

private:
    const QString m_heading;
};
