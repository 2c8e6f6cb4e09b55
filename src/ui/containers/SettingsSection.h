#pragma once

#include "ui/containers/PreferencesPane.h"

class BasicPopupButton;
class CheckmarkButton;

/// Switches and labelled controls, aligned with those of the sections around it: the base of what stands in
/// the Settings window.
class SettingsSection : public PreferencesPane
{
    Q_OBJECT

protected:
    static constexpr int labelWidth = 192;

    explicit SettingsSection(QWidget* parent = nullptr);

    /// `changed` is told what the user has made of it.
    CheckmarkButton* addSwitch(const QString& title, const std::function<void(bool)>& changed);
    BasicPopupButton* addPopup(const QString& label, const QStringList& items,
                               const std::function<void(int)>& chosen);
    void addRow(const QString& label, QWidget* control);
};
