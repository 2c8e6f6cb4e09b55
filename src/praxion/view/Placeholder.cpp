/*
 * Paints a background and, over it, a picture at the top centre, shrunk if it is too large.
 */
#include "praxion/view/Placeholder.h"

#include <QPainter>
#include <QStyle>

Placeholder::Placeholder(QWidget* parent) : QWidget(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents); // a click gives the page the keyboard even now
}

void Placeholder::setLook(const QPixmap& image, const QColor& background)
{
    m_image = image;
    m_background = background;
    update();
}

void Placeholder::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), m_background);
    if (m_image.isNull())
        return;
    const QSize own = m_image.deviceIndependentSize().toSize();
    // Never enlarges: 400 by 600 in a view of 200 by 600 becomes 200 by 300, while a picture that
    // fits keeps its size.
    const QSize fitted = own.scaled(own.boundedTo(size()), Qt::KeepAspectRatio);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(
        QStyle::alignedRect(layoutDirection(), Qt::AlignHCenter | Qt::AlignTop, fitted, rect()), m_image);
}
