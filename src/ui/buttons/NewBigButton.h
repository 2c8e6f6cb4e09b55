#pragma once

#include "ui/buttons/BigButton.h"

/// The big button of a card: filled with the brand colour at first, as wide as its layout makes it, and
/// with a title that may wrap to two lines.
class NewBigButton : public BigButton
{
    Q_OBJECT

public:
    explicit NewBigButton(const QString& title = {}, QWidget* parent = nullptr);
};
