/*
 * Paints a heading bar and then rows of text bars from top to bottom, measured in logical pixels
 * so that the layout is the same on every screen.
 */
#include "features/reader/model/PageSkeleton.h"

#include <QGuiApplication>
#include <QPainter>

namespace {

constexpr QSize pageSize(680, 600);
constexpr int margin = 48;
constexpr int headingHeight = 24;
constexpr int lineHeight = 10;
constexpr int linePitch = 28;

/// The length of each line, as a share of the column; 0 parts two paragraphs.
constexpr std::array lines{1.0, 0.97, 1.0, 0.62, 0.0, 0.98, 1.0, 0.95, 1.0, 0.4, 0.0, 1.0, 0.96, 0.99, 0.75};

} // namespace

QPixmap pageSkeleton(const QColor& pageColor)
{
    const qreal ratio = qApp->devicePixelRatio();
    // At a ratio of 2 the picture has 1360 by 1200 device pixels, but is still painted in 680 by
    // 600.
    QPixmap picture(pageSize * ratio);
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::transparent);

    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // White on a dark page and black on a light one, so that the faint bars show on either.
    painter.setBrush(pageColor.lightnessF() < 0.5F ? Qt::white : Qt::black);
    painter.setOpacity(0.06);

    const auto drawBar = [&](int top, double length, int height) {
        painter.drawRoundedRect(QRectF(margin, top, (pageSize.width() - 2 * margin) * length, height), 5, 5);
    };
    drawBar(margin, 0.55, headingHeight);
    int top = margin + headingHeight;
    // `top` moves on before each bar, from 72 to 100 for the first and 492 for the last. A length
    // of 0 paints nothing but still takes its 28.
    for (const double length : lines)
        drawBar(top += linePitch, length, lineHeight);
    return picture;
}
