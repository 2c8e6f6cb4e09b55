#pragma once

#include "features/program/settings/SettingsPane.h"

class WindowManaging;

/// Edits the developer overrides, which are read at launch, and leads to the update debug window. Owned by
/// the Settings window.
class DeveloperOptionsViewController : public SettingsPane
{
    Q_OBJECT

public:
    explicit DeveloperOptionsViewController(WindowManaging& windows, QWidget* parent = nullptr);
};
