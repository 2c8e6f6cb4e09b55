#pragma once

#include "ui/containers/PreferencesPane.h"

class ReadAloudViewModel;

/// The "Content Settings" tab of the read-aloud settings: whether all of a title is read, or only its text.
class ContentSettingsViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit ContentSettingsViewController(ReadAloudViewModel& model, QWidget* parent = nullptr);

private:
    static QWidget* makeModeChoices(ReadAloudViewModel& model);
};
