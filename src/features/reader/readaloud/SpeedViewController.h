#pragma once

#include "ui/containers/PreferencesPane.h"

class ReadAloudViewModel;

/// The "Speed" tab of the read-aloud settings.
class SpeedViewController : public PreferencesPane
{
    Q_OBJECT

public:
    explicit SpeedViewController(ReadAloudViewModel& model, QWidget* parent = nullptr);

private:
    void addSlider(ReadAloudViewModel& model);
    void addTip();
};
