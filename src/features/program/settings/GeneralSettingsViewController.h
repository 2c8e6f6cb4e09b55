#pragma once

#include "features/program/settings/SettingsPane.h"

class UpdateWrangler;
class WindowManaging;
template <class T>
class Published;

/// The settings of the whole program, which the menus offer too. Owned by the Settings window.
class GeneralSettingsViewController : public SettingsPane
{
    Q_OBJECT

public:
    GeneralSettingsViewController(WindowManaging& windows, UpdateWrangler& updates, bool offersAppearance,
                                  QWidget* parent = nullptr);

private:
    void addSetting(const QString& title, Published<bool>& setting);
    void addAppearance(WindowManaging& windows);
};
