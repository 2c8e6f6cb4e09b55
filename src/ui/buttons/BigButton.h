#pragma once

#include "ui/buttons/ButtonWithImageSpace.h"

/// An outlined pill that calls to action. It grows a little under the pointer and with the focus, inside
/// its own bounds, so that nothing around it moves.
class BigButton : public ButtonWithImageSpace
{
    Q_OBJECT

public:
    explicit BigButton(QWidget* parent = nullptr);

    /// Without the brand's colours it is white on nothing, for a dark banner.
    void configure(const QString& title, bool brandColors = true, const QString& imageName = {});
    void applyTitle(const QString& title);

    /// What the title needs on one line.
    int minWidth() const;

    QSize sizeHint() const override;
    int heightForWidth(int) const override;

protected:
    QFont titleFont() const override;
    QMargins contentInsets() const override;
    void paintBackground(QPainter& painter) override;
};
