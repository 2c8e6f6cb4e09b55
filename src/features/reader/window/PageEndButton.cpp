/*
 * Draws a floating button that fades in and out and is slightly larger while hovered. The owner
 * gives it a centre and says whether it is offered; size and position then follow from the hover
 * state in `place`, and visibility from the opacity that `fade` moves. Painting applies that
 * opacity, so a change of it needs only a repaint.
 */
#include "features/reader/window/PageEndButton.h"

#include "core/Colors.h"
#include "ui/support/Animate.h"
#include "ui/support/Spacing.h"

#include <QPainter>

#include <cmath>

namespace {

constexpr auto fadeDuration = 500ms;
constexpr auto nightBackground = DynamicColor::opaque(0x343538);
constexpr Shadow dropShadow{.color = Colors::black20, .offset = {0, 2}, .radius = 2};

} // namespace

PageEndButton::PageEndButton(const QString& title, const QString& image, const QString& name, QWidget* parent)
    : BasicButton(title, parent)
{
    setImage(image, 12);
    setToolTip(name);
    setAccessibleName(name);
    setCornerRadius(Metrics::panelRadius);
    // Matches the initial state, not offered and with an opacity of 0; the first
    // `setOffered(true)` shows it.
    hide();
    connect(this, &BasicButton::enteredTrackingArea, this, &PageEndButton::place);
    connect(this, &BasicButton::leftTrackingArea, this, &PageEndButton::place);
}

void PageEndButton::setOnNightPage(bool isNight)
{
    const DynamicColor tint = isNight ? Colors::colorFFFFFF : Colors::color000000;
    setTextColor(tint);
    setBorder(tint.withAlpha(0.5));
    setBackgroundColor(isNight ? nightBackground : Colors::colorFFFFFF);
    (isNight ? Shadow() : dropShadow).applyTo(this);
}

void PageEndButton::setCenter(QPoint center)
{
    m_center = center;
    place();
}

// Both sizes share one centre, so going from 157 by 28 to 161 by 32 moves each edge outwards by 2.
void PageEndButton::place()
{
    QRect frame({}, isHovered() ? hoverSize : restingSize);
    frame.moveCenter(m_center);
    setGeometry(frame);
}

void PageEndButton::setOffered(bool isOffered)
{
    // A repeated call must not restart a fade that is under way.
    if (std::exchange(m_isOffered, isOffered) == isOffered)
        return;
    // One that is fading away belongs to a place that the reader has left.
    setAttribute(Qt::WA_TransparentForMouseEvents, !isOffered);
    // The focus goes to the parent before the button is hidden, or Qt would hand it to another
    // widget in the tab order.
    if (!isOffered && hasFocus())
        parentWidget()->setFocus();
    m_fade.cancel();
    fade();
}

// Starts from the present opacity, so a reversal doesn't jump: withdrawn at 0.6, the button is at
// 0.3 when the eased progress reaches 0.5. It must be visible while it fades, and is hidden at the
// end only if it is still not offered.
Job<> PageEndButton::fade()
{
    show();
    m_fade = animate(this, fadeDuration, QEasingCurve::InOutQuad, [this, from = m_opacity](double progress) {
        m_opacity = std::lerp(from, m_isOffered ? 1.0 : 0.0, progress);
        update();
    });
    co_await m_fade;
    setVisible(m_isOffered);
}

void PageEndButton::paintBackground(QPainter& painter)
{
    painter.setOpacity(m_opacity); // holds for the content too
    BasicButton::paintBackground(painter);
}
