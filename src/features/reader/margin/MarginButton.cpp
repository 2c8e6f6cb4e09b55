/*
 * Paints a round margin button through a face, a function that the button keeps and calls with its
 * whole rect. Both faces made here begin with the same disc and centre an icon on it. Setting
 * another face repaints the button.
 */
#include "features/reader/margin/MarginButton.h"

#include "core/HexColor.h"
#include "features/reader/panels/MarginQuestions.h"
#include "ui/buttons/ButtonCells.h"
#include "ui/support/Icons.h"

#include <QPainter>

namespace {

QRect centeredIn(const QRect& box, int side)
{
    // Half of the spare room goes before the square: a side of 22 in a box of 36 starts 7 in.
    return {box.topLeft() + QPoint(box.width() - side, box.height() - side) / 2, QSize(side, side)};
}

} // namespace

MarginButton::Face MarginButton::noteFace(QColor color, bool isShared)
{
    return [=](QPainter& painter, const QRect& box) {
        paintMarginDisc(painter, box);
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawEllipse(centeredIn(box, 22));
        // White needs a contrast of at least 3 with the note's colour; on paler colours the icon
        // is black.
        paintIcon(painter, centeredIn(box, 12), isShared ? "note_inner_shared" : "note_inner",
                  contrastRatio(color, Qt::white) >= 3 ? Qt::white : Qt::black);
    };
}

MarginButton::Face MarginButton::starFace()
{
    return [](QPainter& painter, const QRect& box) {
        paintMarginDisc(painter, box);
        paintIcon(painter, centeredIn(box, 14), "star fill", marginStarColor);
    };
}

MarginButton::MarginButton(QWidget* parent) : BasicButton(parent)
{
    setFixedSize(side, side);
    setFocusRingShape(ButtonCells::CircularFocusButtonCell);
    setCursor(Qt::PointingHandCursor);
}

void MarginButton::setFace(Face face)
{
    m_face = std::move(face);
    update();
}

void MarginButton::paintContent(QPainter& painter)
{
    if (m_face)
        m_face(painter, rect());
}
