#include "features/study/figures/FigureImageView.h"

#include "ui/images/LXImageHandler.h"

#include <QPaintEvent>
#include <QPainter>

namespace {

constexpr QSize largestOverview(1600, 1600);
constexpr int missingImageSide = 96;

/// Drawn beyond what is in sight, so that a little panning needs nothing new.
constexpr int detailMargin = 256;

} // namespace

Task<FigureImageView::Picture> FigureImageView::decode(QByteArray data)
{
    const QImage overview = co_await LXImageHandler::fitted(data, largestOverview);
    co_return overview.isNull() ? Picture() : Picture{data, QPixmap::fromImage(overview)};
}

FigureImageView::FigureImageView(QWidget* parent) : DragSourceImageView(parent)
{
    setAcceptsFirst(true);
}

void FigureImageView::setPicture(const Picture& picture)
{
    m_sharpening.cancel();
    m_detail = {};
    m_data = picture.data;
    if (picture.overview.isNull())
        setImage("missing_image", missingImageSide);
    else
        setImage(picture.overview);
}

bool FigureImageView::isSharp() const
{
    return m_detail.size == pixelSize() && m_detail.clip.contains(pixelsInSight());
}

void FigureImageView::paintEvent(QPaintEvent* event)
{
    if (image().isNull())
        return DragSourceImageView::paintEvent(event);

    // Publishers draw for white paper, and leave it out of the picture.
    QPainter painter(this);
    painter.fillRect(event->rect(), Qt::white);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (!isSharp() || m_detail.image.isNull())
        painter.drawPixmap(rect(), image());
    if (m_detail.size == pixelSize() && !m_detail.image.isNull()) {
        const QRectF place(QPointF(m_detail.clip.topLeft()) / devicePixelRatio(),
                           m_detail.image.deviceIndependentSize());
        painter.fillRect(place, Qt::white);
        painter.drawImage(place.topLeft(), m_detail.image);
    }

    // Whatever zooms, pans or resizes ends here. One request at a time, or they would queue up.
    if (!isSharp() && !m_sharpening.isRunning() && !pixelsInSight().isEmpty())
        m_sharpening = sharpen();
}

QRect FigureImageView::pixelsInSight(int margin) const
{
    const QRectF inSight = visibleRegion().boundingRect() + QMargins(margin, margin, margin, margin);
    const auto toPixels = QTransform::fromScale(devicePixelRatio(), devicePixelRatio());
    return toPixels.mapRect(inSight).toAlignedRect() & QRect({}, pixelSize());
}

Job<> FigureImageView::sharpen()
{
    Detail detail{pixelSize(), pixelsInSight(detailMargin), {}};
    const qreal ratio = devicePixelRatio();
    detail.image = co_await LXImageHandler::part(m_data, detail.size, detail.clip);
    detail.image.setDevicePixelRatio(ratio);
    m_detail = std::move(detail); // also after a failure, which is then not asked for again
    update();
}
