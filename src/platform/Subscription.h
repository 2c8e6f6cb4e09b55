#pragma once

#include <functional>
#include <memory>
#include <vector>

/// Ends a subscription before its owner dies. Copies share the subscription; dropping them does not
/// end it.
class Subscription
{
public:
    void cancel() const;
    bool isActive() const { return !m_state->cancelled; }

    /// Runs `cleanUp` at cancellation, or now if that has happened.
    void onCancel(std::function<void()> cleanUp) const;

private:
    struct State
    {
        bool cancelled = false;
        std::vector<std::function<void()>> cleanUps;
    };
    std::shared_ptr<State> m_state = std::make_shared<State>();
};

/// Subscriptions that end together: for a view that is bound to one model after another.
class Subscriptions
{
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;
    ~Subscriptions() { clear(); }

    void add(Subscription subscription) { m_subscriptions.push_back(std::move(subscription)); }
    void clear();

private:
    std::vector<Subscription> m_subscriptions;
};
