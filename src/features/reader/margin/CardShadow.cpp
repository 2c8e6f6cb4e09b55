/*
 * Layers four faint rounded rectangles, each a pixel wider on every side, so the shadow thins
 * outwards.
 */
#include "features/reader/margin/CardShadow.h"

#include "features/reader/panels/MarginCard.h"

#include <QPainter>

void CardShadow::paint(QPainter& painter, const QRect& card, bool isLifted)
{
    Surface layer{.background = DynamicColor::opaque(0x000000).withAlpha(isLifted ? 0.06 : 0.035)};
    // A lifted shadow reaches 3 + 4 = 7 below the card, within the 8 of reach.
    const QRectF cast = card.translated(0, isLifted ? 3 : 1);
    for (int spread = 1; spread <= 4; ++spread) {
        layer.cornerRadius = MarginCard::cornerRadius + spread;
        layer.paint(painter, cast.adjusted(-spread, -spread, spread, spread));
    }
}
