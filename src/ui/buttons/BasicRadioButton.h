#pragma once

#include "ui/buttons/ChoiceButton.h"

/// One of the choices that share a parent or a `QButtonGroup`. An image, if it has one, follows the title.
class BasicRadioButton : public ChoiceButton
{
    Q_OBJECT

public:
    explicit BasicRadioButton(const QString& title = {}, QWidget* parent = nullptr);

protected:
    void paintOnMark(QPainter& painter, const QRect& mark) override;
};
