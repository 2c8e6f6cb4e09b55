#pragma once

#include "ui/text/BasicLabel.h"

/// A label that takes the room its layout gives it, whatever its text, and shows the lines that fit.
class NoGrowWrappingTextField : public BasicLabel
{
    Q_OBJECT

public:
    explicit NoGrowWrappingTextField(QWidget* parent = nullptr);

    QSize sizeHint() const override { return minimumSizeHint(); }
    int heightForWidth(int) const override { return -1; }

protected:
    int visibleLines() const override;
};
