#pragma once

#include "ui/buttons/BasicButton.h"

/// A large tile: an image above a wrapped title.
class ImageAndTextButton : public BasicButton
{
    Q_OBJECT

public:
    explicit ImageAndTextButton(const QString& title = {}, const QString& imageName = {},
                                QWidget* parent = nullptr);

    QSize sizeHint() const override;

protected:
    /// Distances from the top and from the sides.
    struct TileLayout
    {
        int imageCentre;
        int titleTop;
        int margin;
        int minimumWidth;
    };

    virtual TileLayout tileLayout() const
    {
        return {.imageCentre = 43, .titleTop = 79, .margin = 8, .minimumWidth = 144};
    }
    void paintContent(QPainter& painter) override;
};
