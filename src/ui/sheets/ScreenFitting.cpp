/*
 * Finds the usable area of a screen and fits rectangles into it, by shrinking them first and then
 * moving them.
 */
#include "ui/sheets/ScreenFitting.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

bool isPlacedByCompositor()
{
    return QGuiApplication::platformName().startsWith("wayland");
}

QRect mainScreenRect(const QWidget* view)
{
    const QScreen* screen = view ? view->screen() : QGuiApplication::primaryScreen();
    return screen ? screen->availableGeometry() : QRect();
}

QRect fitRectOnMainScreen(QRect rect, const QRect& screen)
{
    if (screen.isEmpty())
        return rect;
    // `std::clamp` needs a lower bound that isn't above the upper one, so the size is cut first.
    // On a screen 1000 wide from x = 0, a rectangle 300 wide at 900 moves to 700.
    rect.setSize(rect.size().boundedTo(screen.size()));
    rect.moveTo(std::clamp(rect.x(), screen.x(), screen.x() + screen.width() - rect.width()),
                std::clamp(rect.y(), screen.y(), screen.y() + screen.height() - rect.height()));
    return rect;
}

FittedRect fitRectOnMainScreenLeftOf(QRect rect, int alternativeX, const QRect& screen)
{
    // One that starts left of the screen keeps its side, however wide it is.
    const bool sticksOut = !screen.isEmpty() && rect.left() >= screen.left() && rect.right() > screen.right();
    if (sticksOut)
        rect.moveLeft(alternativeX - rect.width());
    return {fitRectOnMainScreen(rect, screen), !sticksOut};
}
