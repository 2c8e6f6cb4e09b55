/*
 * Paints up to three coloured segments and a remainder along a half circle, from left to right.
 * setProgress cuts the percentages so that their sum stays within 100, and paintEvent relies on
 * this when it draws what is left. Both setters store their values and ask for a repaint.
 */
#include "ui/views/PercentHalfCircleView.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"

#include <QPainter>

namespace {

constexpr qreal lineWidth = 12;
constexpr auto crimson = Colors::rampStep(Palette::pink, 8);
constexpr auto purple = DynamicColor::opaque(0x800080, 0xC77DC7);

} // namespace

PercentHalfCircleView::PercentHalfCircleView(QWidget* parent) : QWidget(parent)
{
    m_colors.fill(crimson);
    setAccessibleRole(this, QAccessible::ProgressBar);
    setProgress(0, 0, 0);
}

void PercentHalfCircleView::setProgress(int first, int second, int third)
{
    m_percentages = {first, second, third};
    int total = 0;
    for (int& percentage : m_percentages) {
        // The upper bound cannot fall below 0, as total never passes 100. So 50, 70, 20 becomes
        // 50, 50, 0.
        percentage = std::clamp(percentage, 0, 100 - total);
        total += percentage;
    }
    setAccessibleValue(this, tr("%1%").arg(total));
    update();
}

void PercentHalfCircleView::setColors(DynamicColor second, DynamicColor third)
{
    m_colors = {purple, second, third};
    update();
}

void PercentHalfCircleView::paintEvent(QPaintEvent*)
{
    // The pen straddles the outline, so its width comes off the diameter: 128 by 64 gives 115.
    const qreal diameter = std::min(width(), 2 * height()) - lineWidth - 1;
    QRectF circle(0, 0, diameter, diameter);
    circle.moveCenter({width() / 2.0, qreal(height())});

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    int done = 0;
    const auto drawSegment = [&](int percentage, DynamicColor color) {
        constexpr qreal arcPerPercent = 180 * 16 / 100.0;
        painter.setPen(QPen(color.resolved(), lineWidth, Qt::SolidLine, Qt::FlatCap));
        // Qt counts sixteenths of a degree counterclockwise from three o'clock. A first segment of
        // 25 starts at 2880, the left end, and spans -720, clockwise.
        painter.drawArc(circle, qRound((100 - done) * arcPerPercent), qRound(-percentage * arcPerPercent));
        done += percentage;
    };
    for (std::size_t index = 0; index < m_percentages.size(); ++index)
        drawSegment(m_percentages[index], m_colors[index]);
    drawSegment(100 - done, Colors::separator);
}
