/*
 * Turns keys into scroll bar steps, and leaves a key that means nothing to it unaccepted, so that
 * it can go on to the parent. Tab comes by way of `focusNextPrevChild`, not `keyPressEvent`.
 */
#include "ui/views/BasicScroller.h"

#include "ui/support/FocusRing.h"

#include <QKeyEvent>

BasicScroller::BasicScroller(Qt::Orientation orientation, QWidget* parent) : QScrollBar(orientation, parent)
{
    setFocusPolicy(Qt::TabFocus);
    FocusRing::of(this);
}

void BasicScroller::keyPressEvent(QKeyEvent* event)
{
    event->setAccepted(handleScrollKey(*event));
}

bool BasicScroller::focusNextPrevChild(bool next)
{
    if (!m_overridesTab)
        return QScrollBar::focusNextPrevChild(next);
    next ? emit tabPressed() : emit backTabPressed();
    // True tells Qt that Tab has been dealt with, so the focus stays here.
    return true;
}

bool BasicScroller::handleScrollKey(const QKeyEvent& event)
{
    constexpr int linesWithAlt = 4;
    const bool isVertical = orientation() == Qt::Vertical;
    const Qt::KeyboardModifiers modifiers = event.modifiers();
    if (isVertical && event.key() == Qt::Key_Space) {
        triggerAction(modifiers.testFlag(Qt::ShiftModifier) ? SliderPageStepSub : SliderPageStepAdd);
        return true;
    }

    const bool isBack = event.key() == (isVertical ? Qt::Key_Up : Qt::Key_Left);
    if (!isBack && event.key() != (isVertical ? Qt::Key_Down : Qt::Key_Right))
        return false;
    // In a right-to-left layout, a horizontal bar has its minimum on the right, so there Left
    // counts up and Right down.
    const int direction = isBack != (!isVertical && isRightToLeft()) ? -1 : 1;
    // `setValue` clamps to the range, so a step near an end stops at it. Ctrl together with Shift
    // or Alt is left unhandled.
    if (!modifiers.testFlag(Qt::ControlModifier))
        setValue(value()
                 + direction * singleStep() * (modifiers.testFlag(Qt::AltModifier) ? linesWithAlt : 1));
    else if (!modifiers.testAnyFlags(Qt::ShiftModifier | Qt::AltModifier))
        setValue(direction < 0 ? minimum() : maximum());
    else
        return false;
    return true;
}
