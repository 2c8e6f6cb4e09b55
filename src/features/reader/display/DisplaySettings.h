#pragma once

#include "ui/containers/SettingsSection.h"

class PreferencesCoordinator;

/// How the title looks, as far as its settings apply to it: what the Settings window shows of the reader's
/// display. Follows changes made in the reader.
class DisplaySettings : public SettingsSection
{
    Q_OBJECT

public:
    explicit DisplaySettings(PreferencesCoordinator& preferences);

private:
    void addFastHighlight();
    void addPageLayout();
    void addSizes();
    void addContentControls();

    PreferencesCoordinator& m_preferences;
};
