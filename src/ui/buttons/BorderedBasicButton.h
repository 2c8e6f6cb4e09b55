#pragma once

#include "ui/buttons/BasicButton.h"

/// A row of text with a margin on both sides.
class BorderedBasicButton : public BasicButton
{
    Q_OBJECT

public:
    explicit BorderedBasicButton(const QString& title = {}, QWidget* parent = nullptr);
};
