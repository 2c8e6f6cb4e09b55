#pragma once

#include "ui/text/TextViewWithPlaceholder.h"

/// A note's editor: it keeps Escape from the window around it, and reports it.
class FocusEventTextView : public TextViewWithPlaceholder
{
    Q_OBJECT

public:
    using TextViewWithPlaceholder::TextViewWithPlaceholder;

signals:
    void escapedPressed();

protected:
    bool event(QEvent* event) override;
};
