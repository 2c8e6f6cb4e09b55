/*
 * Sets up a round icon button and links it to a keyboard helper: a key press takes the button's
 * action, and focus is passed on as `focusMe`.
 */
#include "ui/buttons/MouseCircleButton.h"

#include "ui/buttons/ButtonCells.h"
#include "ui/support/CountedClick.h"
#include "ui/support/KeyboardFocusAndActionModifier.h"

MouseCircleButton::MouseCircleButton(const QString& imageName, const QString& toolTip, QWidget* parent)
    : BasicButton(parent)
{
    setToolTip(toolTip);
    setFixedSize(24, 24);
    // An image of 18 in a button of 24 leaves 3 on each side.
    setImage(imageName, 18);
    setCornerRadius(FocusRingShape::round);
    setMouseOverBackgroundColor(Colors::PaletteCircleOver);
    setFocusRingShape(ButtonCells::CircularFocusButtonCell);
    FocusRing::of(this).setColor(Colors::PaletteBrandSecondary);
    FocusRing::of(this).setFadeDuration(500ms);
    countedClick().setWaitsForSecondClick(false);

    // The button is the helper's parent, and so deletes it.
    auto* keyboard = new KeyboardFocusAndActionModifier(this);
    connect(keyboard, &KeyboardFocusAndActionModifier::onKeyPress, this, &BasicButton::takeAction);
    connect(keyboard, &KeyboardFocusAndActionModifier::onFocus, this, &MouseCircleButton::focusMe);
}
