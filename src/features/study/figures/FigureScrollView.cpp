/*
 * Shows a figure fitted to the view, or magnified from there, and keeps what the student is
 * looking at in place while sizes change. Zooming of every kind ends in setMagnification(), which
 * clamps, resizes the image view and emits magnificationChanged(). The place is held in
 * m_offCentre: scrollContentsBy() records it when the student scrolls, and sizeImageView() scrolls
 * back to it after a resize. m_isSizing keeps the two apart, so that scrolling caused by a resize
 * is not taken for panning.
 */
#include "features/study/figures/FigureScrollView.h"

#include "platform/Announcements.h"

#include <QScopedValueRollback>
#include <QScrollBar>
#include <QWheelEvent>

namespace {

constexpr double minFigureMagnification = 0.25;
constexpr double maxFigureMagnification = 8;
constexpr double figureMagnificationStep = 0.25;
constexpr int lineLength = 40;

double distanceFromMiddle(const QScrollBar* bar)
{
    return bar->value() - bar->maximum() / 2.0;
}

void scrollFromMiddle(QScrollBar* bar, double distance)
{
    bar->setValue(qRound(bar->maximum() / 2.0 + distance));
}

} // namespace

FigureScrollView::FigureScrollView(QWidget* parent)
    : CenteringClipView(parent), imageView(new FigureImageView)
{
    setFocusPolicy(Qt::NoFocus);
    setWidget(imageView);
    imageView->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    horizontalScrollBar()->setSingleStep(lineLength);
    verticalScrollBar()->setSingleStep(lineLength);
}

void FigureScrollView::setPicture(const FigureImageView::Picture& picture)
{
    imageView->setPicture(picture);
    // This and the new image must be in place before setMagnification(), which lays out from both.
    m_offCentre = {};
    setMagnification(1);
}

bool FigureScrollView::canZoomIn() const
{
    return m_magnification < maxFigureMagnification;
}

bool FigureScrollView::canZoomOut() const
{
    return m_magnification > minFigureMagnification;
}

void FigureScrollView::zoomIn()
{
    stepMagnification(figureMagnificationStep);
}

void FigureScrollView::zoomOut()
{
    stepMagnification(-figureMagnificationStep);
}

void FigureScrollView::pan(QPoint lines)
{
    lookFurther(lines * lineLength);
}

bool FigureScrollView::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::NativeGesture) {
        const auto* gesture = static_cast<QNativeGestureEvent*>(event);
        if (gesture->gestureType() == Qt::ZoomNativeGesture) {
            magnifyAround(gesture->globalPosition(), m_magnification * (1 + gesture->value()));
            return true;
        }
    }
    return CenteringClipView::viewportEvent(event);
}

void FigureScrollView::resizeEvent(QResizeEvent* event)
{
    // Covers the scrolling that the base class may cause here. The rollback nested in
    // sizeImageView() restores true, not false, so the guard lasts to the end of this method.
    const QScopedValueRollback sizing(m_isSizing, true);
    CenteringClipView::resizeEvent(event);
    sizeImageView();
}

void FigureScrollView::scrollContentsBy(int dx, int dy)
{
    CenteringClipView::scrollContentsBy(dx, dy);
    if (!m_isSizing)
        m_offCentre = {distanceFromMiddle(horizontalScrollBar()) / imageView->width(),
                       distanceFromMiddle(verticalScrollBar()) / imageView->height()};
}

void FigureScrollView::wheelEvent(QWheelEvent* event)
{
    if (event->modifiers().testFlag(Qt::ControlModifier)) {
        const double steps = event->angleDelta().y() / double(QWheelEvent::DefaultDeltasPerStep);
        magnifyAround(event->globalPosition(), m_magnification + steps * figureMagnificationStep);
    } else if (m_magnification > 1) {
        CenteringClipView::wheelEvent(event);
    } else {
        // At 1 or less the event goes on to the parent widget, where scrolling steps between
        // figures.
        return event->ignore();
    }
    event->accept(); // also at the picture's edge, where it would otherwise step to another figure
}

void FigureScrollView::setMagnification(double magnification)
{
    m_magnification = std::clamp(magnification, minFigureMagnification, maxFigureMagnification);
    sizeImageView();
    emit magnificationChanged();
}

void FigureScrollView::stepMagnification(double step)
{
    setMagnification(m_magnification + step);
    announceForAccessibility(tr("Zoom %1%").arg(qRound(100 * m_magnification)));
}

/// What the student points at stays under the pointer.
void FigureScrollView::magnifyAround(QPointF globalPoint, double magnification)
{
    const QPointF spot = imageView->mapFromGlobal(globalPoint);
    const double formerWidth = imageView->width();
    setMagnification(magnification);
    // A point at x 100 in an image 400 wide lies at 125 once it is 500 wide. If the pointer is
    // then over 150, the view scrolls by -25 to bring the point back under it.
    const QPointF moved = spot * (imageView->width() / formerWidth);
    lookFurther((moved - imageView->mapFromGlobal(globalPoint)).toPoint());
}

void FigureScrollView::lookFurther(QPoint pixels)
{
    QScrollBar* across = horizontalScrollBar();
    // Right to left, the horizontal bar counts from the right edge, so looking right lowers its
    // value.
    across->setValue(across->value() + (isRightToLeft() ? -pixels.x() : pixels.x()));
    verticalScrollBar()->setValue(verticalScrollBar()->value() + pixels.y());
}

void FigureScrollView::sizeImageView()
{
    // The room is taken without scroll bars, whose coming and going would change it.
    const QSize room = contentsRect().size().shrunkBy(QMargins() + Spacing::small);
    const QSize natural = imageView->sizeHint();
    // A figure of 800 by 400 in a room of 400 by 400 is fitted to 400 by 200. A small one is
    // enlarged likewise.
    const QSize fitted = imageView->image().isNull() ? natural : natural.scaled(room, Qt::KeepAspectRatio);
    const QScopedValueRollback sizing(m_isSizing, true);
    // At least one pixel each way, since scrollContentsBy() and magnifyAround() divide by this
    // size. The scroll bars' ranges depend on it too, so scrolling to m_offCentre comes after.
    imageView->resize((fitted * m_magnification).expandedTo({1, 1}));
    scrollFromMiddle(horizontalScrollBar(), m_offCentre.x() * imageView->width());
    scrollFromMiddle(verticalScrollBar(), m_offCentre.y() * imageView->height());
}
