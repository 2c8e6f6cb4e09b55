/*
 * Keeps the state of one popup menu and its target rectangle, and tells a delegate when to hide,
 * show or dismiss it. Copies share that state, so a dismissal through one holds for all.
 */
#include "praxion/LXPopupMenuLocation.h"

LXPopupMenuLocation::LXPopupMenuLocation(QWidget* view, const QRect& targetRect)
    : m_state(std::make_shared<State>(State{.view = view, .targetRect = targetRect}))
{}

void LXPopupMenuLocation::setDelegate(const QObject* owner, LXMenuInteractionDelegate* delegate) const
{
    // The owner goes with the delegate, since the other methods test only the owner before they
    // call.
    m_state->owner = delegate ? owner : nullptr;
    m_state->delegate = delegate;
}

void LXPopupMenuLocation::popupWasDismissed() const
{
    m_state->isDismissed = true;
    m_state->isVisible = false;
}

void LXPopupMenuLocation::hideForInteraction() const
{
    if (std::exchange(m_state->isVisible, false) && m_state->owner)
        m_state->delegate->hideMenuForInteraction();
}

void LXPopupMenuLocation::showMovedBy(const QPoint& distance) const
{
    m_state->targetRect.translate(distance);
    if (m_state->isDismissed || !m_state->view)
        return;
    // Scrolled out of sight, the menu waits for its target to come back.
    m_state->isVisible = m_state->view->rect().intersects(m_state->targetRect);
    if (m_state->isVisible && m_state->owner)
        m_state->delegate->showMenuWithUpdatedTargetRect(m_state->targetRect);
}

void LXPopupMenuLocation::dismiss() const
{
    if (m_state->isDismissed)
        return;
    // Marked beforehand, so that a delegate calling back in here isn't told twice.
    popupWasDismissed();
    if (m_state->owner)
        m_state->delegate->dismissMenu();
}
