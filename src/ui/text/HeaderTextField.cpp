/*
 * Gives a label a semibold font and bright colour, and marks it as a heading.
 */
#include "ui/text/HeaderTextField.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"

HeaderTextField::HeaderTextField(const QString& text, QWidget* parent)
    : BasicLabel(text, Fonts::semibold(17), Colors::PaletteBrightText, parent)
{
    setAccessibleHeading(this);
}
