/*
 * Publishes changes of the active state, and narrows them to signals for one state.
 */
#include "state/RxViewModel.h"

void RxViewModel::setActive(bool active)
{
    if (active != m_active.value())
        m_active.set(active);
}

Stream<> RxViewModel::became(bool state) const
{
    return m_active.filter([state](bool active) { return active == state; }).map([](bool) {
        return Nothing();
    });
}
