#include "ui/popups/PassPressOn.h"

#include "platform/ApplicationFilter.h"
#include "ui/popups/Popup.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

namespace {

class PopupWatch : public QObject
{
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        auto* popup = event->type() == QEvent::MouseButtonPress ? qobject_cast<QWidget*>(watched) : nullptr;
        if (!popup || popup->windowType() != Qt::Popup || qobject_cast<Popup*>(popup))
            return false;
        const auto& press = static_cast<const QMouseEvent&>(*event);
        const QWidget* hit = QApplication::widgetAt(press.globalPosition().toPoint());
        // What has opened it would do so again, and a menu sees to the others that are open by itself.
        if (hit && hit != popup->parentWidget() && !popup->isAncestorOf(hit)
            && !qobject_cast<const QMenu*>(hit) && !qobject_cast<const QMenuBar*>(hit))
            passPressOn(*popup, press);
        return false;
    }
};

} // namespace

void letQtsPopupsPassPressesOn()
{
    filterApplicationEvents<PopupWatch>();
}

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
