/*
 * Paints the round face of a margin button in layers: shadow, disc, icon and, for some questions,
 * a count badge. All of it is drawn in units of a fixed square, which fitFaceTo maps onto the
 * caller's box. Kind and status choose the icon, and status alone its colour.
 */
#include "features/reader/panels/MarginQuestions.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Icons.h"

#include <QPainter>

namespace {

/// Faces are drawn on a square of this side, and scaled to their box.
constexpr int side = 36;

constexpr auto discColor = DynamicColor::opaque(0xFFFFFF, 0x303437);
constexpr auto badgeColor = Colors::cloud9;

// Changes the painter's transform and pen for good, so callers save and restore around it. A box
// 72 wide makes each unit two pixels.
void fitFaceTo(QPainter& painter, const QRect& box)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(box.topLeft());
    painter.scale(qreal(box.width()) / side, qreal(box.height()) / side);
    painter.setPen(Qt::NoPen);
}

QString iconName(const MarginQuestion& question)
{
    // Indexed by Status, so the order must match the enum, as must that of the colours below. A
    // correct formative question gives "mentiva-formative-correct".
    static constexpr const char* statuses[] = {"incomplete", "complete", "incorrect", "correct"};
    return QString("mentiva-%1-%2")
        .arg(question.kind == MarginQuestion::Kind::Summative ? "summative" : "formative",
             statuses[int(question.status)]);
}

QColor iconColor(MarginQuestion::Status status)
{
    static constexpr DynamicColor colors[] = {marginStarColor, Colors::cloud9,
                                              DynamicColor::opaque(0xC62828, 0xFF9C91),
                                              DynamicColor::opaque(0x1B7F3B, 0x7FD698)};
    return colors[int(status)];
}

void paintCountBadge(QPainter& painter, int count)
{
    const QRectF badge(side - 17, 0, 17, 17);
    painter.setBrush(discColor.resolved());
    painter.drawEllipse(badge);
    painter.setBrush(badgeColor.resolved());
    // The inset leaves a ring 2 units wide in the disc's colour, which sets the badge off from the
    // icon.
    painter.drawEllipse(badge.adjusted(2, 2, -2, -2));
    painter.setPen(discColor.resolved());
    painter.setFont(Fonts::semibold(count < 10 ? 10 : 8));
    painter.drawText(badge, Qt::AlignCenter, QString::number(count));
}

} // namespace

void paintMarginDisc(QPainter& painter, const QRect& box)
{
    painter.save();
    fitFaceTo(painter, box);
    const QPointF center(side / 2.0, side / 2.0);
    painter.setBrush(QColor(0, 0, 0, 36));
    // Two translucent circles overlap to make a shadow that fades outwards. The larger reaches
    // 17.2 + 0.7 = 17.9 below the centre, just inside the square's 18.
    for (const qreal radius : {17.2, 16.5})
        painter.drawEllipse(center + QPointF(0, 0.7), radius, radius);
    painter.setBrush(discColor.resolved());
    painter.drawEllipse(center, 16, 16);
    painter.restore();
}

void MarginQuestion::paint(QPainter& painter, const QRect& box) const
{
    paintMarginDisc(painter, box);
    // paintMarginDisc has restored the painter, so the scaling has to be set up again.
    painter.save();
    fitFaceTo(painter, box);
    paintIcon(painter, {10, 10, 16, 16}, iconName(*this), iconColor(status));
    if (kind == Kind::Formative && contentsCount > 1)
        paintCountBadge(painter, contentsCount);
    painter.restore();
}
