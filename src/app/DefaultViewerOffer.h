#pragma once

#include "platform/Job.h"

/// Asks, a while after the library has appeared, whether the program should open EPUB files by default.
/// Once answered, it never asks again. Owned by the app coordinator.
class DefaultViewerOffer : public QObject
{
    Q_OBJECT

public:
    static constexpr QLatin1String answeredKey{"DefaultEPUBPromptShown"};

    explicit DefaultViewerOffer(const QString& brand) : m_brand(brand) {}

    void schedule();
    void cancel() { m_offer.cancel(); }

private:
    Job<> offerDefaultEPUBViewer();
    void askDefaultEPUBViewer();

    const QString m_brand;
    Job<> m_offer;
};
