#pragma once

#include "ui/images/BasicImageView.h"

/// An icon of fixed size in a colour that follows the appearance.
class TintedImageView : public BasicImageView
{
    Q_OBJECT

public:
    using BasicImageView::BasicImageView;
    TintedImageView(const QString& name, int side, DynamicColor color, QWidget* parent = nullptr);
};
