/*
 * Turns the chevron by rotating the painter around the button's centre. A toggle calls `turn()`,
 * which moves `m_angle` to its target in steps, and each step repaints. With a circle colour set,
 * the background becomes a shadowed circle and the chevron starts out sideways.
 */
#include "ui/buttons/DisclosureButton.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/FocusRing.h"

#include <QPainter>

namespace {

constexpr std::chrono::milliseconds turnDuration{500};

} // namespace

DisclosureButton::DisclosureButton(QWidget* parent) : BasicButton(parent)
{
    setImage("chevron_down_small");
    setImageColor(Colors::ThemeColor6A);
    setFixedSize(26, 26);
    setCornerRadius(FocusRingShape::round);
    setCircleOnMouseOver(true);
    setCheckable(true);
    setAccessibleExpanded(this, false);

    connect(this, &QAbstractButton::toggled, this, &DisclosureButton::turn);
}

void DisclosureButton::setLargeDisclosure(DynamicColor circleColor)
{
    m_circleColor = circleColor;
    setFixedSize(40, 40);
    update();
}

void DisclosureButton::setAngle(qreal degrees)
{
    // Otherwise the next step of a running turn would overwrite the new angle.
    m_turning.cancel();
    m_angle = degrees;
    update();
}

void DisclosureButton::turn(bool expanded)
{
    setAccessibleExpanded(this, expanded);
    const qreal target = expanded ? expandedAngle : collapsedAngle;
    // Nobody would see a hidden button turn, so it jumps to the end.
    if (!isVisible())
        return setAngle(target);
    m_turning = animate(this, turnDuration, QEasingCurve::InOutQuad,
                        [this, start = m_angle, target](double progress) {
                            m_angle = std::lerp(start, target, progress);
                            update();
                        });
}

void DisclosureButton::paintBackground(QPainter& painter)
{
    if (!m_circleColor)
        return BasicButton::paintBackground(painter);

    QRadialGradient shadow(QRectF(rect()).center(), width() / 2.0);
    shadow.setColorAt(0.5, Colors::PaletteDropShadowStyle25Percent);
    shadow.setColorAt(1, Qt::transparent);
    painter.fillRect(rect(), shadow);
    const Surface circle{.background = isDown() ? Colors::PaletteCircleOver : *m_circleColor,
                         .cornerRadius = FocusRingShape::round};
    // At 40 wide, the circle is 28 across, and the shadow shows in the 6 left around it.
    circle.paint(painter, rect().marginsRemoved(QMargins() + 6));
}

void DisclosureButton::paintContent(QPainter& painter)
{
    const QPointF centre = QRectF(rect()).center();
    // On the circle, 0 becomes -90 and 180 becomes 90, so a downward chevron points right, then
    // left. Otherwise it goes from down to up.
    const qreal clockwise = m_circleColor ? m_angle - 90 : -m_angle;
    painter.translate(centre);
    painter.rotate(isRTOL() ? -clockwise : clockwise);
    painter.translate(-centre);
    BasicButton::paintContent(painter);
}
