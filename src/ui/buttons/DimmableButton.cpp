/*
 * Shows the disabled state by text colour alone; the base class's dimming is off, so they don't
 * add up.
 */
#include "ui/buttons/DimmableButton.h"

#include "core/Colors.h"

DimmableButton::DimmableButton(const QString& title, QWidget* parent) : BasicButton(title, Look::Link, parent)
{
    setDimsWhenDisabled(false);
}

QColor DimmableButton::currentTextColor() const
{
    return isEnabled() ? BasicButton::currentTextColor() : Colors::disabledText.resolved();
}
