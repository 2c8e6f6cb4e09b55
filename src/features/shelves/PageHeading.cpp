/*
 * Makes a large heading limited to one line; it has no parent yet, so the caller must place it.
 */
#include "features/shelves/PageHeading.h"

#include "core/Colors.h"
#include "ui/controls/Fonts.h"
#include "ui/controls/HeaderTextField.h"

HeaderTextField* makePageHeading(const QString& title)
{
    auto* heading = new HeaderTextField(title);
    heading->setFont(Fonts::system(32));
    heading->setTextColor(Colors::PaletteBrightText);
    heading->setMaxLines(1);
    return heading;
}
