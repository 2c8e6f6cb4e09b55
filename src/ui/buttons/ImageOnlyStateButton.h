#pragma once

#include "ui/buttons/TextStateButton.h"

/// A state button whose sample is an image.
class ImageOnlyStateButton : public TextStateButton
{
    Q_OBJECT

public:
    explicit ImageOnlyStateButton(QWidget* parent = nullptr);
    ImageOnlyStateButton(const QString& imageName, const QString& toolTip, QWidget* parent = nullptr);

protected:
    void paintContent(QPainter& painter) override;
};
