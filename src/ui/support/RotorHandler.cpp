#include "ui/support/RotorHandler.h"

#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"

#include <QShortcut>

namespace {

struct Stop
{
    QWidget* landmark;
    QWidget* target;
};

/// In the order of Tab. Landmarks that would focus the same control are one stop, or F6 could get stuck
/// between them.
QList<Stop> stopsAt(const QList<QWidget*>& landmarks, QWidget* window)
{
    QHash<QWidget*, QWidget*> landmarkOf;
    for (QWidget* landmark : landmarks) {
        if (!landmark->isVisible() || !landmark->isEnabled())
            continue;
        QWidget* control = firstFocusableIn(landmark);
        if (QWidget* target = control ? control : landmark; !landmarkOf.contains(target))
            landmarkOf.insert(target, landmark);
    }
    QList<Stop> stops;
    QWidget* widget = window;
    do {
        if (QWidget* landmark = landmarkOf.value(widget))
            stops << Stop{landmark, widget};
        widget = widget->nextInFocusChain();
    } while (widget != window);
    return stops;
}

qsizetype stopAround(const QList<Stop>& stops, const QWidget* focused)
{
    for (const QWidget* widget = focused; widget; widget = widget->parentWidget()) {
        for (qsizetype i = 0; i < stops.size(); ++i) {
            if (stops[i].target == widget || stops[i].landmark == widget)
                return i;
        }
    }
    return -1;
}

} // namespace

RotorHandler::~RotorHandler()
{
    delete m_next;
    delete m_previous;
}

void RotorHandler::installRotors(QWidget* window)
{
    m_stack.resize(1);
    m_stack.front().removeAll();
    if (!window)
        return;

    delete m_next;
    delete m_previous;
    m_window = window;
    m_next = new QShortcut(Qt::Key_F6, window, this, [this] { step(RotorSearch::Next); });
    m_previous = new QShortcut(Qt::SHIFT | Qt::Key_F6, window, this, [this] { step(RotorSearch::Previous); });
}

void RotorHandler::pushItemGroup()
{
    m_stack.emplace_back();
}

void RotorHandler::popToBottomGroup()
{
    if (!m_stack.empty())
        m_stack.resize(1);
}

RotorItemGroup* RotorHandler::topGroup()
{
    return m_stack.empty() ? nullptr : &m_stack.back();
}

QWidget* RotorHandler::itemResult(Rotor rotor, const RotorSearch& search)
{
    return topGroup() ? topGroup()->itemResult(rotor, search) : nullptr;
}

void RotorHandler::step(RotorSearch::Direction direction)
{
    if (!m_window)
        return;
    QList<Stop> stops = stopsAt(landmarks(), m_window->window());
    if (stops.isEmpty())
        return;
    if (direction == RotorSearch::Previous)
        std::ranges::reverse(stops);
    const qsizetype current = stopAround(stops, m_window->window()->focusWidget());
    stops[(current + 1) % stops.size()].target->setFocus(Qt::TabFocusReason);
}

QList<QWidget*> RotorHandler::landmarks()
{
    QList<QWidget*> found;
    for (const Rotor rotor : {Rotor::Heading, Rotor::Landmark, Rotor::TextField, Rotor::Link, Rotor::Buttons})
        found << topGroup()->items(rotor);
    if (!found.isEmpty())
        return found;

    found = m_window->findChildren<QWidget*>();
    found.removeIf([this](QWidget* widget) {
        return !widget->isVisible() || widget->window() != m_window->window()
               || accessibleRole(widget) != QAccessible::Pane;
    });
    return found;
}
