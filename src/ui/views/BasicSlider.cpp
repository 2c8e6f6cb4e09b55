/*
 * Converts between values and pixels along `track()`: `knobRectAt` goes from value to place, for
 * painting and for finding the knob, and `dragTo` goes back, for the pointer. Both must use the
 * same track and mirroring, or the knob would drift from the pointer. A left press sets the slider
 * down, moves count while it is down, and the release ends the drag. An accessibility adapter
 * reports the same values in units rather than steps.
 */
#include "ui/views/BasicSlider.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Spacing.h"

#include <QAccessibleWidget>
#include <QMouseEvent>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int knobSize = 16;
constexpr int barHeight = 4;
// Half a knob and a small margin, so that the knob stays whole at both ends of the track.
constexpr int inset = Spacing::small + knobSize / 2;

// Adds the value interface to Qt's plain widget adapter, which has none. Qt finds it through
// `interface_cast`.
class AccessibleSlider : public QAccessibleWidget, public QAccessibleValueInterface
{
public:
    explicit AccessibleSlider(BasicSlider* slider)
        : QAccessibleWidget(slider, QAccessible::Slider), m_slider(slider)
    {}

    static QAccessibleInterface* make(const QString&, QObject* object)
    {
        auto* slider = qobject_cast<BasicSlider*>(object);
        // Null lets Qt try its other factories for an object that is not one of these sliders.
        return slider ? new AccessibleSlider(slider) : nullptr;
    }

    void* interface_cast(QAccessible::InterfaceType type) override
    {
        if (type == QAccessible::ValueInterface)
            return static_cast<QAccessibleValueInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QVariant currentValue() const override { return inUnits(m_slider->value()); }
    QVariant minimumValue() const override { return inUnits(m_slider->minimum()); }
    QVariant maximumValue() const override { return inUnits(m_slider->maximum()); }
    QVariant minimumStepSize() const override { return inUnits(m_slider->singleStep()); }
    void setCurrentValue(const QVariant& value) override
    {
        // Rounds to the nearest step: with 10 steps to the unit, 1.26 becomes 13. `setValue` then
        // clamps it to the range.
        m_slider->setValue(qRound(value.toDouble() * m_slider->stepsPerUnit));
    }

private:
    // The divisor is a double, so fractions survive: 15 steps at 10 to the unit are 1.5.
    double inUnits(int steps) const { return steps / m_slider->stepsPerUnit; }

    BasicSlider* m_slider;
};

} // namespace

BasicSlider::BasicSlider(QWidget* parent) : QSlider(Qt::Horizontal, parent)
{
    // Qt ignores a factory that it already has, so each slider may do this.
    QAccessible::installFactory(AccessibleSlider::make);
    setFocusPolicy(Qt::StrongFocus);
    FocusRing::of(this).setShape({.radius = FocusRingShape::round});
}

QSize BasicSlider::sizeHint() const
{
    return {160, Metrics::controlHeight};
}

QSize BasicSlider::minimumSizeHint() const
{
    // Two insets are margins and two are left for the track, whose width thus stays positive.
    return {4 * inset, Metrics::controlHeight};
}

QRect BasicSlider::track() const
{
    return {inset, (height() - barHeight) / 2, width() - 2 * inset, barHeight};
}

QRect BasicSlider::knobRectAt(int value) const
{
    // Reckoned from the left and mirrored as a whole below. On a track 200 wide with a range of 0
    // to 100, the value 25 gives an offset of 50.
    const int offset = QStyle::sliderPositionFromValue(minimum(), maximum(), value, track().width(), false);
    const QRect knob(inset + offset - knobSize / 2, (height() - knobSize) / 2, knobSize, knobSize);
    return QStyle::visualRect(layoutDirection(), rect(), knob);
}

void BasicSlider::paintEvent(QPaintEvent*)
{
    const QRectF knob = knobRect();
    QRectF filled = track();
    // Moves one edge to the knob's centre, so the fill begins at the minimum's end in either
    // direction.
    isRightToLeft() ? filled.setLeft(knob.center().x()) : filled.setRight(knob.center().x());

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Colors::PaletteSliderEmpty.withAlpha(0.5).resolved());
    painter.drawRoundedRect(track(), barHeight / 2.0, barHeight / 2.0);
    painter.setBrush((isEnabled() ? Colors::ThemeColor4A : Colors::disabledText).resolved());
    painter.drawRoundedRect(filled, barHeight / 2.0, barHeight / 2.0);

    if (tickPosition() == TicksBelow) {
        // One dot for each value, both ends included: 0 to 4 gives five. The floor of 1 avoids a
        // division by zero when the range is empty.
        const int steps = std::max(1, maximum() - minimum());
        painter.setBrush(Colors::PaletteUnselectedButton.resolved());
        for (int step = 0; step <= steps; ++step)
            painter.drawEllipse(QPointF(inset + track().width() * step / qreal(steps), height() - 4), 1, 1);
    }
    paintKnob(painter, knob);
}

void BasicSlider::paintKnob(QPainter& painter, const QRectF& knob)
{
    const DynamicColor active = isSliderDown() ? Colors::PaletteBrandSecondary : Colors::PaletteBrandPrimary;
    painter.setBrush((isEnabled() ? active : Colors::disabledText).resolved());
    painter.drawEllipse(knob);
}

void BasicSlider::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    const QRect knob = knobRect();
    const int x = event->pos().x();
    const bool isOnKnob = knob.left() <= x && x <= knob.right();
    // Measured from the point that `knobRectAt` puts on the track. `QRect::center()` would be a
    // pixel off, as the knob's width is even.
    m_grabOffset = isOnKnob ? x - (knob.left() + knobSize / 2) : 0;
    // Comes before `dragTo`, since Qt sends `sliderMoved` only while the slider is down.
    setSliderDown(true);
    // A pixel may span several values, so a knob that is only grabbed stays where it is.
    if (!isOnKnob)
        dragTo(x);
}

void BasicSlider::mouseMoveEvent(QMouseEvent* event)
{
    if (isSliderDown())
        dragTo(event->pos().x());
}

void BasicSlider::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton || !isSliderDown())
        return event->ignore();
    setSliderDown(false);
    update();
}

void BasicSlider::wheelEvent(QWheelEvent* event)
{
    // Passes the wheel to the parent, so that a scroll area keeps scrolling when the pointer
    // crosses a slider.
    event->ignore();
}

void BasicSlider::dragTo(int x)
{
    // The inverse of `knobRectAt`: 50 pixels into a track 200 wide is 25 in a range of 0 to 100.
    // Places beyond the track give its nearer end.
    setSliderPosition(QStyle::sliderValueFromPosition(minimum(), maximum(), x - m_grabOffset - inset,
                                                      track().width(), isRightToLeft()));
}
