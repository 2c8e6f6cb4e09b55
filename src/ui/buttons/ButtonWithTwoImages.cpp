/*
 * Keeps room for the second image by widening the right inset, so the inherited layout ends the
 * title before it. The image is then painted into that room.
 */
#include "ui/buttons/ButtonWithTwoImages.h"

#include "ui/support/Icons.h"
#include "ui/support/Spacing.h"

ButtonWithTwoImages::ButtonWithTwoImages(QWidget* parent) : ButtonWithImageSpace(parent)
{
    setCentered(false);
}

void ButtonWithTwoImages::setSecondImage(const QString& name)
{
    m_secondImage = name;
    update();
}

QMargins ButtonWithTwoImages::contentInsets() const
{
    // The room is kept even while no second image is set, so setting one needs no new layout.
    return ButtonWithImageSpace::contentInsets() + QMargins(0, 0, imageSpacing() + Metrics::iconSize, 0);
}

void ButtonWithTwoImages::paintContent(QPainter& painter)
{
    ButtonWithImageSpace::paintContent(painter);
    const QRect end(width() - horizontalPadding() - Metrics::iconSize, 0, Metrics::iconSize, height());
    if (!m_secondImage.isEmpty())
        paintIcon(painter, mirrored(end), m_secondImage, currentTextColor());
}
