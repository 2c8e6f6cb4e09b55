#pragma once

#include "ui/buttons/BigButton.h"

/// The big button of a card: as wide as its layout makes it, with a smaller title that may wrap to two lines.
class NewBigButton : public BigButton
{
    Q_OBJECT

public:
    explicit NewBigButton(QWidget* parent = nullptr);
};
