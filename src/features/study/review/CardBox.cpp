/*
 * Paints a card with a soft shadow round it and stacks the pages that it shows. Entering or
 * leaving with the pointer starts liftTo, which moves m_shadowRadius towards its new value, and
 * paintEvent draws the shadow at whatever radius it finds.
 */
#include "features/study/review/CardBox.h"

#include "core/Colors.h"
#include "ui/support/Animate.h"
#include "ui/support/Spacing.h"

#include <QPainter>
#include <QStackedLayout>

namespace {

constexpr QSize smallestSize{360, 220};
constexpr QSize largestSize{800, 500};
constexpr qreal restingShadow = 2;
constexpr qreal liftedShadow = 12;
constexpr qreal cornerRadius = 4;
constexpr auto liftDuration = 300ms;
constexpr auto shadowColor = DynamicColor::opaque(0x000000, 0xFFFFFF);
constexpr qreal shadowStrength = 0.2;

} // namespace

CardBox::CardBox(QWidget* parent)
    : BasicView(parent), m_pages(new QStackedLayout(this)), m_shadowRadius(restingShadow)
{
    setMinimumSize(smallestSize);
    setMaximumSize(largestSize);
    // paintEvent draws the card in what these margins leave, and the shadow spreads out into them.
    setContentsMargins(QMargins() + Spacing::medium);
    connect(this, &BasicView::enteredTrackingArea, this, [this] { liftTo(liftedShadow); });
    connect(this, &BasicView::leftTrackingArea, this, [this] { liftTo(restingShadow); });
}

void CardBox::showPage(QWidget* page)
{
    if (m_pages->indexOf(page) < 0)
        m_pages->addWidget(page);
    m_pages->setCurrentWidget(page);
}

void CardBox::liftTo(qreal shadowRadius)
{
    m_lifting.cancel();
    // The motion starts from the present radius. If the pointer leaves when the shadow has grown
    // to 7, it shrinks from 7 to 2 without a jump.
    m_lifting =
        animate(this, liftDuration, QEasingCurve::OutQuad, [=, this, from = m_shadowRadius](double progress) {
            m_shadowRadius = std::lerp(from, shadowRadius, progress);
            update();
        });
}

void CardBox::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF card = contentsRect();

    QColor ring = shadowColor.resolved();
    // One outline for each pixel of the radius, fading with the square of the closeness. A radius
    // of 2 gives outlines at 0.5 and 1.5, with closeness 0.75 and 0.25 and so an opacity of 0.1125
    // and 0.0125.
    for (qreal distance = 0.5; distance < m_shadowRadius; ++distance) {
        const qreal closeness = 1 - distance / m_shadowRadius;
        ring.setAlphaF(float(shadowStrength * closeness * closeness));
        painter.setPen(ring);
        painter.drawRoundedRect(card + (QMarginsF() + distance), cornerRadius + distance,
                                cornerRadius + distance);
    }
    Surface{Colors::PaletteAllOnes, Colors::controlBorder, 1, cornerRadius}.paint(painter, card);
}
