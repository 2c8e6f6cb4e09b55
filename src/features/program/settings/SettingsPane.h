#pragma once

#include "ui/containers/PreferencesPane.h"

class BasicPopupButton;
class CheckmarkButton;

/// The base of a tab of the Settings window: a heading, then switches and labelled controls.
class SettingsPane : public PreferencesPane
{
    Q_OBJECT

public:
    const QString& heading() const { return m_heading; }

protected:
    static constexpr int labelWidth = 192;

    SettingsPane(QString heading, QWidget* parent);

    /// `changed` is told what the user has made of it.
    CheckmarkButton* addSwitch(const QString& title, const std::function<void(bool)>& changed);
    BasicPopupButton* addPopup(const QString& label, const QStringList& items,
                               const std::function<void(int)>& chosen);
    void addRow(const QString& label, QWidget* control);

private:
    const QString m_heading;
};
