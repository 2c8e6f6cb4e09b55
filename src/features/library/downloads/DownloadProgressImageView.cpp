/*
 * Turns a stream of download states into a small badge and its accessible text. Both configure
 * methods go through reset, which drops the former subscription, and then feed each new state to
 * showState. That stores the state, updates text, dimming view and visibility, and asks for a
 * repaint, in which paintEvent draws either the ring or the check mark.
 */
#include "features/library/downloads/DownloadProgressImageView.h"

#include "core/Colors.h"
#include "features/library/downloads/ProgressArc.h"
#include "state/BookViewModel.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Icons.h"

#include <QLocale>
#include <QPainter>

namespace {

constexpr int naturalSide = 24;
constexpr qreal squareDiameter = 6;
constexpr qreal trackWidth = 2;
constexpr auto dimming = Colors::color000000.withAlpha(0.7);

// Covers look the same in both appearances, so what lies on them does too.
constexpr auto fillColor = DynamicColor::opaque(0x007FAD);
constexpr auto emptyColor = Colors::colorFFFFFF;

// Moves all four edges inwards, so width and height shrink by twice the distance.
QRectF inset(const QRectF& box, qreal distance)
{
    return box.adjusted(distance, distance, -distance, -distance);
}

} // namespace

DownloadProgressImageView::DownloadProgressImageView(QWidget* parent) : BasicView(parent)
{
    setAccessibleRole(this, QAccessible::Graphic);
    hide();
}

void DownloadProgressImageView::configure(const BookViewModelPtr& book, BasicView* coverBlurFilterView)
{
    reset(coverBlurFilterView);
    // With a null book the view stays as reset left it, hidden and following nothing.
    if (book)
        m_subscriptions.add(book->downloadState.subscribe(
            this, [this](const std::optional<DownloadState>& state) { showState(state); }));
}

void DownloadProgressImageView::configure(const DownloadStateProviding& provider,
                                          BasicView* coverBlurFilterView)
{
    reset(coverBlurFilterView);
    m_subscriptions.add(
        provider.downloadStatePublisher().subscribe(this, [this](const std::optional<DownloadState>& state) {
            // The view is up to date before the signal goes out. As the stream begins with the
            // current state, a title that is already on the device is reported too.
            showState(state);
            if (state == DownloadState::bookOnDevice)
                emit downloadCompleted();
        }));
}

QSize DownloadProgressImageView::sizeHint() const
{
    return {naturalSide, naturalSide};
}

void DownloadProgressImageView::reset(BasicView* coverBlurFilterView)
{
    // The old subscription goes first, so the former title can no longer change the view or the
    // new dimming view.
    m_subscriptions.clear();
    m_coverBlurFilterView = coverBlurFilterView;
    if (coverBlurFilterView) {
        setAccessibilityHidden(coverBlurFilterView);
        coverBlurFilterView->setBackgroundColor(dimming);
    }
    // Hides the badge and clears its text until the new source reports a state.
    showState(std::nullopt);
}

void DownloadProgressImageView::showState(const std::optional<DownloadState>& state)
{
    // An unknown state is treated as in the cloud, which hides the view.
    m_state = state.value_or(DownloadState::bookInCloud);

    QString text;
    if (m_state == DownloadState::bookOnDevice) {
        text = tr("Downloaded Book");
    } else if (m_state.isDownloading()) {
        // Rounds to whole percent in the view's locale: a fraction of 0.426 reads as 43.
        text =
            tr("Downloading, %1").arg(locale().toString(m_state.fraction * 100, 'f', 0) + locale().percent());
    }
    setToolTip(text);
    setAccessibleName(text);

    if (m_coverBlurFilterView)
        m_coverBlurFilterView->setVisible(m_state.isDownloading());
    setVisible(m_state != DownloadState::bookInCloud);
    update();
}

void DownloadProgressImageView::paintEvent(QPaintEvent*)
{
    const int side = std::min(width(), height());
    const QRect box((width() - side) / 2, (height() - side) / 2, side, side);

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    if (m_state.isDownloading()) {
        // The ring is drawn in a fixed 24 by 24 space and scaled to fit, so its lines grow with
        // the view. At a side of 48 the track is 4 pixels wide.
        painter.translate(box.topLeft());
        painter.scale(qreal(side) / naturalSide, qreal(side) / naturalSide);
        paintRing(painter, QRectF(0, 0, naturalSide, naturalSide));
        return;
    }
    painter.setPen(Qt::NoPen);
    painter.setBrush(emptyColor.resolved());
    painter.drawEllipse(box);
    // Leaves 2 pixels of the white disc around the icon's box.
    paintIcon(painter, box.adjusted(2, 2, -2, -2), "checkmark_circle_fill", fillColor);
}

void DownloadProgressImageView::paintRing(QPainter& painter, const QRectF& box) const
{
    painter.setPen(QPen(Colors::color000000.resolved(), 0.5));
    painter.drawEllipse(inset(box, 0.5));

    // In the box of 24 the track's path has a diameter of 20, and its pen covers radii 9 to 11.
    // The thin black outline lies just outside, around radius 11.5.
    const QRectF track = inset(box, trackWidth);
    painter.setPen(QPen(emptyColor.resolved(), trackWidth));
    painter.drawEllipse(track);
    // The stop square shows only while cancelling is possible. Its inset is (24 - 6) / 2 = 9,
    // which leaves a centred square of 6.
    if (m_state.canBeCancelled())
        painter.fillRect(inset(box, (box.width() - squareDiameter) / 2), emptyColor.resolved());

    // Uses the same box and width as the track, so the arc covers it exactly. It must be drawn
    // after the track.
    painter.setPen(QPen(fillColor.resolved(), trackWidth, Qt::SolidLine, Qt::FlatCap));
    drawProgressArc(painter, track, m_state.fraction);
}
