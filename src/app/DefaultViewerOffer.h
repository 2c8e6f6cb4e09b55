#pragma once

#include "platform/Job.h"

/// Asks, a while after the library has appeared, whether the program should open EPUB files by default.
/// It waits until the student rests there: a question that came up under the pointer would take the click
/// that was meant for a title. Once answered, it never asks again. Owned by the app coordinator.
class DefaultViewerOffer : public QObject
{
    Q_OBJECT

public:
    static constexpr QLatin1String answeredKey{"DefaultEPUBPromptShown"};

    DefaultViewerOffer(const QWidget& libraryView, const QString& brand)
        : m_libraryView(libraryView), m_brand(brand)
    {}

    void schedule();
    void cancel() { m_offer.cancel(); }

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    Job<> offerDefaultEPUBViewer();
    Job<> quietMoment();
    void askDefaultEPUBViewer();

    const QWidget& m_libraryView;
    const QString m_brand;
    bool m_isBusy = false;
    LatestJob<> m_offer;
};
