#pragma once

#include <QRect>

class QWidget;

/// On Wayland a program can neither place its windows nor insist on bringing one forward. The compositor
/// does both for one that appears.
bool isPlacedByCompositor();

/// The usable area of the screen that shows `view`, or of the primary screen. Empty without a screen.
QRect mainScreenRect(const QWidget* view = nullptr);

/// `rect`, shrunk and moved as little as it takes to lie within `screen`. An empty screen changes nothing.
QRect fitRectOnMainScreen(QRect rect, const QRect& screen = mainScreenRect());

struct FittedRect
{
    QRect rect;
    bool keptSide = true; ///< false when the rectangle had to go to the left
};

/// The same, but a rectangle that sticks out on the right is put to the left of `alternativeX`.
FittedRect fitRectOnMainScreenLeftOf(QRect rect, int alternativeX, const QRect& screen = mainScreenRect());
