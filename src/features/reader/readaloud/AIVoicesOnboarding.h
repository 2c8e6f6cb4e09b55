#pragma once

#include "platform/Job.h"

#include <QPointer>

class QWidget;
class ReaderHost;

/// Introduces the AI-enhanced voices: on coming back to a title, and beside the first player. Each tip comes
/// once for a title. Owned by the read-aloud coordinator.
class AIVoicesOnboarding : public QObject
{
    Q_OBJECT

public:
    explicit AIVoicesOnboarding(ReaderHost& host) : m_host(host) {}
    ~AIVoicesOnboarding() override { close(); }

    bool isOfferDue() const;
    void showAIVoicesOnboarding(const std::function<void()>& tryIt);
    void showAIVoicesEnabledTip(const QWidget& player);

    /// Also drops one that is still waiting for its turn.
    void close();

private:
    Job<> showOffer(std::function<void()> tryIt);
    Job<> showTip(const QWidget* player);

    ReaderHost& m_host;
    QPointer<QWidget> m_tip;
    LatestJob<> m_waiting;
};
