#pragma once

#include "ui/buttons/ImageAndTextButton.h"

/// A small tile, such as a tab of the settings window. A cover given to `setIcon` keeps its colours.
class SmallImageAndTextButton : public ImageAndTextButton
{
    Q_OBJECT

public:
    explicit SmallImageAndTextButton(const QString& title = {}, const QString& imageName = {},
                                     QWidget* parent = nullptr);

    void setSelected(bool selected) override;

protected:
    TileLayout tileLayout() const override
    {
        return {.imageCentre = 25, .titleTop = 47, .margin = 4, .minimumWidth = 72};
    }
};
