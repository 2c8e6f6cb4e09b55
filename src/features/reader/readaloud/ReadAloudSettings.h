#pragma once

#include "ui/containers/SettingsSection.h"

class ReadAloudViewModel;

/// What the Settings window shows of reading aloud.
class ReadAloudSettings : public SettingsSection
{
    Q_OBJECT

public:
    explicit ReadAloudSettings(ReadAloudViewModel& model);
};
