#pragma once

#include "platform/Job.h"
#include "ui/views/BasicView.h"

class QStackedLayout;

/// The large card in the middle of the study screen, which lifts under the pointer and shows one page at a
/// time. Its shadow is painted, since a graphics effect would blur the whole card in every frame of a flip.
class CardBox : public BasicView
{
public:
    explicit CardBox(QWidget* parent = nullptr);

    /// Takes the page, the first time.
    void showPage(QWidget* page);

    QSize sizeHint() const override { return maximumSize(); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void liftTo(qreal shadowRadius);

    QStackedLayout* m_pages;
    qreal m_shadowRadius;
    LatestJob<> m_lifting;
};
