#pragma once

#include "platform/Job.h"
#include "ui/popups/DeclarativeHostViewController.h"

/// Introduces the AI-enhanced voices. "Try It" confirms, and "Maybe Later" dismisses.
class AIEnhancedVoicesOnboardingCardView : public QWidget
{
    Q_OBJECT

public:
    explicit AIEnhancedVoicesOnboardingCardView(DeclarativeHostViewModel& viewModel);
};

/// Tells, beside the player, that the title has AI-enhanced voices.
class AIEnhancedVoicesEnabledTipView : public QWidget
{
    Q_OBJECT

public:
    AIEnhancedVoicesEnabledTipView();

    static QString heading();
    static QString text();
};

class Popup;
class ReaderHost;

/// Shows the card and the tip, each once for a title and only when no other tip is up. Owned by the
/// read-aloud coordinator.
class AIVoicesOnboarding : public QObject
{
    Q_OBJECT

public:
    explicit AIVoicesOnboarding(ReaderHost& host) : m_host(host) {}
    ~AIVoicesOnboarding() override { close(); }

    bool isCardDue() const;
    void showAIVoicesOnboarding(const std::function<void()>& tryIt);
    void showAIVoicesEnabledTip(const QWidget& player);

    /// Also drops one that is still waiting for its turn.
    void close();

private:
    Job<> showCard(std::function<void()> tryIt);
    Job<> showTip(const QWidget* player);

    ReaderHost& m_host;
    DeclarativeHostViewModel m_choices;
    QPointer<Popup> m_popup;
    Job<> m_waiting;
};
