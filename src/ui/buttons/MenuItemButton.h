#pragma once

#include "ui/buttons/BasicButton.h"

/// One row of a text menu, as wide as the menu. It acts without a wait.
class MenuItemButton : public BasicButton
{
    Q_OBJECT

public:
    MenuItemButton(const QString& title, const QString& toolTip, QWidget* parent = nullptr);
};
