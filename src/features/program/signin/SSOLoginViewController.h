#pragma once

#include "ui/views/BasicView.h"

/// Fills the main window while a link that arrived during start-up is looked at.
class SSOLoginViewController : public BasicView
{
    Q_OBJECT

public:
    SSOLoginViewController();
};
