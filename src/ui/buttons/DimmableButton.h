#pragma once

#include "ui/buttons/BasicButton.h"

/// A command shown as text alone, which turns grey while it is disabled.
class DimmableButton : public BasicButton
{
    Q_OBJECT

public:
    explicit DimmableButton(const QString& title = {}, QWidget* parent = nullptr);

protected:
    QColor currentTextColor() const override;
};
