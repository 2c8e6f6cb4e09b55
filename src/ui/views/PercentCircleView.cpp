/*
 * Keeps two amounts: `m_percent` is the goal, and `m_shown` is what is painted and moves towards
 * it.
 */
#include "ui/views/PercentCircleView.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"

#include <QPainter>

namespace {

constexpr std::chrono::milliseconds fillDuration{200};

} // namespace

PercentCircleView::PercentCircleView(QWidget* parent) : QWidget(parent)
{
    setAccessibleRole(this, QAccessible::ProgressBar);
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
    // Clamps to 0 to 1, so 1.2 counts as 1. Not-a-number fails the comparison and becomes 0.
    m_percent = fraction > 0 ? std::min(fraction, 1.0) : 0;
    // Screen readers get the goal at once, not the steps of the animation.
    setAccessibleValue(this, tr("%1%").arg(qRound(m_percent * 100)));

    // An earlier animation would go on writing `m_shown` against the new one.
    m_filling.cancel();
    if (!isVisible()) {
        m_shown = m_percent;
        return;
    }
    // Starts from what is painted now, so a change midway does not jump.
    m_filling = animate(this, fillDuration, QEasingCurve::Linear, [this, start = m_shown](double progress) {
        m_shown = std::lerp(start, m_percent, progress);
        update();
    });
}

void PercentCircleView::paintEvent(QPaintEvent*)
{
    // Leaves room for the half of the outer pen that lies outside the circle on either side.
    const qreal diameter = std::min(width(), height()) - m_outerWidth - 1;
    QRectF circle(0, 0, diameter, diameter);
    circle.moveCenter(QRectF(rect()).center());

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Colors::PaletteNavbarAndButtonsBackground.resolved(), m_outerWidth));
    painter.drawEllipse(circle);
    painter.setPen(QPen(m_fillColor.resolved(), m_innerWidth, Qt::SolidLine, Qt::FlatCap));
    // Qt counts in sixteenths of a degree, anticlockwise from three o'clock. This starts at the
    // top and runs clockwise: 0.25 gives -1440, a quarter turn.
    painter.drawArc(circle, 90 * 16, qRound(-m_shown * 360 * 16));
}
