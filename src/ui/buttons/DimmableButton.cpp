#include "ui/buttons/DimmableButton.h"

#include "core/Colors.h"

DimmableButton::DimmableButton(const QString& title, QWidget* parent)
    : BasicButton(title, Look::Link, parent), m_disabledTextColor(Colors::disabledText)
{
    setDimsWhenDisabled(false);
}

void DimmableButton::setDisabledTextColor(DynamicColor color)
{
    m_disabledTextColor = color;
    update();
}

QColor DimmableButton::currentTextColor() const
{
    return isEnabled() ? BasicButton::currentTextColor() : m_disabledTextColor.resolved();
}
