/*
 * Creates a heading in 32-point system type that stays on one line, with no parent, so the caller
 * has to place it.
 */
#include "features/library/shelves/PageHeading.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/text/HeaderTextField.h"

HeaderTextField* makePageHeading(const QString& title)
{
    auto* heading = new HeaderTextField(title);
    heading->setFont(Fonts::system(32));
    heading->setTextColor(Colors::PaletteBrightText);
    heading->setMaxLines(1);
    return heading;
}
