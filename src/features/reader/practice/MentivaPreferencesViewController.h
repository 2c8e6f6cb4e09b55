#pragma once

#include "ui/containers/SettingsSection.h"

class MentivaCoordinator;

/// The Mentiva tab of "Reader Preferences".
class MentivaPreferencesViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit MentivaPreferencesViewController(MentivaCoordinator& coordinator, QWidget* parent = nullptr);
};

/// The same switches in the Settings window, which show while the title has practice questions.
class MentivaSettings : public SettingsSection
{
    Q_OBJECT

public:
    explicit MentivaSettings(MentivaCoordinator& coordinator);
};

/// The same tab for a title whose publisher forbids questions.
class MentivaNotAvailablePreferencesViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit MentivaNotAvailablePreferencesViewController(QWidget* parent = nullptr);
};
