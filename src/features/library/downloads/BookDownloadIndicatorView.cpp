/*
 * Draws download progress as an arc over a white ring, with a rounded square in the middle until
 * the fraction reaches 1. setProgress moves m_shownProgress, at once or in animated steps, and
 * paintEvent draws whatever value it holds at that moment.
 */
#include "features/library/downloads/BookDownloadIndicatorView.h"

#include "core/Colors.h"
#include "features/library/downloads/ProgressArc.h"
#include "ui/support/Animate.h"

namespace {

constexpr auto easeDuration = 350ms;
constexpr auto arcColor = DynamicColor::opaque(Palette::magic.step(9)); // on white in both appearances

} // namespace

void BookDownloadIndicatorView::setProgress(double progress)
{
    m_animation.cancel();
    if (!isVisible()) {
        m_shownProgress = progress;
        return;
    }
    // Starts from the value on screen, not from the last target, so an update in mid-animation
    // causes no jump. From 0.2 to 0.6, a step of 0.5 shows 0.4.
    m_animation = animate(this, easeDuration, QEasingCurve::OutQuad,
                          [this, from = m_shownProgress, progress](double step) {
                              m_shownProgress = std::lerp(from, progress, step);
                              update();
                          });
}

void BookDownloadIndicatorView::paintEvent(QPaintEvent*)
{
    const qreal side = std::min(width(), height());
    const qreal lineWidth = side * 0.15;
    const auto centredSquare = [this](qreal length) {
        return QRectF((width() - length) / 2, (height() - length) / 2, length, length);
    };

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::white, lineWidth));
    // A pen straddles its path, so the box is one line width smaller than the side. With a side of
    // 100 the line is 15 and the box 85, and the ring's outer edge just reaches 100.
    painter.drawEllipse(centredSquare(side - lineWidth));

    painter.setPen(QPen(arcColor.resolved(), lineWidth, Qt::SolidLine, Qt::RoundCap));
    drawProgressArc(painter, centredSquare(side - lineWidth), m_shownProgress);

    if (m_shownProgress >= 1) // nothing left to stop
        return;
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawRoundedRect(centredSquare((side - lineWidth) / 2), side / 15, side / 15);
}
