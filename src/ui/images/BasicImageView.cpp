/*
 * Draws a pixmap or a named icon within the view's surface. Both `setImage` overloads go through
 * `showImage`, which replaces the content and drops the fitted copy, so a picture and a name are
 * not held together. Painting asks `fittedImage` for a copy in the size of `imageRect`, made anew
 * when the pixel size or the corner radius has changed.
 */
#include "ui/images/BasicImageView.h"

#include "core/Colors.h"
#include "ui/images/ImageHelpers.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Icons.h"

#include <QPainter>
#include <QStyle>

BasicImageView::BasicImageView(QWidget* parent) : BasicView(parent)
{
    setAccessibleRole(this, QAccessible::Graphic);
}

void BasicImageView::setImage(const QPixmap& image)
{
    showImage(image, {}, image.deviceIndependentSize().toSize());
}

void BasicImageView::setImage(const QString& name, int side)
{
    showImage({}, name, {side, side});
}

void BasicImageView::showImage(const QPixmap& image, const QString& name, QSize naturalSize)
{
    m_image = image;
    m_fitted = {};
    m_name = name;
    // The size hint follows the natural size, so the layout is disturbed only when that changes.
    if (std::exchange(m_naturalSize, naturalSize) != naturalSize)
        updateGeometry();
    update();
}

void BasicImageView::setImageColor(DynamicColor color)
{
    m_color = color;
    update();
}

void BasicImageView::setScaling(Qt::AspectRatioMode mode)
{
    m_scaling = mode;
    m_fitted = {};
    update();
}

QRect BasicImageView::imageRect() const
{
    const QSize room = contentsRect().size();
    // A 400 by 200 picture in a room of 100 by 100 becomes 100 by 50; when expanding it becomes
    // 200 by 100, which is then cut back to the room.
    const QSize size = m_naturalSize.scaled(room, m_scaling).boundedTo(room);
    return QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, size, contentsRect());
}

/// Scaled once for each size: a painter's own scaling is coarse when it shrinks a cover.
const QPixmap& BasicImageView::fittedImage()
{
    const QSize pixels = imageRect().size() * devicePixelRatio();
    if (m_fitted.size() == pixels && m_fittedRadius == surface().cornerRadius)
        return m_fitted;

    const bool stretches = m_scaling == Qt::IgnoreAspectRatio;
    // Expanding covers the target even where rounding has shifted its proportions, and the copy
    // below takes the centre.
    const QPixmap scaled = m_image.scaled(pixels, stretches ? m_scaling : Qt::KeepAspectRatioByExpanding,
                                          Qt::SmoothTransformation);
    m_fitted = scaled.copy(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, pixels, scaled.rect()));
    // Must come before the rounding, which measures its radius in device-independent pixels.
    m_fitted.setDevicePixelRatio(devicePixelRatio());
    m_fittedRadius = surface().cornerRadius;
    if (m_fittedRadius > 0)
        m_fitted = roundedImage(m_fitted, m_fittedRadius);
    return m_fitted;
}

void BasicImageView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    Surface{.background = backgroundColor(), .cornerRadius = surface().cornerRadius}.paint(painter, rect());
    if (!m_name.isEmpty())
        paintIcon(painter, contentsRect(), m_name,
                  m_color.value_or(Colors::PaletteNavbarAndButtonsForeground));
    else if (!m_image.isNull())
        painter.drawPixmap(imageRect().topLeft(),
                           m_color ? tintedImage(fittedImage(), *m_color) : fittedImage());

    // The surface once more without its background, so that the border lies over the picture's
    // edge.
    Surface border = surface();
    border.background = Colors::clear;
    border.paint(painter, rect());
}
