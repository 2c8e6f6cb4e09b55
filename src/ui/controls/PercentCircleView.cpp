/*
 * Draws a ring with an arc over it for a fraction from 0 to 1. animatePercent() stores the target
 * at once and lets the animation run towards it; painting reads the animated value while that runs
 * and the target otherwise.
 */
#include "ui/controls/PercentCircleView.h"

#include "core/Colors.h"
#include "platform/Appearance.h"
#include "ui/controls/Accessibility.h"

#include <QPainter>

namespace {

constexpr std::chrono::milliseconds fillDuration{200};

} // namespace

PercentCircleView::PercentCircleView(QWidget* parent) : QWidget(parent)
{
    setAccessibleRole(this, QAccessible::ProgressBar);
    connect(&m_filling, &QVariantAnimation::valueChanged, this, [this] { update(); });
    m_filling.setDuration(fillDuration.count());
    animatePercent(0);
}

void PercentCircleView::setRingWidths(qreal inner, qreal outer)
{
    m_innerWidth = inner;
    m_outerWidth = outer;
    update();
}

void PercentCircleView::setFillColor(DynamicColor color)
{
    m_fillColor = color;
    update();
}

void PercentCircleView::animatePercent(qreal fraction)
{
    m_filling.stop();
    m_filling.setStartValue(m_percent);
    // Clamps to the range 0 to 1; NaN fails the comparison and becomes 0.
    m_percent = fraction > 0 ? std::min(fraction, 1.0) : 0;
    m_filling.setEndValue(m_percent);
    // When hidden or with reduced motion, the new value appears without steps in between.
    if (isVisible() && !Appearance::shared().reducedMotion.value())
        m_filling.start();
    setAccessibleValue(this, tr("%1%").arg(qRound(m_percent * 100)));
    update();
}

void PercentCircleView::paintEvent(QPaintEvent*)
{
    // Half the pen lies outside the circle. A side of 40 and an outer width of 4 give a diameter
    // of 35, so the ring spans 39.
    const qreal diameter = std::min(width(), height()) - m_outerWidth - 1;
    QRectF circle(0, 0, diameter, diameter);
    circle.moveCenter(QRectF(rect()).center());
    const qreal shown =
        m_filling.state() == QAbstractAnimation::Running ? m_filling.currentValue().toReal() : m_percent;

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Colors::PaletteNavbarAndButtonsBackground.resolved(), m_outerWidth));
    painter.drawEllipse(circle);
    painter.setPen(QPen(m_fillColor.resolved(), m_innerWidth, Qt::SolidLine, Qt::FlatCap));
    // Qt counts in sixteenths of a degree, anticlockwise from three o'clock. Starting at 90
    // degrees with a negative span fills clockwise from the top: 0.25 gives -1440.
    painter.drawArc(circle, 90 * 16, qRound(-shown * 360 * 16));
}
