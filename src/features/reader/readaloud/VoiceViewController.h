#pragma once

#include "ui/containers/PreferencesPane.h"

class ReadAloudViewModel;

/// The "Voice" tab of the read-aloud settings.
class VoiceViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit VoiceViewController(ReadAloudViewModel& model, QWidget* parent = nullptr);

private:
    void openSoundSettings();
};
