#include "features/study/figures/FigureScrollView.h"

#include <QScrollBar>
#include <QWheelEvent>

namespace {

constexpr double minFigureMagnification = 0.25;
constexpr double maxFigureMagnification = 8;
constexpr double figureMagnificationStep = 0.25;
constexpr int lineLength = 40;

} // namespace

FigureScrollView::FigureScrollView(QWidget* parent) : CenteringClipView(parent), imageView(new FigureImageView)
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
    setMagnification(m_magnification + figureMagnificationStep);
}

void FigureScrollView::zoomOut()
{
    setMagnification(m_magnification - figureMagnificationStep);
}

void FigureScrollView::pan(QPoint lines)
{
    const QPoint distance = lines * lineLength;
    QScrollBar* across = horizontalScrollBar();
    across->setValue(across->value() + (isRightToLeft() ? -distance.x() : distance.x()));
    verticalScrollBar()->setValue(verticalScrollBar()->value() + distance.y());
}

bool FigureScrollView::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::NativeGesture) {
        const auto* gesture = static_cast<QNativeGestureEvent*>(event);
        if (gesture->gestureType() == Qt::ZoomNativeGesture) {
            setMagnification(m_magnification * (1 + gesture->value()));
            return true;
        }
    }
    return CenteringClipView::viewportEvent(event);
}

void FigureScrollView::resizeEvent(QResizeEvent* event)
{
    CenteringClipView::resizeEvent(event);
    sizeImageView();
}

void FigureScrollView::wheelEvent(QWheelEvent* event)
{
    if (event->modifiers().testFlag(Qt::ControlModifier)) {
        const double steps = event->angleDelta().y() / double(QWheelEvent::DefaultDeltasPerStep);
        setMagnification(m_magnification + steps * figureMagnificationStep);
    } else if (m_magnification > 1) {
        CenteringClipView::wheelEvent(event);
    } else {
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

void FigureScrollView::sizeImageView()
{
    // The room is taken without scroll bars, whose coming and going would change it.
    const QSize room = contentsRect().size().shrunkBy(QMargins() + Spacing::small);
    const QSize natural = imageView->sizeHint();
    const QSize fitted = imageView->image().isNull() ? natural : natural.scaled(room, Qt::KeepAspectRatio);
    const QSize size = (fitted * m_magnification).expandedTo({1, 1});
    if (size == imageView->size())
        return;

    const QSizeF former = imageView->size().expandedTo({1, 1});
    const QPointF middle = QRectF(viewport()->rect()).center() - imageView->pos();
    imageView->resize(size);
    const QPointF corner = QPointF(middle.x() * size.width() / former.width(),
                                   middle.y() * size.height() / former.height())
                           - QRectF(viewport()->rect()).center();
    QScrollBar* across = horizontalScrollBar();
    across->setValue(isRightToLeft() ? across->maximum() - qRound(corner.x()) : qRound(corner.x()));
    verticalScrollBar()->setValue(qRound(corner.y()));
}
