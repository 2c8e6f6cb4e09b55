/*
 * Paints an image over the view's background, either in proportion at the bottom left or stretched
 * to fill.
 */
#include "ui/images/BackgroundImageView.h"

#include <QPainter>

void BackgroundImageView::setImage(const QPixmap& image)
{
    m_image = image;
    update();
}

void BackgroundImageView::setRespectAspectRatio(bool respect)
{
    m_respectAspectRatio = respect;
    update();
}

QSizeF BackgroundImageView::aspectFitSize(const QPixmap& image) const
{
    const QSizeF natural = image.deviceIndependentSize();
    // Bounding first prevents enlarging: in a 100 by 100 view, a 200 by 100 image becomes 100 by
    // 50, and a 50 by 50 one stays.
    return natural.scaled(natural.boundedTo(size()), Qt::KeepAspectRatio);
}

void BackgroundImageView::paintEvent(QPaintEvent* event)
{
    BasicView::paintEvent(event);
    if (m_image.isNull())
        return;
    const QSizeF drawn = m_respectAspectRatio ? aspectFitSize(m_image) : QSizeF(size());
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(QRectF({0, height() - drawn.height()}, drawn), m_image, m_image.rect());
}
