#include "ui/popups/PassPressOn.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

void passPressOn(QWidget& popup, const QMouseEvent& press)
{
    popup.setAttribute(Qt::WA_NoMouseReplay); // some desktops would pass the press on as well

    const QPointF onScreen = press.globalPosition();
    QWindow* window = QGuiApplication::topLevelAt(onScreen.toPoint()); // the player may lie over the reader
    if (!window)
        window = popup.parentWidget()->window()->windowHandle();
    auto* passedOn = new QMouseEvent(press.type(), window->mapFromGlobal(onScreen), onScreen, press.button(),
                                     press.buttons(), press.modifiers());
    passedOn->setTimestamp(press.timestamp()); // or a page would not count it into a double or triple click
    QCoreApplication::postEvent(window, passedOn);
}
