/*
 * Clean-ups and subscriptions are moved out of their member before they run, so a callback that
 * cancels or clears again finds an empty list.
 */
#include "platform/Subscription.h"

#include <utility>

void Subscription::cancel() const
{
    m_state->cancelled = true;
    for (const auto& cleanUp : std::exchange(m_state->cleanUps, {}))
        cleanUp();
}

void Subscription::onCancel(std::function<void()> cleanUp) const
{
    if (isActive())
        m_state->cleanUps.push_back(std::move(cleanUp));
    else
        cleanUp();
}

void Subscriptions::clear()
{
    for (const auto& subscription : std::exchange(m_subscriptions, {}))
        subscription.cancel();
}
