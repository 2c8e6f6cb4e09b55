#include "ui/popups/PassPressOn.h"

#include "platform/ApplicationFilter.h"
#include "ui/popups/Popup.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPointer>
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

void postTo(QWindow& window, const QMouseEvent& event)
{
    const auto send = [&window, type = event.type(), onScreen = event.globalPosition(),
                       button = event.button(), buttons = event.buttons(), modifiers = event.modifiers(),
                       time = event.timestamp()] {
        QMouseEvent copy(type, window.mapFromGlobal(onScreen), onScreen, button, buttons, modifiers);
        copy.setTimestamp(time); // or a page would not count it into a double or triple click
        QCoreApplication::sendEvent(&window, &copy);
    };
    // Not made before it is sent: a mouse event that waits takes over the place of the next one.
    QMetaObject::invokeMethod(&window, send, Qt::QueuedConnection);
}

/// Sends the release after the press that was posted. That of a quick tap arrives before it, or at the popup,
/// which is kept until then. Without it, a slider would follow the pointer with no button down.
class ReleaseRelay : public QObject
{
public:
    ReleaseRelay(QWindow& window, QWidget& popup) : QObject(&window), m_window(window), m_popup(&popup)
    {
        window.installEventFilter(this);
        popup.installEventFilter(this);
        popup.window()->windowHandle()->installEventFilter(this);
    }

    ~ReleaseRelay() override
    {
        if (m_popup && m_keepsPopup)
            m_popup->deleteLater();
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::DeferredDelete && watched == m_popup)
            return m_keepsPopup = true;
        const bool isRelease = event->type() == QEvent::MouseButtonRelease;
        if (!event->spontaneous() || !(isRelease || event->type() == QEvent::MouseButtonPress))
            return false;
        if (isRelease)
            postTo(m_window, static_cast<const QMouseEvent&>(*event));
        deleteLater();
        return isRelease;
    }

private:
    QWindow& m_window;
    const QPointer<QWidget> m_popup;
    bool m_keepsPopup = false;
};

} // namespace

void letQtsPopupsPassPressesOn()
{
    filterApplicationEvents<PopupWatch>();
}

void passPressOn(QWidget& popup, const QMouseEvent& press)
{
    popup.setAttribute(Qt::WA_NoMouseReplay); // some desktops would pass the press on as well

    // The player may lie over the reader.
    QWindow* window = QGuiApplication::topLevelAt(press.globalPosition().toPoint());
    if (!window)
        window = popup.parentWidget()->window()->windowHandle();
    postTo(*window, press);
    new ReleaseRelay(*window, popup);
}
