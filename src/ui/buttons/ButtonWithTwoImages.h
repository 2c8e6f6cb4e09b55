#pragma once

#include "ui/buttons/ButtonWithImageSpace.h"

/// A row with an image, a title, and a second image at its far end.
class ButtonWithTwoImages : public ButtonWithImageSpace
{
    Q_OBJECT

public:
    explicit ButtonWithTwoImages(QWidget* parent = nullptr);

    void setSecondImage(const QString& name);

protected:
    QMargins contentInsets() const override;
    void paintContent(QPainter& painter) override;

private:
    QString m_secondImage;
};
