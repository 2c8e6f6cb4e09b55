/*
 * Moves the focus between panes on F6. Each step gathers the panes afresh, reduces them to stops
 * in Tab order, finds the stop around the present focus and goes to the next one. Panes that
 * appear, vanish or move therefore need no registration. Only the confining panel and the floating
 * pane are remembered, by pointers that become null when those widgets are destroyed.
 */
#include "ui/support/RotorHandler.h"

#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"

#include <QApplication>
#include <QShortcut>

namespace {

struct Stop
{
    QWidget* pane;
    QWidget* target;
};

/// Where a pane is entered: where it sends the focus itself, or else at its first control.
QWidget* entranceOf(QWidget* pane)
{
    if (!pane->focusProxy()) {
        QWidget* control = firstFocusableIn(pane);
        return control ? control : pane;
    }
    // A proxy may have a proxy of its own, and the last in the line gets the focus.
    while (pane->focusProxy())
        pane = pane->focusProxy();
    return pane;
}

/// In the order of Tab. Panes that would focus the same control are one stop, or F6 could get stuck between
/// them.
QList<Stop> stopsAt(const QList<QWidget*>& panes, QWidget* window)
{
    QHash<QWidget*, QWidget*> paneOf;
    for (QWidget* pane : panes) {
        if (!pane->isVisible() || !pane->isEnabled())
            continue;
        // Where several panes share a target, the first in `panes` keeps it.
        if (QWidget* target = entranceOf(pane); !paneOf.contains(target))
            paneOf.insert(target, pane);
    }
    QList<Stop> stops;
    QWidget* widget = window;
    // The focus chain is a ring through the widgets of one window, so the walk ends where it
    // began. A target outside that window is not met and makes no stop.
    do {
        if (QWidget* pane = paneOf.value(widget))
            stops << Stop{pane, widget};
        widget = widget->nextInFocusChain();
    } while (widget != window);
    return stops;
}

// Climbs from the focused widget, so of nested panes the innermost wins. Gives -1 if nothing has
// the focus or it lies outside all stops.
qsizetype stopAround(const QList<Stop>& stops, const QWidget* focused)
{
    for (const QWidget* widget = focused; widget; widget = widget->parentWidget()) {
        for (qsizetype i = 0; i < stops.size(); ++i) {
            if (stops[i].target == widget || stops[i].pane == widget)
                return i;
        }
    }
    return -1;
}

} // namespace

RotorHandler::RotorHandler(QWidget* view) : QObject(view), m_view(view)
{
    takeKeysIn(view);
}

RotorHandler* RotorHandler::around(const QWidget* view)
{
    for (; view; view = view->parentWidget()) {
        if (auto* rotors = view->findChild<RotorHandler*>(QString(), Qt::FindDirectChildrenOnly))
            return rotors;
    }
    return nullptr;
}

void RotorHandler::addFloating(QWidget* pane)
{
    m_floating = pane;
    takeKeysIn(pane);
}

void RotorHandler::takeKeysIn(QWidget* view)
{
    // A `QShortcut` by default works only while its parent's window is active, which is why a
    // floating pane gets its own pair.
    new QShortcut(Qt::Key_F6, view, this, [this] { step(Direction::Next); });
    new QShortcut(Qt::SHIFT | Qt::Key_F6, view, this, [this] { step(Direction::Previous); });
}

void RotorHandler::step(Direction direction)
{
    QWidget* window = m_view->window();
    QList<Stop> stops = stopsAt(panes(), window);
    // Added by hand, as the focus chain of the main window does not reach it. An open panel shuts
    // it out.
    if (m_floating && m_floating->isVisible() && !m_panel)
        stops << Stop{m_floating, entranceOf(m_floating)};
    if (stops.isEmpty())
        return;
    if (direction == Direction::Previous)
        std::ranges::reverse(stops);
    const qsizetype current = stopAround(stops, QApplication::focusWidget());
    // From the last of three stops, (2 + 1) % 3 leads back to 0. With no current stop, -1 + 1 also
    // gives 0: the first stop, or the last one when the list is reversed.
    QWidget* target = stops[(current + 1) % stops.size()].target;
    // The target may be in the floating window, which must be active for the focus to take effect
    // there.
    target->activateWindow();
    target->setFocus(Qt::TabFocusReason);
}

QList<QWidget*> RotorHandler::panes() const
{
    if (m_panel)
        return {m_panel};
    QList<QWidget*> found = m_view->findChildren<QWidget*>();
    // `findChildren` also finds widgets in windows that belong to the view, such as dialogs; those
    // are left out.
    found.removeIf([this](QWidget* widget) {
        return widget->window() != m_view->window() || accessibleRole(widget) != QAccessible::Pane;
    });
    return found;
}
