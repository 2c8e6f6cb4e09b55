#include "ui/support/ViewAnimations.h"

#include "ui/support/Animate.h"

#include <QPainter>
#include <QPointer>
#include <QWidget>

namespace {

/// Where the view is drawn at a progress from 0 to 1, given where it lies.
using Motion = std::function<QRectF(const QRectF& frame, double progress)>;

constexpr auto standInKey = "animationStandIn";

/// Draws a view in motion over its parent, while the view itself is masked out. That leaves its place
/// in the layout, its focus and its shadow alone.
class StandIn : public QWidget
{
public:
    StandIn(QWidget* view, Motion motion)
        : QWidget(view->parentWidget()), m_view(view), m_mask(view->mask()), m_motion(std::move(motion))
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        // One pixel outside the view hides all of it. An empty region wouldn't do, since Qt takes
        // that for no mask.
        view->setMask(QRect(-1, -1, 1, 1));
        view->setProperty(standInKey, QVariant::fromValue(QPointer<QObject>(this)));
        show();
    }

    ~StandIn() override { restoreView(); }

    Job<> play(std::chrono::milliseconds duration)
    {
        co_await animate(this, duration, QEasingCurve::Linear,
                         [this](double progress) { advanceTo(progress); });
        restoreView();
        hide();
        deleteLater();
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawPixmap(m_frame, m_picture, m_picture.rect());
    }

private:
    void advanceTo(double progress)
    {
        m_frame = {};
        if (m_view && m_view->isVisible()) {
            m_picture = QPixmap(m_view->size() * devicePixelRatioF());
            m_picture.setDevicePixelRatio(devicePixelRatioF());
            m_picture.fill(Qt::transparent);
            // IgnoreMask is needed because the view is masked out at this time.
            m_view->render(&m_picture, {}, {}, DrawChildren | IgnoreMask);
            m_frame = m_motion(m_view->geometry(), progress);
        }
        // Covering the whole parent gives room for motion beyond the view's frame, and lets that
        // frame, in the parent's coordinates, be used as it is.
        setGeometry(parentWidget()->rect());
        update();
    }

    void restoreView()
    {
        if (QWidget* view = std::exchange(m_view, nullptr))
            view->setMask(m_mask);
    }

    QPointer<QWidget> m_view;
    QRegion m_mask;
    Motion m_motion;
    QPixmap m_picture;
    QRectF m_frame;
};

void play(QWidget* view, std::chrono::milliseconds duration, Motion motion)
{
    delete view->property(standInKey).value<QPointer<QObject>>();
    if (view->isVisible() && !view->isWindow())
        (new StandIn(view, std::move(motion)))->play(duration);
}

} // namespace

void animateFlip(QWidget* view, std::chrono::milliseconds duration)
{
    play(view, duration, [](const QRectF& frame, double progress) {
        // At 0.25 a view 200 wide loses 50 on each side; at 0.5 nothing of it is left.
        const qreal inset = frame.width() * std::min(progress, 1 - progress);
        return frame.adjusted(inset, 0, -inset, 0);
    });
}

void animateSlideAcross(QWidget* view, bool toLeft, std::chrono::milliseconds duration)
{
    play(view, duration, [toLeft](const QRectF& frame, double progress) {
        // Goes from 0 to 1 width, jumps to -1 at the halfway point, where the view is out of its
        // frame, and returns to 0.
        const qreal widths = progress < 0.5 ? 2 * progress : 2 * progress - 2;
        return frame.translated((toLeft ? -widths : widths) * frame.width(), 0);
    });
}
