#pragma once

#include "ui/buttons/BasicButton.h"

/// A small round icon button. It acts without a wait, and takes the focus when first shown.
class MouseCircleButton : public BasicButton
{
    Q_OBJECT

public:
    MouseCircleButton(const QString& imageName, const QString& toolTip, QWidget* parent = nullptr);

signals:
    /// It got the focus while full keyboard access was on.
    void focusMe();
};
