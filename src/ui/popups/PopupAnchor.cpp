/*
 * Puts a popup into the accessible tree by way of a one-pixel widget that shares its parent and
 * whose accessible interface reports the popup's own interface as its child. The constructor
 * installs the factory that makes this interface, then shows the widget.
 */
#include "ui/popups/PopupAnchor.h"

#include <QAccessibleWidget>

namespace {

class AccessibleAnchor : public QAccessibleWidget
{
public:
    explicit AccessibleAnchor(PopupAnchor* anchor) : QAccessibleWidget(anchor, QAccessible::Client) {}

    int childCount() const override { return child(0) ? 1 : 0; }
    int indexOfChild(const QAccessibleInterface* other) const override
    {
        return other && other == child(0) ? 0 : -1;
    }

    // Gives null once the popup is gone, and the two methods above then report no child.
    QAccessibleInterface* child(int index) const override
    {
        const auto* anchor = qobject_cast<PopupAnchor*>(object());
        return anchor && index == 0 ? QAccessible::queryAccessibleInterface(anchor->popup()) : nullptr;
    }
};

QAccessibleInterface* makeInterface(const QString&, QObject* object)
{
    auto* anchor = qobject_cast<PopupAnchor*>(object);
    return anchor ? new AccessibleAnchor(anchor) : nullptr;
}

} // namespace

PopupAnchor::PopupAnchor(QWidget* popup) : QWidget(popup->parentWidget()), m_popup(popup)
{
    QAccessible::installFactory(makeInterface);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    resize(1, 1);
    show();
    connect(popup, &QObject::destroyed, this, &QObject::deleteLater);
}
