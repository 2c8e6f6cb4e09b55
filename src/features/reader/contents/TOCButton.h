#pragma once

#include "ui/buttons/PageRowButton.h"

/// An entry of the table of contents: its whole title, and its page.
class TOCButton : public PageRowButton
{
    Q_OBJECT

public:
    explicit TOCButton(QWidget* parent = nullptr) : PageRowButton(parent) {}

    /// The row's height at its present width.
    int titleSize() const { return heightForWidth(width()); }
    /// The height of its text, which is centred in the row.
    int pageLabelSize() const { return textHeight(width()); }

    int heightForWidth(int width) const override;

protected:
    void paintContent(QPainter& painter) override;

private:
    TextBlock pageBlock() const;
    int textHeight(int rowWidth) const;
};
