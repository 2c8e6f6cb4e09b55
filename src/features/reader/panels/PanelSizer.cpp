/*
 * Turns mouse drags and arrow keys into signals with horizontal offsets, and never moves itself. A
 * drag reports its distance from the starting point, while each key step is relative to the last.
 * Holding a key makes the steps grow until it is released or the focus is lost.
 */
#include "features/reader/panels/PanelSizer.h"

#include "core/Colors.h"
#include "features/reader/panels/PanelWidths.h"
#include "ui/support/Accessibility.h"
#include "ui/support/HoverTracker.h"
#include "ui/support/KeyCapture.h"

#include <QMouseEvent>
#include <QPainter>

PanelSizer::PanelSizer(QWidget* parent) : QWidget(parent), m_hover(new HoverTracker(this))
{
    setAccessibleRole(this, QAccessible::Splitter);
    setMovable(false);
    connect(m_hover, &HoverTracker::hoverChanged, this, [this] { update(); });

    const auto* keys = new KeyCapture(this, KeyCapture::Arrows);
    connect(keys, &KeyCapture::repeated, this, [this](Qt::Key key) {
        accelerate();
        step(key);
    });
    // The increment is reset before the step, so letting go of a key adds just one pixel, however
    // fast it was moving.
    connect(keys, &KeyCapture::released, this, [this](Qt::Key key) {
        slowDown();
        step(key);
    });
}

// A fixed divider also leaves the tab order and is hidden from screen readers.
void PanelSizer::setMovable(bool movable)
{
    m_movable = movable;
    setFocusPolicy(movable ? Qt::TabFocus : Qt::NoFocus);
    setCursor(movable ? Qt::SplitHCursor : Qt::ArrowCursor);
    setAccessibilityHidden(this, !movable);
}

bool PanelSizer::event(QEvent* event)
{
    const auto pointer = [event] { return static_cast<QMouseEvent*>(event); };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        if (m_movable && pointer()->button() == Qt::LeftButton) {
            // Global, because the divider itself may move during the drag, which would shift local
            // coordinates under the pointer.
            m_dragOrigin = pointer()->globalPosition().toPoint().x();
            emit dragStarted();
        }
        // Consumed even when the divider is fixed, so that the press does not go on to the parent.
        return true;
    case QEvent::MouseMove:
        if (m_dragOrigin)
            emit dragged(pointer()->globalPosition().toPoint().x() - *m_dragOrigin);
        return true;
    case QEvent::MouseButtonRelease:
    // Hiding ends a drag too, as the release may then never arrive here.
    case QEvent::Hide:
        m_dragOrigin.reset();
        update();
        break;
    case QEvent::FocusOut:
        slowDown();
        break;
    default:
        break;
    }
    return QWidget::event(event);
}

void PanelSizer::paintEvent(QPaintEvent*)
{
    const bool lit = hasFocus() || (m_movable && (m_hover->isHovered() || m_dragOrigin));
    // The grab margins stay unpainted: a widget 5 wide shows a line of 1.
    QPainter(this).fillRect(rect().adjusted(grabMargin, 0, -grabMargin, 0),
                            lit ? Colors::splitterHoverColor : Colors::PaletteNavbarAndButtonsBackground);
}

void PanelSizer::step(Qt::Key key)
{
    if (key == Qt::Key_Left || key == Qt::Key_Right)
        emit stepped(key == Qt::Key_Left ? -m_increment : m_increment);
}

void PanelSizer::accelerate()
{
    // A running timer is left alone, since restarting it at each key repeat could keep it from
    // ever firing. The increment goes 1, 2, 4 and so on, up to the widest panel.
    if (!m_repeatTimer.isActive())
        m_repeatTimer.repeat(accelerationInterval,
                             [this] { m_increment = std::min(2 * m_increment, PanelWidths::maxPanelWidth); });
}

void PanelSizer::slowDown()
{
    m_repeatTimer.stop();
    m_increment = 1;
}
