#pragma once

#include <QMargins>

class QPainter;
class QRect;

/// The shadow under a card of the margin. A graphics effect on each of hundreds would be too slow to scroll.
namespace CardShadow {

inline constexpr QMargins reach{8, 8, 8, 8};

void paint(QPainter& painter, const QRect& card, bool isLifted = false);

} // namespace CardShadow
