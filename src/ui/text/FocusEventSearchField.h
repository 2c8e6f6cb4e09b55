#pragma once

#include "ui/text/BasicSearchField.h"

/// A search field that says when the user turns to it: `focusChange` also follows a click in the focused
/// field, and is never false.
class FocusEventSearchField : public BasicSearchField
{
    Q_OBJECT

public:
    using BasicSearchField::BasicSearchField;

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override { QLineEdit::focusOutEvent(event); }
};
