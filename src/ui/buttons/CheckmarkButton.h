#pragma once

#include "ui/buttons/ChoiceButton.h"

/// A check box. An image, if it has one, stands between the box and the title.
class CheckmarkButton : public ChoiceButton
{
    Q_OBJECT

public:
    explicit CheckmarkButton(const QString& title = {}, QWidget* parent = nullptr);

protected:
    void paintOnMark(QPainter& painter, const QRect& mark) override;
};
