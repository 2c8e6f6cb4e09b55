#include "ui/buttons/NewBigButton.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"

NewBigButton::NewBigButton(const QString& title, QWidget* parent) : BigButton(parent)
{
    applyTitle(title);
    setLook(Look::Primary);
    setCornerRadius(FocusRingShape::round);
    setButtonDropShadow({Colors::PaletteDropShadowStyle25Percent, {0, 2}, 4});
    setMaxRows(2);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}
