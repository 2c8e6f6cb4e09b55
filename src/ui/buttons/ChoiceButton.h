#pragma once

#include "ui/buttons/ButtonWithImageSpace.h"
#include "ui/support/TextBlock.h"

/// What a check box and a radio button share: a mark that shows the state, before the title.
class ChoiceButton : public ButtonWithImageSpace
{
    Q_OBJECT

public:
    QSize sizeHint() const override
    {
        return {ButtonWithImageSpace::sizeHint().width(), heightForWidth(TextBlock::anyWidth)};
    }
    int heightForWidth(int width) const override;

protected:
    ChoiceButton(const QString& title, qreal markRadius, QWidget* parent);

    /// Draws what lies on the filled mark while the button is on.
    virtual void paintOnMark(QPainter& painter, const QRect& mark) = 0;

    QMargins contentInsets() const override;
    void paintBackground(QPainter& painter) override;

private:
    qreal m_markRadius;
};
