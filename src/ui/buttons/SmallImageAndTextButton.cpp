/*
 * Gives a tile a plain look and marks its selection by background colour and accessible state.
 */
#include "ui/buttons/SmallImageAndTextButton.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"

SmallImageAndTextButton::SmallImageAndTextButton(const QString& title, const QString& imageName,
                                                 QWidget* parent)
    : ImageAndTextButton(title, imageName, parent)
{
    setLook(Look::Plain);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setMouseOverBackgroundColor(Colors::PaletteInfoButtonHover);
}

void SmallImageAndTextButton::setSelected(bool selected)
{
    setBackgroundColor(selected ? Colors::ThemeColor2A : Colors::clear);
    // Set along with the background, so that a selected tile keeps its fill under the pointer.
    setMouseOverBackgroundColor(selected ? Colors::ThemeColor2A : Colors::PaletteInfoButtonHover);
    setAccessibleSelected(this, selected);
}
