#pragma once

#include "ui/containers/PreferencesPane.h"

class ChoiceGroup;
class PreferencesCoordinator;

/// The Display tab for reflowable text: double page, text size, font, page colour, margin and line height.
/// Owned by the sheet.
class ContentControlsViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit ContentControlsViewController(PreferencesCoordinator& preferences, QWidget* parent = nullptr);

private:
    QWidget* makeDoublePageSwitch();
    ChoiceGroup* makePageModeChoices();
    void addSpacingChoices();
    void addResetButton();

    PreferencesCoordinator& m_preferences;
};
