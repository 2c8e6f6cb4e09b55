#include "platform/Announcements.h"

#include "platform/AccessibilityEvents.h"
#include "platform/EventStream.h"

#include <QAccessibleWidget>
#include <QApplication>
#include <QWidget>

namespace {

/// Long enough for a busy screen reader to come and read the message.
constexpr auto announcementLifetime = 3s;

/// A message waits for a flood of events to end, but not for ever.
constexpr auto floodWait = 200ms;
constexpr int mostFloodWaits = 6;

/// Qt 6.4 has no announcement event, but screen readers speak a notification when it appears. This
/// one paints nothing.
class Announcement : public QWidget
{
    Q_OBJECT

public:
    Announcement(const QString& message, QWidget* window) : QWidget(window)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setFixedSize(1, 1);
        setAccessibleName(message);
        callAfter(announcementLifetime, this, [this] { deleteLater(); });
    }
};

QAccessibleInterface* accessibleAnnouncement(const QString&, QObject* object)
{
    // The web engine's objects come by here too, and carry no C++ type information.
    auto* announcement = qobject_cast<Announcement*>(object);
    return announcement ? new QAccessibleWidget(announcement, QAccessible::Notification) : nullptr;
}

QWidget* frontWindow()
{
    if (QWidget* active = QApplication::activeWindow(); active && active->isVisible())
        return active;
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto visible = std::ranges::find_if(windows, &QWidget::isVisible);
    return visible == windows.end() ? nullptr : *visible;
}

/// A screen reader would read a dialog's title and text again before each message that appears in it.
QWidget* outermost(QWidget* window)
{
    while (window->parentWidget() && window->parentWidget()->window()->isVisible())
        window = window->parentWidget()->window();
    return window;
}

void show(const QString& message, int waitsLeft)
{
    if (waitsLeft > 0 && isScreenReaderFlooded()) {
        callAfter(floodWait, qApp, [=] { show(message, waitsLeft - 1); });
    } else if (QWidget* window = frontWindow()) {
        QAccessible::installFactory(accessibleAnnouncement);
        (new Announcement(message, outermost(window)))->show();
    }
}

EventStream<QString>& announced()
{
    static EventStream<QString> stream;
    return stream;
}

} // namespace

void announceForAccessibility(const QString& message)
{
    announced().send(message);
    if (!QAccessible::isActive() || message.isEmpty())
        return;

    // A turn later, so that the message follows the focus change that often comes with it.
    callSoon(qApp, [message] { show(message, mostFloodWaits); });
}

Stream<QString> announcements()
{
    return announced();
}

#include "Announcements.moc"
