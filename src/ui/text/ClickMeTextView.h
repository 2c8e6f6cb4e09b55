#pragma once

#include "ui/text/BasicLabel.h"

/// Up to ten lines of text that act as a button.
class ClickMeTextView : public BasicLabel
{
    Q_OBJECT

public:
    explicit ClickMeTextView(QWidget* parent = nullptr);
};
