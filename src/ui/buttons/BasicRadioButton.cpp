#include "ui/buttons/BasicRadioButton.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"

BasicRadioButton::BasicRadioButton(const QString& title, QWidget* parent)
    : ChoiceButton(title, FocusRingShape::round, parent)
{
    setAutoExclusive(true);
    setTrailing(true);
}

void BasicRadioButton::paintOnMark(QPainter& painter, const QRect& mark)
{
    Surface{.background = Colors::PaletteAllOnes, .cornerRadius = FocusRingShape::round}.paint(
        painter, mark.marginsRemoved(QMargins() + 5));
}
