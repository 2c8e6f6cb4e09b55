/*
 * Gives key events that are meant for a blocked window to the modal one, before Qt dispatches
 * them.
 */
#include "ui/sheets/BlockedKeys.h"

// No public event tells of the keys that come to a blocked window.
#include <QtGui/private/qguiapplication_p.h>
#include <QtGui/qpa/qwindowsysteminterface_p.h>

namespace {

class BlockedKeys : public QWindowSystemEventHandler
{
public:
    BlockedKeys() { QWindowSystemInterfacePrivate::installWindowSystemEventHandler(this); }

    bool sendEvent(QWindowSystemInterfacePrivate::WindowSystemEvent* event) override
    {
        if (event->type == QWindowSystemInterfacePrivate::Key) {
            auto* key = static_cast<QWindowSystemInterfacePrivate::KeyEvent*>(event);
            if (key->window && QGuiApplicationPrivate::instance()->isWindowBlocked(key->window))
                key->window = QGuiApplication::modalWindow();
        }
        // Only the target has changed, so a redirected key takes Qt's usual way from here, like
        // any other event.
        return QWindowSystemEventHandler::sendEvent(event);
    }
};

} // namespace

void leadBlockedKeysToSheets()
{
    // Made and installed on the first call. Further calls add no second handler.
    static BlockedKeys keys;
}
