#pragma once

#include "ui/views/BasicView.h"

/// The brand's logo, which fills the main window until the first screen is chosen.
class LaunchViewController : public BasicView
{
public:
    /// `logoName` is one of the brand's pictures; `title` is what a screen reader calls it.
    LaunchViewController(const QString& logoName, const QString& title);
};
