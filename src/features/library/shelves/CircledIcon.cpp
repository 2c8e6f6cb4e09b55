/*
 * Makes a tinted icon on a round background, purely as decoration: it lets mouse events through
 * and is hidden from screen readers.
 */
#include "features/library/shelves/CircledIcon.h"

#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"

QWidget* makeCircledIcon(const QString& imageName, int circleSide, DynamicColor iconColor,
                         DynamicColor circleColor)
{
    auto* icon = new TintedImageView(imageName, circleSide, iconColor);
    icon->setSurface({.background = circleColor, .cornerRadius = qreal(circleSide)});
    // A quarter of the side is left free on each edge, so a disc of 48 has margins of 12 and an
    // icon of 24.
    icon->setContentsMargins(QMargins() + circleSide / 4);
    icon->setFixedSize(circleSide, circleSide);
    icon->setAttribute(Qt::WA_TransparentForMouseEvents);
    setAccessibilityHidden(icon);
    return icon;
}
