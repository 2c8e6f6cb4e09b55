/*
 * Drives the interface as a user would: finds visible widgets by their spoken name and sends them
 * clicks, keys, composed text and hover events. Searches start from one list of visible widgets,
 * while keys go to whatever Qt would give the keyboard to. Most of the input helpers drain events
 * before they return, so a test can check the result straight away. A window should be activated
 * first, since keys and composed text need a focus target.
 */
#include "ui/support/Driving.h"

#include "core/Theme.h"
#include "platform/Appearance.h"
#include "platform/Composition.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"

#include <QApplication>
#include <QDir>
#include <QTest>
#include <gtest/gtest.h>

namespace {

QList<QWidget*> visibleWidgets(QWidget* root)
{
    QList<QWidget*> widgets;
    for (QWidget* top : root ? QList{root} : QApplication::topLevelWidgets()) {
        // Without a root, a dialog that has a parent is skipped here because findChildren() on the
        // parent's side already returns it; otherwise it would be listed twice.
        if (root || !top->parentWidget())
            widgets << top << top->findChildren<QWidget*>();
    }
    // Visibility relative to the root lets a search work inside a root that is itself hidden.
    widgets.removeIf(
        [root](QWidget* widget) { return root ? !widget->isVisibleTo(root) : !widget->isVisible(); });
    return widgets;
}

// An open popup comes before the focus widget, as it does in Qt. The result is null when no window
// is active.
QWidget* keyboardTarget()
{
    if (QWidget* popup = QApplication::activePopupWidget())
        return popup->focusWidget() ? popup->focusWidget() : popup;
    return QApplication::focusWidget() ? QApplication::focusWidget() : QApplication::activeWindow();
}

void sendMouse(QWidget* widget, QEvent::Type type)
{
    const QPointF position = QRectF(widget->rect()).center();
    // Qt reports the buttons still held after the event, so a release carries none.
    const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(type, position, widget->mapToGlobal(position), Qt::LeftButton, held, Qt::NoModifier);
    QApplication::sendEvent(widget, &event);
}

} // namespace

void showAndActivate(QWidget& window)
{
    installTheme();
    Composition::follow();
    window.show();
    window.activateWindow();
    ASSERT_TRUE(waitUntil([&] { return window.isActiveWindow(); }));
    drainEvents();
}

QList<QWidget*> widgetsNamed(const QString& name, QWidget* root)
{
    QList<QWidget*> controls;
    QList<QWidget*> others;
    for (QWidget* widget : visibleWidgets(root)) {
        // Widgets that can take focus go first, so a button comes before a label of the same name.
        if (spokenName(widget) == name)
            (widget->focusPolicy() == Qt::NoFocus ? others : controls) << widget;
    }
    return controls + others;
}

QStringList visibleNames(QWidget* root)
{
    QStringList names;
    for (QWidget* widget : visibleWidgets(root))
        names << spokenName(widget);
    names.removeAll(QString());
    return names;
}

void click(QWidget* widget)
{
    QObject waiter;
    bool isPending = false;
    // The click may be counted by the widget or by an ancestor that handles it, so the whole
    // parent chain is watched. The connections end with waiter on return.
    for (QWidget* receiver = widget; receiver; receiver = receiver->parentWidget()) {
        if (auto* counted = receiver->findChild<CountedClick*>(QString(), Qt::FindDirectChildrenOnly))
            QObject::connect(counted, &CountedClick::pending, &waiter, [&] { isPending = true; });
    }
    QTest::mouseClick(widget, Qt::LeftButton);

    // Waits just when a counted click is pending. Manual time jumps by the interval; real time
    // waits a tenth longer, for example 440 ms for 400.
    if (auto* manual = dynamic_cast<ManualScheduler*>(&Scheduler::current()); manual && isPending)
        manual->advance(CountedClick::interval());
    else if (isPending)
        await(delay(CountedClick::interval() * 11 / 10)); // coarse timers may run a little late
    drainEvents();
}

void click(const QString& name, QWidget* root)
{
    click(findNamed(name, root));
}

void doubleClick(QWidget* widget)
{
    // A handler may delete the widget midway; the remaining events are then dropped.
    const QPointer<QWidget> alive = widget;
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick,
                            QEvent::MouseButtonRelease}) {
        if (alive)
            sendMouse(widget, type);
    }
    drainEvents();
}

void pressKey(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    ASSERT_TRUE(keyboardTarget()) << "No window is active";
    // Printable keys carry lower-case text, so Key_A gives "a", while Key_Return gives none.
    const QString text =
        key >= Qt::Key_Space && key <= Qt::Key_AsciiTilde ? QString(QChar(key).toLower()) : QString();
    QTest::simulateEvent(keyboardTarget(), true, key, modifiers, text, false);
    // Looked up again, because the press may have closed a window or moved the focus.
    if (QWidget* target = keyboardTarget())
        QTest::simulateEvent(target, false, key, modifiers, text, false);
    drainEvents();
}

void compose(const QString& composed, const QString& written)
{
    ASSERT_TRUE(QGuiApplication::focusObject()) << "No window is active";
    // One event carries both the text still being composed and the text to insert.
    QInputMethodEvent event(composed, {});
    event.setCommitString(written);
    QApplication::sendEvent(QGuiApplication::focusObject(), &event);
    drainEvents();
}

void hover(QWidget* widget, bool inside)
{
    const QPointF centre = QRectF(widget->rect()).center();
    QEnterEvent enter(centre, centre, widget->mapToGlobal(centre));
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(widget, inside ? &enter : &leave);
}

QString focusedName()
{
    return QApplication::focusWidget() ? spokenName(QApplication::focusWidget()) : QString();
}

void saveSnapshots(QWidget& widget, const QString& name)
{
    // Does nothing unless the variable names a folder. The name "sheet" gives sheet-light.png and
    // then sheet-dark.png.
    const QString folder = qEnvironmentVariable("PELLORA_SNAPSHOTS");
    if (folder.isEmpty())
        return;
    Appearance& appearance = Appearance::shared();
    const auto before = appearance.preference();
    for (const bool dark : {false, true}) {
        appearance.setPreference(dark ? Appearance::Preference::Dark : Appearance::Preference::Light);
        drainEvents();
        widget.grab().save(QDir(folder).filePath(name + (dark ? "-dark.png" : "-light.png")));
    }
    // The appearance is shared, so the old preference is put back for later tests.
    appearance.setPreference(before);
}
