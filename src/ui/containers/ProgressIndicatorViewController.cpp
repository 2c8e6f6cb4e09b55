/*
 * Shows progress in five styles: four painted here and a bar left to a child widget. Showing
 * records the start time and, except for the bar, starts a repeating timer that asks for repaints;
 * hiding stops it. Each paint works out its frame from the time since the start, so a late tick
 * costs smoothness but not speed.
 */
#include "ui/containers/ProgressIndicatorViewController.h"

#include "core/Colors.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/Surface.h"

#include <QMouseEvent>
#include <QPainter>
#include <QProgressBar>
#include <QStyle>

#include <numbers>

using std::chrono::milliseconds;

namespace {

constexpr int barSteps = 1000;
constexpr int barHeight = 20;
constexpr int trackHeight = 6;
constexpr auto circleTurn = 1800ms;
constexpr auto wheelTurn = 1000ms;

/// Dots that swell one after another, over and over.
struct Wave
{
    // Time from one swell of a dot to its next. It must not be shorter than `length`, or the swell
    // would be cut off.
    milliseconds period;
    milliseconds firstStart;
    milliseconds stagger;
    milliseconds length;

    /// From 0, at rest, to 1.
    double swell(int dot, milliseconds elapsed) const
    {
        // Each dot runs `stagger` behind the one before. Among the five dots, dot 2 starts at 750
        // ms; at 1500 ms it is halfway through its swell, where the result is 1.
        const auto sinceStart = elapsed - firstStart - dot * stagger;
        // The first test is needed because a negative remainder would slip past the second.
        if (sinceStart < 0ms || sinceStart % period > length)
            return 0;
        // Squaring the sine lets a swell begin and end gently, without a jump in speed.
        return std::pow(
            std::sin(std::numbers::pi * (sinceStart % period) / std::chrono::duration<double>(length)), 2);
    }
};

void paintDot(QPainter& painter, double x, double radius, const QColor& color)
{
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawEllipse(QPointF(x, 0), radius, radius);
}

void paintFiveDots(QPainter& painter, milliseconds elapsed)
{
    constexpr Wave wave{.period = 2250ms, .firstStart = 0ms, .stagger = 375ms, .length = 1500ms};
    constexpr std::array colors{Colors::ThemeColor2A, Colors::ThemeColor3A, Colors::ThemeColor4A,
                                Colors::ThemeColor7A, Colors::ThemeColor8A};
    // Centres run from -84 to 84 and radii from 9 to 18, so the dots span at most 204 of the 210
    // that `sizeOf` gives.
    for (int dot = 0; dot < int(colors.size()); ++dot)
        paintDot(painter, (dot - 2) * 42, 9 * (1 + wave.swell(dot, elapsed)), colors[dot]);
}

void paintThreeDots(QPainter& painter, milliseconds elapsed)
{
    constexpr Wave wave{.period = 1000ms, .firstStart = 400ms, .stagger = 200ms, .length = 400ms};
    // The disc goes first, since the dots lie on top of it.
    paintDot(painter, 0, 20, Colors::PaletteTTSBackgroundColor);
    for (int dot = 0; dot < 3; ++dot)
        paintDot(painter, (dot - 1) * 9, 2.5 * (1 + wave.swell(dot, elapsed) / 2),
                 Colors::PaletteTTSForegroundColor);
}

void paintRing(QPainter& painter, double radius, double lineWidth, double turns)
{
    const QRectF ring(-radius, -radius, 2 * radius, 2 * radius);
    // Turns about the origin, so the caller must have moved that to the ring's centre.
    painter.rotate(360 * turns);
    painter.setPen(QPen(Colors::PaletteBrandPrimary.withAlpha(0.2).resolved(), lineWidth));
    painter.drawEllipse(ring);
    painter.setPen(QPen(Colors::PaletteBrandPrimary.resolved(), lineWidth, Qt::SolidLine, Qt::RoundCap));
    // Qt counts arc angles in sixteenths of a degree, so this arc spans 100 degrees.
    painter.drawArc(ring, 0, 100 * 16);
}

QSize sizeOf(ProgressType type)
{
    switch (type) {
    case ProgressType::Circle:
        return {78, 78};
    case ProgressType::Wheel:
        return {20, 20};
    case ProgressType::ThreeDots:
        return {40, 40};
    default:
        // Serves the five dots. The constructor doesn't ask for the size of a `Bar`.
        return {210, 58};
    }
}

/// A thin rounded track. While it is indeterminate, the style draws it.
class FlatBar : public QProgressBar
{
protected:
    void paintEvent(QPaintEvent* event) override
    {
        // A maximum of 0 marks the bar as indeterminate. Returning here also keeps the division
        // below from dividing by zero.
        if (maximum() == 0)
            return QProgressBar::paintEvent(event);
        const QRect track(0, (height() - trackHeight) / 2, width(), trackHeight);
        // Multiplies before it divides, as integer division would otherwise give 0 until the bar
        // is full. At width 200, 500 of 1000 gives 100.
        const QRect done(track.topLeft(), QSize(width() * value() / maximum(), trackHeight));
        QPainter painter(this);
        Surface{.background = Colors::separator, .cornerRadius = trackHeight}.paint(painter, track);
        // In a right-to-left layout, `visualRect` moves the filled part to the track's right end.
        Surface{.background = Colors::PaletteBrandPrimary, .cornerRadius = trackHeight}.paint(
            painter, QStyle::visualRect(layoutDirection(), track, done));
    }
};

} // namespace

ProgressIndicatorViewController::ProgressIndicatorViewController(ProgressType type, QWidget* parent)
    : QWidget(parent), m_type(type)
{
    if (type == ProgressType::Bar) {
        m_bar = new FlatBar;
        m_bar->setRange(0, 0);
        m_bar->setTextVisible(false);
        addFullViewConstraints(m_bar, this);
        setFixedHeight(barHeight);
    } else {
        setFixedSize(sizeOf(type));
        setAccessibleRole(this, QAccessible::ProgressBar);
    }
    // Must follow the creation of the bar, which takes the name in place of this widget.
    setProgressLabel({});
    // An explicit hide keeps the indicator hidden when its parent is shown.
    hide();
}

void ProgressIndicatorViewController::setProgressLabel(const QString& text)
{
    QWidget* indicator = m_bar ? static_cast<QWidget*>(m_bar) : this;
    indicator->setAccessibleName(text.isEmpty() ? tr("Please Wait...") : text);
}

void ProgressIndicatorViewController::setProgress(double value, double maximum)
{
    if (!m_bar)
        return;
    // A real range ends the indeterminate state. The ratio is scaled to steps, so 3 of 4 gives
    // 750; values outside the range are clamped, and a maximum of 0 or less counts as no progress.
    m_bar->setRange(0, barSteps);
    m_bar->setValue(maximum > 0 ? qRound(barSteps * std::clamp(value / maximum, 0.0, 1.0)) : 0);
}

void ProgressIndicatorViewController::showEvent(QShowEvent*)
{
    // Each showing starts the animation from its first frame.
    m_start = Scheduler::current().now();
    if (!m_bar)
        m_frames.repeat(animationFrameInterval, [this] { update(); });
}

void ProgressIndicatorViewController::hideEvent(QHideEvent*)
{
    m_frames.stop();
}

void ProgressIndicatorViewController::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // The dots and rings are drawn around the origin.
    painter.translate(QRectF(rect()).center());

    const milliseconds elapsed = Scheduler::current().now() - m_start;
    const std::chrono::duration<double> seconds = elapsed;
    switch (m_type) {
    case ProgressType::FiveDots:
        return paintFiveDots(painter, elapsed);
    case ProgressType::ThreeDots:
        return paintThreeDots(painter, elapsed);
    case ProgressType::Circle:
        // The quotient is a fractional number of turns: 900 ms gives half a turn.
        return paintRing(painter, 32, 6, seconds / circleTurn);
    case ProgressType::Wheel:
        return paintRing(painter, 8, 2.5, seconds / wheelTurn);
    case ProgressType::Bar:
        return;
    }
}

void ProgressIndicatorViewController::mousePressEvent(QMouseEvent* event)
{
    // An ignored press goes on to the parent. Accepting it makes this widget the one that gets the
    // release.
    event->setAccepted(m_type == ProgressType::ThreeDots);
}

void ProgressIndicatorViewController::mouseReleaseEvent(QMouseEvent* event)
{
    // The release arrives even when the pointer has left the widget, so its position is checked:
    // dragging away cancels the click.
    if (m_type == ProgressType::ThreeDots && event->button() == Qt::LeftButton
        && rect().contains(event->pos()))
        emit pressed();
}
