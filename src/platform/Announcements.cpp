#include "platform/Announcements.h"

#include "platform/AccessibilityEvents.h"
#include "platform/EventStream.h"

#include <QAccessibleWidget>
#include <QApplication>
#include <QWidget>

namespace {

/// Long enough for a busy screen reader to come and read the message.
constexpr auto announcementLifetime = 10s;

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

/// Not a dialog, unless there is nothing else: a screen reader would read its title and text again before
/// each message that appears in it.
QWidget* windowToSpeakIn()
{
    QWidget* window = QApplication::activeWindow();
    while (window && window->parentWidget() && window->parentWidget()->window()->isVisible())
        window = window->parentWidget()->window();
    if (window && window->isVisible() && window->windowType() == Qt::Window)
        return window;

    QWidgetList windows = QApplication::topLevelWidgets();
    windows.removeIf([](const QWidget* each) { return !each->isVisible(); });
    const auto main = std::ranges::find(windows, Qt::Window, &QWidget::windowType);
    return main == windows.end() ? windows.value(0) : *main;
}

QStringList& pendingMessages()
{
    static QStringList messages;
    return messages;
}

/// All at once, so that none overtakes one that still waits for a flood to end.
void showPending(int waitsLeft)
{
    if (waitsLeft > 0 && isScreenReaderFlooded()) {
        callAfter(floodWait, qApp, [=] { showPending(waitsLeft - 1); });
        return;
    }
    for (const QString& message : std::exchange(pendingMessages(), {})) {
        if (QWidget* window = windowToSpeakIn()) {
            QAccessible::installFactory(accessibleAnnouncement);
            (new Announcement(message, window))->show();
        }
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
    callSoon(qApp, [message] {
        pendingMessages().append(message);
        showPending(mostFloodWaits);
    });
}

Stream<QString> announcements()
{
    return announced();
}

#include "Announcements.moc"
