#pragma once

#include "ui/text/BasicLabel.h"
#include "ui/text/BasicTextField.h"

/// The height of `text` at `width` in at most `maxRows` lines (0 for all), and at least one line.
/// Runs without a font are measured at 16 pixels.
int boundingHeight(const AttributedText& text, int width, int maxRows);

/// A label of at most two lines, centred vertically.
class NoBorderVerticallyCenteredTextFieldCell : public BasicLabel
{
    Q_OBJECT

public:
    explicit NoBorderVerticallyCenteredTextFieldCell(const QString& text = {}, QWidget* parent = nullptr);
};

/// A field in a tight grey outline.
class VerticallyCenteredTextFieldCell : public BasicTextField
{
    Q_OBJECT

public:
    explicit VerticallyCenteredTextFieldCell(QWidget* parent = nullptr);
};

/// A label with thick bars under its first two lines, once it has a colour for them.
class UnderlinedTextFieldCell : public BasicLabel
{
    Q_OBJECT

public:
    explicit UnderlinedTextFieldCell(const QString& text = {}, QWidget* parent = nullptr);

    void setUnderlineColor(DynamicColor color);

protected:
    int visibleLines() const override;
    void paintEvent(QPaintEvent* event) override;

private:
    DynamicColor m_underlineColor;
};
