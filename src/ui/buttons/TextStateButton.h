#pragma once

#include "ui/buttons/BasicButton.h"

/// A framed sample, such as a page colour, with a ring around it while it is on. A `QButtonGroup` makes
/// several exclusive.
class TextStateButton : public BasicButton
{
    Q_OBJECT

public:
    explicit TextStateButton(const QString& title = {}, QWidget* parent = nullptr);

    void setButtonColor(DynamicColor color) { setBackgroundColor(color); }

    QSize sizeHint() const override { return BasicButton::sizeHint().expandedTo({56, 40}); }

protected:
    void paintBackground(QPainter& painter) override;
};
