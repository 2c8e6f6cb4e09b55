/*
 * Runs the bar that is dragged, or moved with the arrow keys, to size a panel. It changes no width
 * itself: it emits the distance dragged or the step wanted, and its listeners do the rest. A drag
 * lasts as long as m_dragOrigin has a value, and a held key takes growing steps until slowDown()
 * resets them.
 */
#include "features/splitview/PanelSizer.h"

#include "core/Colors.h"
#include "features/splitview/PanelWidths.h"
#include "ui/controls/Accessibility.h"

#include <QMouseEvent>
#include <QPainter>

PanelSizer::PanelSizer(QWidget* parent) : BasicView(parent)
{
    setUseBasicFocusMe(false);
    setOverrideArrowHandling(true);
    setAccessibleRole(this, QAccessible::Splitter);
    setMovable(false);

    connect(this, &BasicView::leftArrowPressed, this, [this](bool repeating) { step(-1, repeating); });
    connect(this, &BasicView::rightArrowPressed, this, [this](bool repeating) { step(1, repeating); });
    connect(this, &BasicView::enteredTrackingArea, this, qOverload<>(&QWidget::update));
    connect(this, &BasicView::leftTrackingArea, this, qOverload<>(&QWidget::update));
    connect(this, &BasicView::focusChange, this, [this] {
        slowDown();
        update();
    });
}

void PanelSizer::setMovable(bool movable)
{
    m_movable = movable;
    setFocusPolicy(movable ? Qt::TabFocus : Qt::NoFocus);
    setCursor(movable ? Qt::SplitHCursor : Qt::ArrowCursor);
    setAccessibilityHidden(this, !movable);
}

bool PanelSizer::event(QEvent* event)
{
    // The cast holds only for mouse events, so it is put off until a case that has one calls it.
    const auto pointer = [event] { return static_cast<QMouseEvent*>(event); };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (m_movable && pointer()->button() == Qt::LeftButton) {
            // Taken on the screen, because the bar may move along under the pointer. Distances
            // count from this origin, not from the last move: from 500, positions 520 and 530 give
            // 20 and 30.
            m_dragOrigin = pointer()->globalPosition().toPoint().x();
            emit dragStarted();
        }
        return true;
    case QEvent::MouseMove:
        if (m_dragOrigin)
            emit dragged(pointer()->globalPosition().toPoint().x() - *m_dragOrigin);
        return true;
    case QEvent::MouseButtonRelease:
    // A bar hidden in mid-drag may never see the release, so hiding ends the drag as well.
    case QEvent::Hide:
        m_dragOrigin.reset();
        update();
        break;
    default:
        break;
    }
    return BasicView::event(event);
}

void PanelSizer::paintEvent(QPaintEvent*)
{
    // The drag counts as well as hovering, so the bar stays lit when the pointer runs ahead of it.
    const bool lit = hasFocus() || (m_movable && (isHovered() || m_dragOrigin));
    QPainter(this).fillRect(rect().adjusted(grabMargin, 0, -grabMargin, 0),
                            lit ? litColor : Colors::PaletteNavbarAndButtonsBackground);
}

void PanelSizer::step(int direction, bool repeating)
{
    if (!repeating)
        slowDown();
    else if (!m_repeatTimer.isActive())
        m_repeatTimer.repeat(accelerationInterval,
                             [this] { m_increment = std::min(2 * m_increment, PanelWidths::maxPanelWidth); });
    emit stepped(direction * m_increment);
}

void PanelSizer::slowDown()
{
    m_repeatTimer.stop();
    m_increment = 1;
}
