#pragma once

#include "ui/buttons/ButtonWithImageSpace.h"

/// An entry of the sidebar: 32 pixels high, or 48 when its title needs a second line.
class TwoLineButton : public ButtonWithImageSpace
{
    Q_OBJECT

public:
    explicit TwoLineButton(const QString& title = {}, QWidget* parent = nullptr);

    void setSelected(bool selected) override;
    int heightForWidth(int width) const override;
};
