#pragma once

#include "ui/support/AttributedText.h"
#include "ui/text/BasicTextField.h"

/// A field whose placeholder is centred, in a look of its own.
class TextFieldWithPlaceholder : public BasicTextField
{
    Q_OBJECT

public:
    using BasicTextField::BasicTextField;

    void setCustomPlaceholder(const AttributedText& placeholder);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    AttributedText m_placeholder;
};
