#include "platform/AccessibilityEvents.h"

#include "platform/TextAnswers.h"
#include "platform/Timer.h"

#include <QAccessible>
#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QMenu>
#include <QPointer>
#include <QWidget>

namespace {

/// More events than this, within the time, fill a screen reader's queue.
constexpr int floodSize = 30;
constexpr auto floodTime = 600ms;

QAccessible::Id lastFocused = 0;
QPointer<const QWidget> settledFocus;
bool cameWithItsWindow = false;
std::chrono::milliseconds burstStart{};
int burstSize = 0;

/// Once a page has shown for so long, its controls are told of, a few at a time.
constexpr auto shortestStay = 300ms;
constexpr int portion = 10;
constexpr auto portionPause = 100ms;

struct Appearance
{
    QPointer<QWidget> widget;
    QAccessible::Event type; ///< `ObjectShow` or `ObjectHide`.
};

QHash<const QWidget*, Appearance> untoldAppearances;
int pageChanges = 0;
std::chrono::milliseconds lastPageChange{};

/// The event's own id is 0 for all of the web engine's objects.
QAccessible::Id sourceOf(const QAccessibleEvent& event)
{
    QAccessibleInterface* source = event.accessibleInterface();
    return source ? QAccessible::uniqueId(source) : 0;
}

/// Building a screen names, ticks and fills hundreds of controls. In such a flood a screen reader falls
/// silent for seconds, or drops announcements; and it asks about each control anyway, once that is there.
bool hasBeenShown(const QWidget& widget)
{
    return widget.testAttribute(Qt::WA_WState_Created);
}

/// Qt tells even of a name that stays the same.
bool isNews(QWidget& widget, const char* key, const QString& text)
{
    if (!hasBeenShown(widget) || widget.property(key) == QVariant(text))
        return false;
    widget.setProperty(key, text);
    return true;
}

/// False too while the focus is on its way in or out.
bool hasSettledFocus(const QWidget& widget)
{
    const QWidget* owner = widget.focusProxy() ? widget.focusProxy() : &widget;
    return owner->hasFocus() && owner == settledFocus;
}

bool isWorthTelling(const QAccessibleEvent& event)
{
    auto* widget = qobject_cast<QWidget*>(event.object());
    switch (event.type()) {
    case QAccessible::TextCaretMoved:
    case QAccessible::TextSelectionChanged:
        // The web engine tells of a field's caret before its focus. A screen reader then moves there in
        // silence, and finds nothing new to say when the focus follows. A field that selects its text as it
        // is entered, and gives that up as it is left, would be read out twice.
        return widget ? hasSettledFocus(*widget) : sourceOf(event) == lastFocused;
    case QAccessible::TextInserted:
    case QAccessible::TextRemoved:
    case QAccessible::TextUpdated:
        return !widget || hasSettledFocus(*widget); // not what the program puts into a field
    case QAccessible::Focus:
        // The web engine names its page last, after the control in it that Tab has reached.
        if (!widget)
            return !event.accessibleInterface() || event.accessibleInterface()->state().focused;
        // The window is activated anew as a menu opens, and its focus would be told of after the menu's item.
        if (event.child() < 0 && qobject_cast<QMenu*>(QApplication::activePopupWidget()))
            return false;
        // What is about to change says so once it has.
        if (event.accessibleInterface() && event.accessibleInterface()->state().busy)
            return false;
        // A widget that hands the focus to a child at once would be told of last.
        return widget->hasFocus() || event.child() >= 0 || !widget->isAncestorOf(QApplication::focusWidget());
    case QAccessible::NameChanged:
        // Without a name of its own, a widget goes by its text.
        return !widget
               || isNews(*widget, "toldName",
                         widget->accessibleName() + widget->property("text").toString()
                             + widget->windowTitle());
    case QAccessible::DescriptionChanged:
        return !widget || isNews(*widget, "toldDescription", widget->accessibleDescription());
    case QAccessible::StateChanged:
    case QAccessible::ValueChanged:
    case QAccessible::Selection:
        return !widget || hasBeenShown(*widget);
    default:
        return true;
    }
}

/// When a window comes back, the web engine names no control of its page, though one has the focus.
QAccessibleInterface* controlReturnedTo(const QAccessibleEvent& event)
{
    const bool isPage =
        event.type() == QAccessible::Focus && event.object() && event.object()->inherits("QQuickWidget");
    return isPage && cameWithItsWindow ? event.accessibleInterface()->focusChild() : nullptr;
}

/// Qt tells that a widget is showing, but not that it is visible. A screen reader that once met it hidden
/// would leave it out of a review of the screen from then on, as with every tab that is returned to.
void tellVisible(const QAccessibleEvent& event)
{
    QDBusMessage change =
        QDBusMessage::createSignal(QString("/org/a11y/atspi/accessible/%1").arg(sourceOf(event)),
                                   "org.a11y.atspi.Event.Object", "StateChanged");
    change << "visible" << 1 << 0 << QVariant::fromValue(QDBusVariant(0)) << QVariantMap();
    QDBusConnection("a11y").send(change); // Qt's own, by which a screen reader knows the program
}

void passOn(QAccessibleEvent* event);

void tell(QAccessibleEvent* event)
{
    if (const auto now = Scheduler::current().now(); now - burstStart > floodTime) {
        burstStart = now;
        burstSize = 0;
    }
    ++burstSize;

    // With no handler in place, Qt hands the event to the desktop.
    QAccessible::installUpdateHandler(nullptr);
    QAccessible::updateAccessibility(event);
    QAccessible::installUpdateHandler(passOn);
    if (event->type() == QAccessible::ObjectShow)
        tellVisible(*event);
}

void tellOfAppearance(const QWidget* widget)
{
    const Appearance appearance = untoldAppearances.take(widget);
    if (!appearance.widget)
        return;
    QAccessibleEvent event(appearance.widget, appearance.type);
    tell(&event);
}

void tellOfSomeAppearances()
{
    if (Scheduler::current().now() - lastPageChange >= shortestStay) {
        for (int told = 0; told < portion && !untoldAppearances.isEmpty(); ++told)
            tellOfAppearance(untoldAppearances.begin().key());
    }
    if (!untoldAppearances.isEmpty())
        callAfter(portionPause, qApp, tellOfSomeAppearances);
}

/// Answers false for an appearance that is to be told of at once. One that undoes an untold one is no news.
bool isLeftForLater(const QAccessibleEvent& event)
{
    const QAccessible::Event type = event.type();
    auto* widget = qobject_cast<QWidget*>(event.object());
    if (!widget || (type != QAccessible::ObjectShow && type != QAccessible::ObjectHide))
        return false;
    if (const Appearance former = untoldAppearances.take(widget); former.widget && former.type != type)
        return true;
    if (pageChanges == 0)
        return false;
    if (untoldAppearances.isEmpty())
        callAfter(portionPause, qApp, tellOfSomeAppearances);
    untoldAppearances.insert(widget, {widget, type});
    return true;
}

void passOn(QAccessibleEvent* event)
{
    if (!QAccessible::isActive())
        return;
    static bool standsBeforeBridge = false;
    standsBeforeBridge = standsBeforeBridge || TextAnswers::standBeforeBridge(QDBusConnection("a11y"));
    if (!isWorthTelling(*event) || isLeftForLater(*event))
        return;
    if (QAccessibleInterface* control = controlReturnedTo(*event)) {
        QAccessibleEvent focus(control, QAccessible::Focus);
        return passOn(&focus);
    }
    if (event->type() == QAccessible::Focus) {
        lastFocused = sourceOf(*event);
        for (const QWidget* way = QApplication::focusWidget(); way; way = way->parentWidget())
            tellOfAppearance(way);
    }
    tell(event);
}

} // namespace

void filterAccessibilityEvents()
{
    QObject::connect(qApp, &QApplication::focusChanged, qApp, [](const QWidget* old, const QWidget* now) {
        settledFocus = now;
        cameWithItsWindow = now && (!old || old->window() != now->window());
    });
    QAccessible::installUpdateHandler(passOn);
}

bool isScreenReaderFlooded()
{
    return burstSize > floodSize && Scheduler::current().now() - burstStart <= floodTime;
}

PageChange::PageChange()
{
    ++pageChanges;
    lastPageChange = Scheduler::current().now();
}

PageChange::~PageChange()
{
    --pageChanges;
}
