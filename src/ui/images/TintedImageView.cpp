/*
 * Sets up an icon that layouts keep at exactly its size hint, using the base class's setters.
 */
#include "ui/images/TintedImageView.h"

TintedImageView::TintedImageView(const QString& name, int side, DynamicColor color, QWidget* parent)
    : BasicImageView(parent)
{
    setImage(name, side);
    setImageColor(color);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}
