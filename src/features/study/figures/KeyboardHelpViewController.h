#pragma once

#include "ui/views/BasicView.h"

/// The content of the figure viewer's help popover: its keys.
class KeyboardHelpViewController : public BasicView
{
    Q_OBJECT

public:
    explicit KeyboardHelpViewController(QWidget* parent = nullptr);
};
